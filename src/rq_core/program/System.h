#pragma once

#include "rq_core/io/PrintStream.h"

namespace qel {

class WString;

/// What a process has only once: its standard streams, its environment, the machine it runs on. The streams are there before `main`
/// and to the very end.
class System {
public:
    System() = delete;

    static InputStream& in();
    static PrintStream& out();
    static PrintStream& err();
    // Put other streams, which stay the caller's, in their place. Set them before other threads use them.
    static void setIn(InputStream& stream);
    static void setOut(PrintStream& stream);
    static void setErr(PrintStream& stream);

    /// The environment variable of that name, or null.
    static char const* getProperty(char const* name);
    /// Always empty.
    static WString const& getSystemHostName();
    /// What follows the first "." of the host name.
    static WString const& getSystemDomainName();
    /// Always 1.
    static int getSystemProcessorCount() { return 1; }
    /// Does nothing.
    static void checkMemory() { }
};

}
