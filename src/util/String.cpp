#include "util/String.h"

namespace qel {

String const& String::EMPTY_STRING()
{
    static String const& empty = *new String;
    return empty;
}

String String::valueOf(char value)
{
    String text;
    text.append(value);
    return text;
}

String String::valueOf(bool value)
{
    return value ? "true" : "false";
}

String String::valueOf(double value)
{
    String text;
    text.appendDouble(value);
    return text;
}

}
