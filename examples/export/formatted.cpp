#include "formatted.h"

#include "rq_core/util/NumberFormatter.h"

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
