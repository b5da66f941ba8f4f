#pragma once

#include "rq_core/io/File.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/Identifier.h"
#include "rq_core/win32v/rqcore/startup.h"

#include <memory>

namespace qel {

/// Where functions are found by their names. Never delete through it.
class SymbolSource {
public:
    /// Null when there is none of that name.
    virtual void* queryFunction(char const* name) = 0;

protected:
    ~SymbolSource() = default;
};

/// A shared library, loaded as long as the object lives, but not beyond the run of the runtime in which it was made: then it finds
/// nothing any more. One whose object goes because of an exception stays in memory. Libraries from the same file are equal.
class DynamicLibrary : public Object2, public SymbolSource {
public:
    /// Throws when there is no such file or the system can't load it.
    explicit DynamicLibrary(File const& file);
    DynamicLibrary(DynamicLibrary const&) = delete;
    DynamicLibrary& operator=(DynamicLibrary const&) = delete;
    ~DynamicLibrary() override;

    int hashCode() const override { return m_file.hashCode(); }
    bool equals(Object const& other) const override;
    String const& toString() const override;
    void* queryFunction(char const* name) override { return isFromThisRun() ? GetFunctionPointer(m_handle, m_file, name) : nullptr; }

    File const& file() const { return m_file; }
    void* GetFunctionPointer(char const* name) { return queryFunction(name); }
    void* GetFunctionPointer(String const& name) { return queryFunction(name.value()); }
    /// Its uid is the name of the file. One thread at a time.
    Identifier const& identifier();

    // What the constructor, the destructor and queryFunction() do, for callers that keep the handle themselves.
    static void* LoadLibrary(File const& file);
    static void UnloadLibrary(void* handle);
    static void* GetFunctionPointer(void* handle, File const& file, char const* name);

    // Libraries of this system carry neither version information nor texts: these find nothing.

    void loadVersionInfo() { m_isVersionLoaded = true; }
    void queryVersionValue(void* information, unsigned short const* name, unsigned int language, WString& value);
    unsigned int loadResourceString(unsigned int id, unsigned short* text, unsigned int size);
    unsigned int loadMessageString(unsigned int id, unsigned short* text, unsigned int size);

private:
    friend class DynamicFunction;

    /// Otherwise the handle may be another library's.
    bool isFromThisRun() const { return m_run == runtimeRun(); }

    /// Places in the version information.
    enum { DESCRIPTION = 0, NAME = 1, COMPANY = 3, VERSION = 9, VERSION_TEXTS = 12 };

    File m_file;
    void* m_handle;
    std::unique_ptr<StaticIdentifier> m_identifier;
    bool m_isVersionLoaded = false;
    unsigned int m_run = runtimeRun();
    WString m_versionTexts[VERSION_TEXTS];
};

/// Functions of libraries that are loaded when first asked for and stay until the runtime stops. Any thread may ask.
class DynamicFunction {
public:
    DynamicFunction() = delete;

    /// Null when there is no such file or function; throws when the system can't load the library. Give a normalised file: another is
    /// loaded again with each call.
    static void* getFunctionPointer(File const& library, char const* function);
    // Libraries in the technology directory.
    static void* getFunctionPointer(WString const& library, char const* function);
    static void* getFunctionPointer(unsigned short const* library, char const* function)
    {
        return getFunctionPointer(WString(library), function);
    }
    static void* getFunctionPointer(String const& library, char const* function) { return getFunctionPointer(WString(library), function); }
    static void* getFunctionPointer(char const* library, char const* function) { return getFunctionPointer(WString(library), function); }

    /// Unloads the libraries. The runtime does this when it stops.
    static void cleanup();

private:
    static ArrayList<DynamicLibrary*>& s_loadedLibraries;
};

/// Calls DynamicFunction::cleanup().
void DynamicFunctionDeinit();

}
