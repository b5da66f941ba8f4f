#pragma once

#include "rq_core/io/AbstractBufferedInputStream.h"
#include "rq_core/util/String.h"

namespace qel {

class Attributes;

/// Reads its source with a value in place of every %name%. Write "%%" for a "%": a single one begins a name, even in "50% off", and without
/// another "%" the rest of the text is lost.
///
///     struct : Attributes {
///         String getValue(String const& name) override { return name.equals("name") ? "Ann" : ""; }
///     } values;
///     TemplateInputStream letter(source, values); // "Dear %name%," reads as "Dear Ann,"
///
/// Values are put in as they are: for HTML escape them first. Source and values stay the caller's, but close() closes the source.
class TemplateInputStream : public AbstractBufferedInputStream {
public:
    TemplateInputStream(InputStream& source, Attributes& attributes);

    void close() override { m_source->close(); }
    short read() override;
    using AbstractBufferedInputStream::read;

protected:
    int readInput(unsigned char* buffer, int count) override;

private:
    /// The next byte of the expanded text, or -1.
    short expand();

    InputStream* m_source;
    Attributes* m_attributes;
    String m_value;
    // Of the next byte in the value; -1 outside a value.
    int m_valueIndex = -1;
};

/// The values of the names in a template. Delete the object itself, never an Attributes*.
class Attributes {
public:
    /// An empty value leaves nothing in place of the name.
    virtual String getValue(String const& name) = 0;

protected:
    ~Attributes() = default;
};

}
