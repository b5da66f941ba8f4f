#pragma once

namespace qel {

/// Receives a JSON document value by value. JSONReader calls such a class for what it reads; it can also write a document.
///
/// Members of an object come with their names in UTF-8, elements of an array without. Objects and arrays that are no members have a null
/// name. Names and texts are good during the call only. Whole numbers that don't fit an int come as double, which is exact up to 2^53:
/// longer ids must be strings. `lineBreak` only matters to those who write the document again: its content began on a new line.
///
/// JSONReader never calls the functions that have a body here.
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
