#pragma once

#include "rq_core/io/File.h"
#include "rq_core/program/DynamicLibrary.h"

#include <memory>

struct VMRANNOFINDANNOTATION41tag;
struct VMRANNOINFOtag;
struct VMRANNOMAPPOSITIONtag;
struct VMRANNOTEXTTRACKtag;
struct VMRANNOTRACKtag;
struct VMRDAFORMATINFOtag;
struct VMRPOStag;
enum DAFILEFORMATTYPEtag : int;

namespace qel {

/// Calls the sibling libraries for data access (DA), export (EX), file identification (FI), annotations (AN) and text access (TA) without
/// linking against them:
///
///     DynamicQEL siblings;
///     unsigned int const code = siblings.FIInit(); // throws when libvq_fi.so or its function is missing
///
/// A library is loaded when it is first needed, and stays loaded as long as the object lives. One that is missing is looked for again with
/// every call. Call Win32VInit() before you make the object. When the runtime was stopped and started again, call init(). One thread at a
/// time.
class DynamicQEL {
public:
    using ExportCallback = unsigned int (*)(unsigned long long, unsigned long long, unsigned int, void*);
    using AnnotationCallback = unsigned int (*)(unsigned short, unsigned short, unsigned long long, unsigned long long);

    /// For libraries in the directory of librq_core.so.
    DynamicQEL();
    explicit DynamicQEL(File const& directory);
    DynamicQEL(DynamicQEL const&) = delete;
    DynamicQEL& operator=(DynamicQEL const&) = delete;
    ~DynamicQEL();

    /// Unloads the libraries. The next call loads them again.
    void init();

    /// Loads a library of the directory, which the caller deletes. Null when it is missing or can't be loaded.
    DynamicLibrary* loadCoreLibrary(char const* fileName);

    // These load a library, unless it is loaded, and return whether it is there.

    bool loadDA() { return load(DA); }
    bool loadEX() { return load(EX); }
    bool loadFI() { return load(FI); }
    bool loadAN() { return load(AN); }
    bool loadTA() { return load(TA); }

    // Null when there is no such library or function.

    void* getDAFunction(char const* name) { return getFunction(DA, name); }
    void* getEXFunction(char const* name) { return getFunction(EX, name); }
    void* getFIFunction(char const* name) { return getFunction(FI, name); }
    void* getANFunction(char const* name) { return getFunction(AN, name); }
    void* getTAFunction(char const* name) { return getFunction(TA, name); }

    // DAInitEx() and so on: each calls the function of its name and returns its result, or throws when there is none.
#define FUNCTION(library, name, parameters, arguments) unsigned int name parameters;
#include "rq_core/component/SiblingFunctions.inc"

private:
    enum Library { DA, EX, FI, AN, TA, LIBRARIES };

    bool load(Library library);
    void* getFunction(Library library, char const* name) { return load(library) ? m_libraries[library]->queryFunction(name) : nullptr; }
    template<typename Function>
    Function* find(Function*& function, Library library, char const* name);

    File m_directory;
    std::unique_ptr<DynamicLibrary> m_libraries[LIBRARIES];
    /// Null until they are called.
    struct {
#define FUNCTION(library, name, parameters, arguments) unsigned int(*name) parameters = nullptr;
#include "rq_core/component/SiblingFunctions.inc"
    } m_functions;
};

}
