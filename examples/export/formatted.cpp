/*
 * Formats numbers and days with the library's UTF-16 formatter and returns them in UTF-8, and
 * decodes UTF-8 for the code that draws.
 */
#include "formatted.h"

#include "rq_core/util/NumberFormatter.h"
#include "rq_core/util/UTF8Coder.h"
#include "rq_core/util/outgoing_text.h"

using namespace qel;

namespace {

String encoded(WString const& text)
{
    String bytes;
    appendDecoded(bytes, text.value(), text.length());
    return bytes;
}

}

String formatted(double value, unsigned short const* format)
{
    WString text;
    NumberFormatter().formatNumber(value, format, true, text);
    return encoded(text);
}

String formatted(Date const& day, unsigned short const* format)
{
    WString text;
    NumberFormatter().formatDate(day, format, text, false);
    return encoded(text);
}

WString decoded(String const& text)
{
    WString units;
    // A UTF-8 text has at least as many bytes as UTF-16 units, so this is room enough: "é" takes 2
    // bytes and 1 unit. The second call cuts the rest off.
    units.setLength(text.length());
    units.setLength(UTF8Decoder().decode(units.value(), units.length(), text.bytes(), text.length()));
    return units;
}
