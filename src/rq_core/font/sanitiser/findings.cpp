/*
 * Prints findings as text: failures and warnings share one layout with a code, notes get only a
 * label.
 */
#include "rq_core/font/sanitiser/findings.h"

namespace qel::sanitiser {

namespace {

// A warning with code 7 gives "Warning: VMRERR(7):", then the message, indented, on the next line.
void report(PrintStream* stream, char const* kind, int code, char const* message)
{
    if (!stream)
        return;
    stream->print(kind);
    stream->print(": VMRERR(");
    stream->print(code);
    stream->print("):\n    ");
    stream->print(message);
    stream->print("\n");
}

}

int reportFailure(PrintStream* stream, int code, char const* message)
{
    report(stream, "Failure", code, message);
    // Also reached with a null stream, so the result never depends on printing.
    return code;
}

void reportWarning(PrintStream* stream, int code, char const* message)
{
    report(stream, "Warning", code, message);
}

void reportNote(PrintStream* stream, char const* text)
{
    if (!stream)
        return;
    stream->print("Message: ");
    stream->print(text);
    stream->print("\n");
}

}
