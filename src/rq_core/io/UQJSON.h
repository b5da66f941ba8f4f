#pragma once

namespace qel {

/// Hears a JSON document in its order. Members of an object come with their names in Latin-1, elements of an array without; the root
/// has a null name. Names and texts hold during the call only. `lineBreak` tells that the content begins on a line of its own. Whole
/// numbers that don't fit an int come as double. What has a body here is for writers with more kinds of values; JSONReader never
/// calls it.
class UQJSON {
public:
    virtual ~UQJSON() = default;

    virtual void beginObject(char const* name, bool lineBreak) = 0;
    virtual void textValue(char const*, char const*) { }
    virtual void stringValue(char const* name, unsigned short const* text, int length) = 0;
    virtual void unsignedValue(char const*, unsigned int) { }
    virtual void intValue(char const* name, int value) = 0;
    virtual void floatValue(char const*, float) { }
    virtual void doubleValue(char const* name, double value) = 0;
    virtual void booleanValue(char const* name, bool value) = 0;
    virtual void literalValue(char const*, char const*) { }
    virtual void nullValue(char const* name) = 0;
    virtual void endObject() = 0;

    virtual void beginArray(char const* name, bool lineBreak) = 0;
    virtual void textValue(char const*) { }
    virtual void stringValue(unsigned short const* text, int length) = 0;
    virtual void unsignedValue(unsigned int) { }
    virtual void intValue(int value) = 0;
    virtual void floatValue(float) { }
    virtual void doubleValue(double value) = 0;
    virtual void booleanValue(bool value) = 0;
    virtual void literalValue(char const*) { }
    virtual void nullValue() = 0;
    virtual void endArray() = 0;
};

}
