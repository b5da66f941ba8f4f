#pragma once

#include "rq_core/component/ComponentLibrary.h"
#include "rq_core/io/IntegerTrie.h"

#include <map>
#include <string>

struct REGCOMPONENTtag;

namespace qel {

class BinaryInputStream;
class BinaryOutputStream;
class InputStream;
class OutputStream;
class PrintStream;

/// The components that a program can use. It finds them by their uids:
///
///     ComponentInfo* const writer = ComponentRegistry::instance().getComponentInfo("urn:x-qel:c:page");
///     if (writer) // null when there is none
///         pipeline.sinkStage().addComponent(*writer);
///
/// The registry knows the components that the file "compreg.bin" beside librq_core.so lists, and those that the program registers.
/// examples/export/register.cpp shows how to write the file. A component library is loaded when the first of its components is made.
///
/// Call Win32VInit() first: without it nothing is locked, and libraries stay loaded until the process ends. The last Win32VDeinit() deletes
/// the registry with all its descriptions. Any thread may use the registry.
class ComponentRegistry {
public:
    /// The first call reads the registry file. If the file is missing or damaged, the registry is empty. If it can't be opened, this first
    /// call throws; later ones return the empty registry.
    static ComponentRegistry& instance();
    static void deinit();

    /// Makes an empty registry, for a program that writes a registry file.
    ComponentRegistry();
    ComponentRegistry(ComponentRegistry const&) = delete;
    ComponentRegistry& operator=(ComponentRegistry const&) = delete;
    virtual ~ComponentRegistry();

    /// Null when there is none.
    ComponentInfo* getComponentInfo(char const* uid);
    /// Replaces the component with the same uid, if there is one. The description stays yours and is registered until the runtime stops, so
    /// make it a static object.
    void registerComponent(ComponentInfo& info);
    /// Loads a library, registers its components and returns their number. `errorText` receives why the library could not be loaded, or
    /// becomes empty. A library that is registered already gives 0 and leaves `errorText` as it was. If it has new components, write a new
    /// registry file for them. If memory runs out, the next call registers the missing components.
    int registerComponentLibrary(File const& file, String* errorText = nullptr);
    int registerComponentLibrary(WString const& path, String* errorText = nullptr)
    {
        return registerComponentLibrary(File(path), errorText);
    }

    /// Prints the uids, or all that the descriptions say.
    void write(PrintStream& stream, bool verbose);
    static void writeComponent(ComponentInfo& info, ComponentLibrary* library, bool verbose, PrintStream& stream);

    // The registry file. `directory` is the one where the file lies: the paths of libraries are stored relative to it.

    /// Throws, and writes nothing, when a description can't be stored. Components without a library are only described: whoever reads the
    /// file can make them after registerComponent(). Write into another file than "compreg.bin" and rename it: opening "compreg.bin" for
    /// writing empties it, also for an instance() that has yet to read it.
    void write(OutputStream& stream, File const& directory);
    /// Adds the components of the file, except those whose uid or whose library is registered already. When this throws, a part of them may
    /// have been added: call reset().
    void read(InputStream& stream, File const& directory);

    // The functions above call these, which don't lock: hold a ProcessLock while other threads use the registry.

    void addComponent(ComponentInfo& info, ComponentLibrary* library);
    /// Registers the components of a library and returns their number. Unless that is 0, the registry will delete the library, also when
    /// this throws.
    int addComponentLibrary(ComponentLibrary& library);
    /// Removes all components and unloads their libraries.
    void reset();
    void write(BinaryOutputStream& stream, File const& directory);
    void read(BinaryInputStream& stream, File const& directory);

    // Texts of the registry file. Mode 0 stores them as they are, mode 1 scrambles them, and other modes do nothing. Texts of more than
    // 16,384 bytes throw. A `length` of -1 stands for the whole text.

    static void writeOString(BinaryOutputStream& stream, int mode, char const* text, int length);
    static void writeOString(BinaryOutputStream& stream, int mode, unsigned short const* text, int length);
    static void readOString(BinaryInputStream& stream, int mode, String& text);
    static void readOString(BinaryInputStream& stream, int mode, WString& text);

    // Libraries have different names on different systems: "sub/libvq_ab.so" is "sub\vmrab.dll" on Windows.

    static void ConvertPathToWindows(WString const& path, WString& result);
    /// The result has no suffix such as ".so".
    static void ConvertPathToUnix(WString const& path, WString& result);

private:
    class FileReader;

    int find(char const* uid) const;
    void add(char const* uid, REGCOMPONENTtag const& entry);
    ComponentLibrary* findLibrary(File const& file, int count) const;
    int addMissingComponents(ComponentLibrary& library);

    static std::atomic<ComponentRegistry*> s_instance;

    /// The place of each uid in m_entries. Those with characters that a trie can't hold are in m_otherUids.
    IntegerTrie m_uids;
    ArrayList<REGCOMPONENTtag> m_entries;
    OwningList<ComponentLibrary> m_libraries;
    /// Components in the registry file that have no library.
    OwningList<ComponentInfoImpl> m_ownInfos;
    std::map<std::string, int, std::less<>> m_otherUids;
};

/// Calls ComponentRegistry::deinit().
void ComponentRegistryDeinit();

}

/// A component that the registry knows.
struct REGCOMPONENTtag {
    qel::ComponentInfo* info;
    qel::ComponentLibrary* library; ///< null when the component was registered by itself
};
