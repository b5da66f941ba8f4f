#pragma once

#include "rq_core/io/PrintStream.h"

namespace qel {

class WString;

/// The standard streams, the environment and the machine: `System::out().println("Done")`. The streams can be used before main() and until
/// the process ends.
class System {
public:
    System() = delete;

    static InputStream& in();
    /// Text can be lost on a slow pipe if the program has signal handlers without SA_RESTART.
    static PrintStream& out();
    static PrintStream& err();
    // These replace the standard streams. The new ones stay the caller's. Set them before other threads use them.
    static void setIn(InputStream& stream);
    static void setOut(PrintStream& stream);
    static void setErr(PrintStream& stream);

    /// The environment variable of that name, or null.
    static char const* getProperty(char const* name);
    /// Always empty.
    static WString const& getSystemHostName();
    /// Always empty, too.
    static WString const& getSystemDomainName();
    /// Always 1.
    static int getSystemProcessorCount() { return 1; }
    /// Does nothing.
    static void checkMemory() { }
};

}
