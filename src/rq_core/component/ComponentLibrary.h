#pragma once

#include "rq_core/component/ComponentInfoImpl.h"
#include "rq_core/io/File.h"
#include "rq_core/util/ArrayList.h"

#include <atomic>

namespace qel {

class DynamicLibrary;

/// A shared library with components, and their descriptions. It is loaded when one of them is made, or when they are listed and nothing is
/// known of them yet, and stays until this object goes. Any thread may list and make components.
class ComponentLibrary {
public:
    /// The description of one component. Where it comes from a registry file, the library adds only the code.
    class ComponentInfoWrapper : public ComponentInfoImpl {
    public:
        ComponentInfoWrapper(ComponentLibrary& library, UQCOMPONENTINFOtag const& record);
        ComponentInfoWrapper(ComponentLibrary& library, char const* uid, unsigned short const* name, unsigned short const* description,
            unsigned short const* version, unsigned short const* company);
        ~ComponentInfoWrapper() override;

        /// Throws when the library can't be loaded or no longer has the component.
        Component* createInstance(ComponentContext& context) override;

    private:
        friend class ComponentLibrary;

        ComponentLibrary& m_library;
    };

    /// For components that are linked into the host, which adds them with createComponent().
    ComponentLibrary();
    explicit ComponentLibrary(File const& file);
    ComponentLibrary(ComponentLibrary const&) = delete;
    ComponentLibrary& operator=(ComponentLibrary const&) = delete;
    virtual ~ComponentLibrary();

    /// Null when there is none.
    File const* file() const { return m_file.get(); }
    /// Throws when there is none.
    File const& getLibraryPath() const;
    /// Null behind the last one.
    ComponentInfoWrapper* componentInfo(int index);

    /// Does nothing when the library is loaded. A failure is only noted, and the next call tries again; but a bad record throws, and those
    /// behind it are never read. When memory runs out, the next call goes on.
    void loadLibrary();
    /// Why the library could not be loaded; empty when it is loaded. Hold the process lock while you read it.
    String const& errorText() const { return m_errorText; }

    // Add a description, which belongs to the library. While other threads use it, hold the process lock.

    ComponentInfoWrapper* createComponent(UQCOMPONENTINFOtag const& record);
    /// The caller sets the description up.
    ComponentInfoWrapper* createComponent(char const* uid, unsigned short const* name, unsigned short const* description,
        unsigned short const* version, unsigned short const* company);

private:
    /// Then nothing changes any more, and nobody needs the lock.
    bool isLoaded() const { return m_isLoaded.load(std::memory_order_acquire); }
    String open();
    void readRecords();

    std::unique_ptr<File> m_file;
    /// Goes after the descriptions, which may point into its code.
    std::unique_ptr<DynamicLibrary> m_library;
    OwningList<ComponentInfoWrapper> m_components;
    String m_errorText;
    /// The library's own function, once it is open.
    decltype(&UQGetComponentInfo) m_getRecord = nullptr;
    /// All its records have been read.
    std::atomic<bool> m_isLoaded = false;
};

}
