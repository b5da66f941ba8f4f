#pragma once

#include "rq_core/component/ComponentInfoImpl.h"
#include "rq_core/io/File.h"
#include "rq_core/util/ArrayList.h"

#include <atomic>

namespace qel {

class DynamicLibrary;

/// A shared library with components. Programs use it through the ComponentRegistry.
///
/// The library is loaded when its first component is made, or when its components are listed and no registry file has described them. It
/// stays loaded as long as this object lives. Any thread may list and make components.
class ComponentLibrary {
public:
    /// The description of a component. If it was read from a registry file, only the code comes from the library.
    class ComponentInfoWrapper : public ComponentInfoImpl {
    public:
        ComponentInfoWrapper(ComponentLibrary& library, UQCOMPONENTINFOtag const& record);
        ComponentInfoWrapper(ComponentLibrary& library, char const* uid, unsigned short const* name, unsigned short const* description,
            unsigned short const* version, unsigned short const* company);
        ~ComponentInfoWrapper() override;

        /// Throws when the library can't be loaded or doesn't have the component any more.
        Component* createInstance(ComponentContext& context) override;

    private:
        friend class ComponentLibrary;

        ComponentLibrary& m_library;
    };

    /// For components in the program itself: it adds them with createComponent().
    ComponentLibrary();
    explicit ComponentLibrary(File const& file);
    ComponentLibrary(ComponentLibrary const&) = delete;
    ComponentLibrary& operator=(ComponentLibrary const&) = delete;
    virtual ~ComponentLibrary();

    /// Null when there is none.
    File const* file() const { return m_file.get(); }
    /// Throws when there is none.
    File const& getLibraryPath() const;
    /// The descriptions are numbered from 0. Null for any other number.
    ComponentInfoWrapper* componentInfo(int index);

    /// Loads the library, unless it is loaded. If that fails, errorText() says why, and the next call tries again. An invalid record
    /// throws, and so does a crash while the library describes its components: the records behind it are never read. If memory runs out,
    /// the next call reads the rest.
    void loadLibrary();
    /// Why the library could not be loaded, or not all of its records; otherwise empty. Hold a ProcessLock while you read it.
    String const& errorText() const { return m_errorText; }

    // These add a description, which the library deletes. Hold a ProcessLock while other threads use the library.

    ComponentInfoWrapper* createComponent(UQCOMPONENTINFOtag const& record);
    /// Call beginSetup() and endSetup() for the result.
    ComponentInfoWrapper* createComponent(char const* uid, unsigned short const* name, unsigned short const* description,
        unsigned short const* version, unsigned short const* company);

private:
    /// From then on nothing changes, so that no lock is needed.
    bool isLoaded() const { return m_isLoaded.load(std::memory_order_acquire); }
    String open();
    UQCOMPONENTINFOtag const* askFor(unsigned int index);
    void readRecords();

    std::unique_ptr<File> m_file;
    /// Stands before the descriptions, so that it is unloaded after they are gone: they may point into its code.
    std::unique_ptr<DynamicLibrary> m_library;
    OwningList<ComponentInfoWrapper> m_components;
    String m_errorText;
    /// The library's own function, once it is open.
    decltype(&UQGetComponentInfo) m_getRecord = nullptr;
    /// All its records have been read.
    std::atomic<bool> m_isLoaded = false;
};

}
