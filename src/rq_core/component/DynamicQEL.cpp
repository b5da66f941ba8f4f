/*
 * Resolves functions of the sibling libraries on first use. A method made by the FUNCTION macro
 * goes through find() to getFunction(), which calls load() to open the library from m_directory.
 * Libraries and function pointers are both cached, and since the pointers lead into the loaded
 * libraries, init() has to drop the two caches together.
 */
#include "rq_core/component/DynamicQEL.h"

#include <cxxabi.h>

namespace qel {

DynamicQEL::DynamicQEL()
    : DynamicQEL(*File::getTechnologyDirectory())
{
}

DynamicQEL::DynamicQEL(File const& directory)
    : m_directory(directory)
{
}

DynamicQEL::~DynamicQEL()
{
    init();
}

void DynamicQEL::init()
{
    // The pointers go first: once a library is unloaded, a cached one would lead into unmapped
    // code.
    m_functions = {};
    for (Library const library : {FI, EX, DA, AN, TA})
        m_libraries[library].reset();
}

DynamicLibrary* DynamicQEL::loadCoreLibrary(char const* fileName)
{
    try {
        File const file(m_directory, fileName);
        return file.isFile() ? new DynamicLibrary(file) : nullptr;
    } catch (abi::__forced_unwind const&) {
        // glibc ends the process if this exception is swallowed, so catch (...) must not get it.
        throw; // the thread is being cancelled
    } catch (...) {
        return nullptr;
    }
}

bool DynamicQEL::load(Library library)
{
    // Indexed by Library, so the order must be that of the enum: DA is 0 and gives libvq_da.so.
    static constexpr char const* FILES[] = {"libvq_da.so", "libvq_ex.so", "libvq_fi.so", "libvq_anno.so", "libvq_ta.so"};
    if (!m_libraries[library])
        m_libraries[library].reset(loadCoreLibrary(FILES[library]));
    return m_libraries[library] != nullptr;
}

template<typename Function>
Function* DynamicQEL::find(Function*& function, Library library, char const* name)
{
    if (!function)
        function = reinterpret_cast<Function*>(getFunction(library, name));
    // The pointer stays null here, so the next call searches again.
    if (!function)
        throw Exception(ERR_NOT_SUPPORTED, String("Unable to dynamically load ").append(name));
    return function;
}

#define FUNCTION(library, name, parameters, arguments)                                                                                     \
    unsigned int DynamicQEL::name parameters                                                                                               \
    {                                                                                                                                      \
        return find(m_functions.name, library, #name) arguments;                                                                           \
    }
#include "rq_core/component/SiblingFunctions.inc"

}
