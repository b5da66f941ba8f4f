/*
 * Declares what a report component offers, the FI_REPORT interface, and the folder that it needs.
 */
#include "Report.h"

#include "component/ComponentInfoImpl.h"

using namespace qel;

void Report::declare(ComponentInfoImpl& info)
{
    info.addInterface(UQCOMPONENTPORT_SOURCE, UQPROTOCOL_IFACE, FI_REPORT);
    info.addRequiredParameter(REPORT_FOLDER, UQOPTIONTYPE_WIDE_STRING, "Where the files go");
}
