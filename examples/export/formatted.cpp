#include "formatted.h"

#include "rq_core/util/NumberFormatter.h"
#include "rq_core/util/UTF8Coder.h"

using namespace qel;

String formatted(double value, unsigned short const* format)
{
    WString text;
    NumberFormatter().formatNumber(value, format, true, text);
    return String().appendUTF8(text.value(), text.length());
}

String formatted(Date const& day, unsigned short const* format)
{
    WString text;
    NumberFormatter().formatDate(day, format, text, false);
    return String().appendUTF8(text.value(), text.length());
}

WString decoded(String const& text)
{
    WString units;
    units.setLength(text.length());
    units.setLength(UTF8Decoder().decode(units.value(), units.length(), text.bytes(), text.length()));
    return units;
}
