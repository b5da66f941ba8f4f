/*
 * Wraps the web page writer in a component, so that a program can find it by uid and use it
 * through the Report interface. The parameters are bound to members before create() publishes the
 * interface, and write() passes them on.
 */
#include "Description.h"
#include "Report.h"
#include "WebPage.h"

#include "rq_core/component/ComponentImpl.h"
#include "rq_core/io/File.h"

using namespace qel;

namespace {

/// The report as a web page.
class Page : public ComponentImpl, public Report {
public:
    static void declare(ComponentInfoImpl& info)
    {
        info.addInterface(UQCOMPONENTPORT_SOURCE, UQPROTOCOL_IFACE, FI_REPORT);
        info.addRequiredParameter(REPORT_FOLDER, UQOPTIONTYPE_WIDE_STRING, "Where the files go");
        info.addOptionalParameter(MONTHS_IN_SPACE, UQOPTIONTYPE_BOOLEAN, "Draw the months as columns in space, too");
    }

    using ComponentImpl::ComponentImpl;

    /// Called for each declared option, before create().
    unsigned int parameterChanged(unsigned int) override
    {
        // Binds both members whichever option has changed, and stops at the first error. Without a
        // value for the option, the months in space stay off.
        unsigned int const code = bindParameter(&m_monthsInSpace, MONTHS_IN_SPACE);
        return code ? code : bindParameter(&m_folder, REPORT_FOLDER);
    }
    unsigned int create() override { return publishInterface<Report>(UQCOMPONENTPORT_SOURCE, UQPROTOCOL_IFACE, FI_REPORT, this); }
    void write(Notes const& notes) override { writeWebPage(notes, m_monthsInSpace, File(m_folder)); }

private:
    unsigned short const* m_folder = nullptr;
    bool m_monthsInSpace = false;
};

}

UQCOMPONENTINFOtag const* UQGetComponentInfo(unsigned int index)
{
    // Static, so that the structure behind the returned pointer outlives the call. The uid is
    // "report:" and the format name by which the program looks it up.
    static Description<Page> s_page("report:page");
    return index == 0 ? &s_page.toStruct() : nullptr;
}
