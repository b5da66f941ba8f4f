#pragma once

#include "rq_core/component/ComponentLibrary.h"
#include "rq_core/io/IntegerTrie.h"

/// A component that the registry knows.
struct REGCOMPONENTtag {
    qel::ComponentInfo* info;
    qel::ComponentLibrary* library; ///< null when the component was registered by itself
};

namespace qel {

class BinaryInputStream;
class BinaryOutputStream;
class InputStream;
class OutputStream;
class PrintStream;

/// The components that a program can use, by their uids:
///
///     ComponentInfo* writer = ComponentRegistry::instance().getComponentInfo("urn:x-qel:c:page");
///
/// It begins with those that the file "compreg.bin" in the technology directory lists; their libraries are loaded when the first component
/// is made. Start the runtime first: until then nothing is locked, and a library that is loaded stays to the end of the process. When the
/// runtime stops, the registry goes with all its descriptions. Any thread may use it.
class ComponentRegistry {
public:
    /// Made with the first call. Without a registry file, or with a damaged one, it is empty; one that can't be opened throws, once.
    static ComponentRegistry& instance();
    static void deinit();

    /// An empty registry of one's own, to write a file from.
    ComponentRegistry();
    ComponentRegistry(ComponentRegistry const&) = delete;
    ComponentRegistry& operator=(ComponentRegistry const&) = delete;
    virtual ~ComponentRegistry();

    /// Null when there is none.
    ComponentInfo* getComponentInfo(char const* uid);
    /// Replaces the component with the same uid, if there is one. The description stays with the caller and must outlive its registration.
    void registerComponent(ComponentInfo& info);
    /// Loads a library and registers its components. Returns their number: 0 also when the library is registered already, and then
    /// `errorText` stays as it was. Otherwise it receives why the library could not be loaded, or becomes empty. When memory runs out, the
    /// next call registers what is missing.
    int registerComponentLibrary(File const& file, String* errorText = nullptr);
    int registerComponentLibrary(WString const& path, String* errorText = nullptr)
    {
        return registerComponentLibrary(File(path), errorText);
    }

    /// Prints the uids, or all that the descriptions say.
    void write(PrintStream& stream, bool verbose);
    static void writeComponent(ComponentInfo& info, ComponentLibrary* library, bool verbose, PrintStream& stream);

    // The registry file. It names the libraries by their way from a directory, the one where it will lie.

    /// Nothing is written when a description can't be stored. Don't open "compreg.bin" itself for this: that empties it before instance()
    /// has read it. Write another file and rename it.
    void write(OutputStream& stream, File const& directory);
    /// Adds the components of the file that the registry doesn't know; of a library that it knows, none. What was read before a failure
    /// stays: reset() it.
    void read(InputStream& stream, File const& directory);

    // What these are made of. Whoever calls them while other threads use the registry holds the process lock.

    void addComponent(ComponentInfo& info, ComponentLibrary* library);
    /// Takes the library over if it has components, also when one of them can't be added. Returns their number.
    int addComponentLibrary(ComponentLibrary& library);
    /// Forgets all components and unloads their libraries.
    void reset();
    void write(BinaryOutputStream& stream, File const& directory);
    void read(BinaryInputStream& stream, File const& directory);

    // Texts of the registry file, in mode 0 as they are, in mode 1 scrambled. Longer ones than 16,384 bytes throw, and other modes do
    // nothing. With a `length` of -1 the text is written up to its terminator.

    static void writeOString(BinaryOutputStream& stream, int mode, char const* text, int length);
    static void writeOString(BinaryOutputStream& stream, int mode, unsigned short const* text, int length);
    static void readOString(BinaryInputStream& stream, int mode, String& text);
    static void readOString(BinaryInputStream& stream, int mode, WString& text);

    // The same library has other names on other systems: "sub/libvq_ab.so" is "sub\vmrab.dll" on Windows.

    static void ConvertPathToWindows(WString const& path, WString& result);
    /// Without a suffix, which differs from system to system.
    static void ConvertPathToUnix(WString const& path, WString& result);

private:
    class FileReader;

    int find(char const* uid) const;
    ComponentLibrary* findLibrary(File const& file, int count) const;
    int addMissingComponents(ComponentLibrary& library);

    static std::atomic<ComponentRegistry*> s_instance;

    /// From the uid to the place of its entry. Uids with a character that the trie doesn't take are not in it.
    IntegerTrie m_uids;
    ArrayList<REGCOMPONENTtag> m_entries;
    OwningList<ComponentLibrary> m_libraries;
    /// Of components from the file that have no library.
    OwningList<ComponentInfoImpl> m_ownInfos;
};

/// Calls ComponentRegistry::deinit().
void ComponentRegistryDeinit();

}
