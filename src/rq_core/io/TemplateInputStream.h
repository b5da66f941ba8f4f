#pragma once

#include "rq_core/io/AbstractBufferedInputStream.h"
#include "rq_core/util/String.h"

namespace qel {

/// The values of names, as the user of a template keeps them. Never delete through it.
class Attributes {
public:
    /// Empty when the name has no value.
    virtual String getValue(String const& name) = 0;

protected:
    ~Attributes() = default;
};

/// Copies its source and puts in place of every %name% the value of that name; "%%" stands for a "%". Source and attributes stay the
/// caller's, but close() closes the source.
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
    // Of the next byte in the value; -1 when none is being delivered.
    int m_valueIndex = -1;
};

}
