#pragma once

#include "rq_core/io/Stream.h"

#include <memory>

namespace qel {

/// Breaks text at blanks into lines of fewer than `width` bytes: pass one more than a line may have. Where there is no blank it cuts after
/// `width` bytes, but never within a character of UTF-8. The destination stays the caller's, but close() closes it.
class WordWrapOutputStream : public OutputStream {
public:
    WordWrapOutputStream(OutputStream& destination, int width);
    WordWrapOutputStream(WordWrapOutputStream const&) = delete;
    WordWrapOutputStream& operator=(WordWrapOutputStream const&) = delete;
    ~WordWrapOutputStream() override;

    void close() override;
    /// Flushes the destination. The last line waits until it ends.
    void flush() override { m_destination->flush(); }
    /// Writes the last line, too, without a line end.
    void flushAll();
    void write(int byte) override { put(static_cast<unsigned char>(byte)); }
    void write(unsigned char const* data, int count) override;

private:
    void put(unsigned char byte);
    void writeLine(int length);
    void breakLine();

    OutputStream* m_destination;
    int m_width;
    std::unique_ptr<unsigned char[]> m_line;
    int m_length = 0;
};

}
