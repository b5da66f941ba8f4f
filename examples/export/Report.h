#pragma once

#include "component/ComponentImpl.h"
#include "io/File.h"
#include "io/FileStreams.h"

namespace qel {
class ComponentInfoImpl;
}

class Notes;

/// What the components of this program read. The library's own parameters have other numbers.
enum Option : unsigned int { NOTES_FILE = 0x20000000, REPORT_FOLDER };

/// A component that turns the notes into files of a folder.
class Report : public qel::ComponentImpl {
public:
    /// The number of this class among the interfaces between components. The library's own are in component/InterfaceNames.h.
    static constexpr unsigned int FI_REPORT = 9000;

    static void declare(qel::ComponentInfoImpl& info);

    using ComponentImpl::ComponentImpl;

    /// Comes first of all for every option that was declared.
    unsigned int parameterChanged(unsigned int) override { return bindParameter(&m_folder, REPORT_FOLDER); }
    unsigned int create() override { return publishInterface(UQCOMPONENTPORT_SOURCE, UQPROTOCOL_IFACE, FI_REPORT, this); }
    virtual void write(Notes const& notes) = 0;

protected:
    /// Opens a file of the folder, lets `fill` write it and closes it: a full disk shows at the latest then.
    template<typename Fill>
    void writeFile(char const* name, Fill fill)
    {
        qel::FileOutputStream output(qel::File(qel::File(m_folder), name));
        fill(output);
        output.close();
    }

private:
    unsigned short const* m_folder = nullptr;
};
