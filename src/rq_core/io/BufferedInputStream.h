#pragma once

#include "rq_core/io/AbstractBufferedInputStream.h"
#include "rq_core/util/String.h"

namespace qel {

/// Where readLine() ends a line or a token. Whitespace is a blank, TAB, CR or LF.
enum LINETERMINATORtag : int {
    LINETERMINATOR_COMPAT = 0, ///< LF; every CR is dropped
    LINETERMINATOR_CR = 1,
    LINETERMINATOR_LF = 2,
    LINETERMINATOR_CRLF = 3, ///< the two together; a lone one is data
    LINETERMINATOR_WS = 4,   ///< every whitespace byte
    LINETERMINATOR_QWS = 5,  ///< whitespace outside single or double quotes; a quoted stretch that begins the token loses its quotes
    LINETERMINATOR_QWS_KEEPQUOTES = 6,
};

/// Reads its source in large blocks and splits the bytes into lines or tokens. The source stays the caller's, but close() closes it.
class BufferedInputStream : public AbstractBufferedInputStream {
public:
    explicit BufferedInputStream(InputStream& source, int bufferSize = 0x4000)
        : AbstractBufferedInputStream(bufferSize)
        , m_source(&source)
    {
    }

    void close() override { m_source->close(); }
    int available() override;

    /// Replaces `line` by the next line or token; false when there was none. A zero byte counts as the end of the input, but reading goes
    /// on behind it.
    bool readLine(String& line, LINETERMINATORtag mode = LINETERMINATOR_COMPAT, bool keepTerminator = false);
    bool readLineCompat(String& line, bool keepTerminator);
    bool readLineCR(String& line, bool keepTerminator);
    bool readLineLF(String& line, bool keepTerminator);
    bool readLineCRLF(String& line, bool keepTerminator);
    bool readLineWS(String& line, bool keepTerminator);
    bool readLineQWS(String& line, bool keepTerminator, bool stripQuotes);

protected:
    int readInput(unsigned char* buffer, int count) override { return m_source->read(buffer, count); }

private:
    /// Appends what stands before the next of the `stops`, takes that one too and returns it; 0 at the end. Each bit of `stops` stands
    /// for a byte.
    char takeUntil(unsigned long long stops, String& line);
    bool readUntil(unsigned long long stops, String& line, bool keepTerminator);

    InputStream* m_source;
};

}
