#pragma once

#include "rq_core/io/AbstractBufferedInputStream.h"
#include "rq_core/util/String.h"

namespace qel {

/// Where BufferedInputStream::readLine() ends a line or a word. Whitespace is a blank, TAB, CR or LF.
enum LINETERMINATORtag : int {
    LINETERMINATOR_COMPAT = 0, ///< LF; every CR is dropped
    LINETERMINATOR_CR = 1,
    LINETERMINATOR_LF = 2,
    LINETERMINATOR_CRLF = 3, ///< the two together; a lone LF is data, and so is a CR before another byte
    LINETERMINATOR_WS = 4,   ///< every whitespace byte: two in a row give an empty word
    LINETERMINATOR_QWS = 5,  ///< whitespace outside single or double quotes (an apostrophe is one); quotes that begin a word are dropped
    LINETERMINATOR_QWS_KEEPQUOTES = 6,
};

/// Reads its source in large blocks, and by lines or words:
///
///     #include "rq_core/io/FileStreams.h"
///
///     FileInputStream file("notes.txt");
///     BufferedInputStream input(file);
///     for (String line; input.readLine(line);)
///         std::puts(line.value());
///
/// The source stays the caller's, but close() closes it.
class BufferedInputStream : public AbstractBufferedInputStream {
public:
    explicit BufferedInputStream(InputStream& source, int bufferSize = 0x4000)
        : AbstractBufferedInputStream(bufferSize)
        , m_source(&source)
    {
    }

    void close() override { m_source->close(); }
    int available() override;

    /// Replaces `line` by the next line or word; false when there is none. A zero byte ends a line, too. One at the start of a line gives
    /// false although more follows, so a loop stops early in a file with zeros.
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
    /// Appends to `line` what comes before the next byte out of `stops`, and returns that byte; 0 at the end. `stops` has a bit for each
    /// byte, `1 << byte`.
    char takeUntil(unsigned long long stops, String& line);
    bool readUntil(unsigned long long stops, String& line, bool keepTerminator);

    InputStream* m_source;
};

}
