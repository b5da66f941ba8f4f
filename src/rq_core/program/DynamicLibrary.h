#pragma once

#include "rq_core/io/File.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/Identifier.h"
#include "rq_core/win32v/rqcore/startup.h"

#include <memory>

namespace qel {

/// Finds functions by their names.
class SymbolSource {
public:
    /// Null when there is no function of that name.
    virtual void* queryFunction(char const* name) = 0;

protected:
    ~SymbolSource() = default;
};

/// A shared library that is loaded at run time:
///
///     DynamicLibrary library(File("libplugin.so"));
///     auto* const start = reinterpret_cast<int (*)()>(library.queryFunction("plugin_start"));
///     if (start) // null when the library has no such function
///         start();
///
/// The library stays loaded as long as the object lives. Destroy the object before the last Win32VDeinit(): after that it finds nothing any
/// more, and the library stays in memory. It also stays there if an exception destroys the object, since the exception may come from the
/// library. Objects for the same file are equal.
class DynamicLibrary : public Object2, public SymbolSource {
public:
    /// Throws when there is no such file, or when it can't be loaded or crashes meanwhile. A library that crashed stays in memory, and each
    /// new attempt throws the same code, also for other libraries that need it, until the process ends. Then the static objects that it had
    /// finished are destroyed; if they need a lock that the crash left taken, they wait for ever.
    ///
    /// On other processors than x86-64 such a crash leaves the loader of the system locked. Other threads that load a library then wait
    /// for ever, and so may exit(): end the process with std::_Exit().
    ///
    /// Static objects of a library must not throw. With the handlers of Win32VSetUnixSignalHandlers() that is a crash. Without them the
    /// exception comes out here, but after it no other thread can load a library any more.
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
    /// The uid is the name of the file; the other texts are empty. One thread at a time.
    Identifier const& identifier();

    // These do what the constructor, the destructor and queryFunction() do, for callers that keep the handle themselves.
    static void* LoadLibrary(File const& file);
    static void UnloadLibrary(void* handle);
    static void* GetFunctionPointer(void* handle, File const& file, char const* name);

    // Libraries on Linux have no version information and no texts, so these find nothing.

    void loadVersionInfo() { m_isVersionLoaded = true; }
    void queryVersionValue(void* information, unsigned short const* name, unsigned int language, WString& value);
    unsigned int loadResourceString(unsigned int id, unsigned short* text, unsigned int size);
    unsigned int loadMessageString(unsigned int id, unsigned short* text, unsigned int size);

private:
    friend class DynamicFunction;

    /// When the runtime was stopped and started again, the handle may stand for another library.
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

/// Finds functions in libraries, which are loaded when they are first needed and stay loaded until the runtime stops. Any thread may call
/// it.
class DynamicFunction {
public:
    DynamicFunction() = delete;

    /// Null when there is no such file or function. Throws when the library can't be loaded. Pass a normalised File: with another one each
    /// call loads the library again.
    static void* getFunctionPointer(File const& library, char const* function);
    // For libraries in the directory of librq_core.so.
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
