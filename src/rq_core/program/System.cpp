/*
 * Gives access to the standard streams, the environment and the machine's names. Each stream
 * getter prefers the replacement that a setter stored and falls back to the built-in stream, so a
 * reference fetched earlier still leads to the old one.
 */
#include "rq_core/program/System.h"

#include "rq_core/io/StandardStreams.h"
#include "rq_core/util/StaticOrder.h"
#include "rq_core/util/WString.h"
#include "rq_core/win32v/rqcore/CPPUtil.h"

#include <cstdlib>

namespace qel {

namespace {

// They are never destroyed. When the process ends, the C library writes what is left in its buffers.
[[gnu::init_priority(RQ_INIT_STREAMS)]] LastingObject<StandardOutputStream> s_err(stderr);
[[gnu::init_priority(RQ_INIT_STREAMS)]] LastingObject<StandardInputStream> s_in(stdin);
[[gnu::init_priority(RQ_INIT_STREAMS)]] LastingObject<StandardOutputStream> s_out(stdout);
[[gnu::init_priority(RQ_INIT_STREAMS)]] LastingObject<WString> s_domainName;

// Null selects the standard stream. Being constant-initialized, these are valid before any
// constructor runs.
constinit InputStream* s_set_in = nullptr;
constinit PrintStream* s_set_out = nullptr;
constinit PrintStream* s_set_err = nullptr;

}

InputStream& System::in()
{
    return s_set_in ? *s_set_in : s_in.object;
}

PrintStream& System::out()
{
    return s_set_out ? *s_set_out : s_out.object;
}

PrintStream& System::err()
{
    return s_set_err ? *s_set_err : s_err.object;
}

void System::setIn(InputStream& stream)
{
    s_set_in = &stream;
}

void System::setOut(PrintStream& stream)
{
    s_set_out = &stream;
}

void System::setErr(PrintStream& stream)
{
    s_set_err = &stream;
}

char const* System::getProperty(char const* name)
{
    // Points into the environment, so a later setenv() of this name may invalidate it.
    return std::getenv(name);
}

WString const& System::getSystemHostName()
{
    return WString::EMPTY_STRING();
}

WString const& System::getSystemDomainName()
{
    ProcessLock const lock;
    WString& domain = s_domainName.object;
    // Empty also means not yet computed: while the host name has no dot, each call looks again.
    if (domain.length() == 0) {
        WString const& host = getSystemHostName();
        int const dot = host.indexOf(".");
        if (dot >= 0)
            domain.setValue(host.value(), dot + 1);
    }
    return domain;
}

}
