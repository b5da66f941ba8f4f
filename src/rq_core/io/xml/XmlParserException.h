#pragma once

#include "rq_core/util/Exception.h"

namespace qel {

/// A document can't be read. The message ends with the place, such as " at [2:5]": the line and the column, both counted from 0.
class XmlParserException : public Exception {
public:
    XmlParserException(char const* message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0)
        : Exception(ERR_READ_OR_WRITE, message, cause, file, line)
    {
    }
    XmlParserException(String const& message, Throwable const* cause = nullptr, char const* file = nullptr, unsigned int line = 0)
        : Exception(ERR_READ_OR_WRITE, message, cause, file, line)
    {
    }
    XmlParserException(XmlParserException const&) = default;
    ~XmlParserException() override;

    Throwable* clone() override { return new XmlParserException(*this); }
};

}
