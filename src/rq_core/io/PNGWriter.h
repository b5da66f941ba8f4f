#pragma once

#include "rq_core/io/BinaryOutputStream.h"
#include "rq_core/io/MemoryStreams.h"
#include "rq_core/util/Deflater.h"

#include <memory>

/// What the samples of a pixel are.
enum PNGColorTypetag : int {
    PNGCOLORTYPE_GRAYSCALE = 0,
    PNGCOLORTYPE_TRUECOLOR = 2,
    PNGCOLORTYPE_INDEXED = 3,
    PNGCOLORTYPE_GRAYSCALE_ALPHA = 4,
    PNGCOLORTYPE_TRUECOLOR_ALPHA = 6,
};

namespace qel {

/// Writes a PNG picture: IHDR(), the chunks that describe it, its rows, IEND(). Every operation writes the chunk of its name. What may not
/// stand at this place, or in such a picture, is refused and nothing is written. The lengths of keywords, the counts and the number of rows
/// are up to the caller. A null text is an empty one.
class PNGWriter {
public:
    /// The stream stays with the caller and open.
    explicit PNGWriter(OutputStream& output)
        : m_records(output)
    {
    }
    PNGWriter(PNGWriter const&) = delete;
    PNGWriter& operator=(PNGWriter const&) = delete;
    /// Writes nothing: without IEND() the picture stays incomplete.
    virtual ~PNGWriter();

    /// Flushes the stream and lets go of it. After that, as after a write that failed, every chunk is refused.
    virtual void close();

    /// `bitDepth` is that of a sample, or of a palette index. The last argument has no effect: rows are written in their order.
    void IHDR(unsigned int width, unsigned int height, unsigned char bitDepth, PNGColorTypetag colorType, bool interlaced = false);
    /// Colours are 0x00BBGGRR.
    void PLTE(unsigned int const* colors, int count);
    /// The next bytes of the image: for every row a filter type and the pixels. They may be cut anywhere, and are stored uncompressed.
    void IDAT(void const* data, int count);
    /// A row of pixels, packed as PNG has them.
    void scanline(void const* row);
    void IEND();

    // What is transparent: a grey value, a colour, or the alpha values of the first palette entries.
    void tRNS(unsigned short gray);
    void tRNS(unsigned short red, unsigned short green, unsigned short blue);
    void tRNS(unsigned char const* alphas, int count);
    /// Chromaticities times 100,000.
    void cHRM(unsigned int whiteX, unsigned int whiteY, unsigned int redX, unsigned int redY, unsigned int greenX, unsigned int greenY,
        unsigned int blueX, unsigned int blueY);
    /// Times 100,000.
    void gAMA(unsigned int gamma);
    // Without an alpha channel `alpha` doesn't count.
    void sBIT(unsigned char gray, unsigned char alpha);
    void sBIT(unsigned char red, unsigned char green, unsigned char blue, unsigned char alpha);
    /// For readers that don't know this chunk, gAMA and cHRM follow by themselves unless the caller writes them.
    void sRGB(unsigned char renderingIntent);
    /// A grey value, also for pictures with colours, or a palette index.
    void bKGD(unsigned short value);
    void bKGD(unsigned short red, unsigned short green, unsigned short blue);
    void hIST(unsigned short const* frequencies, int count);
    /// Pixels per `unit`: 1 is the metre, 0 none.
    void pHYs(unsigned int x, unsigned int y, unsigned char unit);
    /// In UTC.
    void tIME(unsigned short year, unsigned char month, unsigned char day, unsigned char hour, unsigned char minute, unsigned char second);

    // Texts are Latin-1, except in iTXt, whose translated keyword and text are UTF-8.
    void tEXt(char const* keyword, char const* text);
    void zTXt(char const* keyword, char const* text);
    void iTXt(char const* keyword, bool compressed, char const* language, char const* translatedKeyword, char const* text);
    void iCCP(char const* name, void const* profile, int count);

    // The steps of the above.

    /// The gAMA and cHRM of sRGB pictures, when they are due.
    void write_sRGB_defaults();
    /// Writes what has come out of the compressor in chunks of a fixed size; `final` leaves no rest.
    void writeImageData(bool final);
    /// Compresses the data into the open chunk.
    void writeCompressed(void const* data, int count);

private:
    enum class Chunk : int;

    static char const* nameOf(Chunk chunk);
    bool has(Chunk chunk) const { return m_written >> static_cast<int>(chunk) & 1; }
    void setWritten(Chunk chunk) { m_written |= 1u << static_cast<int>(chunk); }
    bool isBeforeImage() const;
    void checkNew(Chunk chunk) const;
    void checkBeforePalette(Chunk chunk) const;
    void checkBeforeEnd(Chunk chunk) const;

    /// Every chunk goes out through here. Where a write has failed the picture has a gap, and nothing can follow.
    template<typename Write>
    void writeToStream(Write write);
    /// Calls `writePayload` with the stream. For all chunks but IDAT and IEND.
    template<typename WritePayload>
    void writeChunk(Chunk chunk, WritePayload writePayload);
    /// Where such a chunk goes. IDAT chunks must follow one another: once the first of them is out, all others wait for the last.
    BinaryOutputStream& openRecords() { return m_isImageOut ? m_lateRecords : m_records; }
    void writeCompressedText(char const* text);

    BinaryOutputStream m_records;
    unsigned int m_bitDepth = 0;
    PNGColorTypetag m_colorType = PNGCOLORTYPE_GRAYSCALE;
    // A bit for every Chunk.
    unsigned int m_written = 0;
    // In bytes, without the filter type.
    unsigned int m_rowLength = 0;
    Deflater m_imageDeflater{Deflater::NO_COMPRESSION, true};
    std::unique_ptr<unsigned char[]> m_imageBuffer;
    int m_imageBufferFill = 0;
    /// Made when the first text or profile is compressed: that takes longer than to write a small picture.
    std::unique_ptr<Deflater> m_textDeflater;
    std::unique_ptr<unsigned char[]> m_textBuffer;
    bool m_isImageOut = false;
    DataBufferOutputStream m_lateChunks{0};
    BinaryOutputStream m_lateRecords{m_lateChunks};
    bool m_mayWrite = true;
};

}
