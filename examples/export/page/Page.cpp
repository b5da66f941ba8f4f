#include "Chart.h"
#include "Description.h"
#include "Report.h"
#include "Web.h"

#include "component/ComponentImpl.h"
#include "io/File.h"
#include "io/FileStreams.h"

using namespace qel;

namespace {

/// Opens a file of the folder, lets `fill` write it and closes it: a full disk shows at the latest then.
template<typename Fill>
void writeFile(File const& folder, char const* name, Fill fill)
{
    FileOutputStream output(File(folder, name));
    fill(output);
    output.close();
}

/// A web page, "index.html", with its style sheet and a chart.
class Page : public ComponentImpl, public Report {
public:
    static void declare(ComponentInfoImpl& info)
    {
        info.addInterface(UQCOMPONENTPORT_SOURCE, UQPROTOCOL_IFACE, FI_REPORT);
        info.addRequiredParameter(REPORT_FOLDER, UQOPTIONTYPE_WIDE_STRING, "Where the files go");
    }

    using ComponentImpl::ComponentImpl;

    /// Comes first of all for every option that was declared.
    unsigned int parameterChanged(unsigned int) override { return bindParameter(&m_folder, REPORT_FOLDER); }
    unsigned int create() override
    {
        Report* const report = this;
        return publishInterface(UQCOMPONENTPORT_SOURCE, UQPROTOCOL_IFACE, FI_REPORT, report);
    }
    void write(Notes const& notes) override
    {
        File const folder(m_folder);
        writeFile(folder, "index.html", [&](OutputStream& output) { writePage(notes, output); });
        writeFile(folder, "style.css", writeStyleSheet);
        writeFile(folder, "rain.svg", [&](OutputStream& output) { writeChart(notes, output); });
    }

private:
    unsigned short const* m_folder = nullptr;
};

}

UQCOMPONENTINFOtag const* UQGetComponentInfo(unsigned int index)
{
    static Description<Page> s_page("report:page");
    return index == 0 ? &s_page.toStruct() : nullptr;
}
