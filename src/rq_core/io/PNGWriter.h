#pragma once

#include "rq_core/io/BinaryOutputStream.h"
#include "rq_core/io/MemoryStreams.h"
#include "rq_core/util/Deflater.h"

#include <memory>

/// What a pixel consists of: one sample for grey, three for red, green and blue, or the index of a colour, and one more for alpha.
enum PNGColorTypetag : int {
    PNGCOLORTYPE_GRAYSCALE = 0,
    PNGCOLORTYPE_TRUECOLOR = 2,
    PNGCOLORTYPE_INDEXED = 3,
    PNGCOLORTYPE_GRAYSCALE_ALPHA = 4,
    PNGCOLORTYPE_TRUECOLOR_ALPHA = 6,
};

namespace qel {

/// Writes a PNG picture: its size, whatever describes it, its rows, the end.
///
///     #include "rq_core/io/FileStreams.h"
///
///     FileOutputStream output("picture.png");
///     PNGWriter png(output);
///     png.IHDR(width, height, 8, PNGCOLORTYPE_TRUECOLOR);
///     for (int y = 0; y < height; ++y)
///         png.scanline(pixels + y * 3 * width); // for each pixel three bytes: red, green, blue
///     png.IEND();
///
/// Every operation writes the chunk of its name. A chunk that the format does not allow at this place, or in such a picture, is not written
/// and throws code 147; wrong values throw code 15 or 147. The lengths of keywords, the counts and the number of rows are not checked.
/// Texts may be null. Pictures are not compressed.
class PNGWriter {
public:
    /// The stream stays the caller's, also to close.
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

    /// `bitDepth` is that of one sample, or of an index. `interlaced` has no effect: rows are written from top to bottom.
    void IHDR(unsigned int width, unsigned int height, unsigned char bitDepth, PNGColorTypetag colorType, bool interlaced = false);
    /// Colours are 0x00BBGGRR.
    void PLTE(unsigned int const* colors, int count);
    /// The next bytes of the image, as many as you like: each row is a byte for its filter type, then its pixels.
    void IDAT(void const* data, int count);
    /// A row of pixels. Their samples follow each other without gaps: with 8 bits a byte each, with 16 bits two bytes, the high one first.
    /// Samples of fewer bits share bytes, the leftmost pixel in the highest bits.
    void scanline(void const* row);
    void IEND();

    // What is transparent: a grey value, a colour, or the alpha values of the first palette entries.
    void tRNS(unsigned short gray);
    void tRNS(unsigned short red, unsigned short green, unsigned short blue);
    void tRNS(unsigned char const* alphas, int count);
    /// The chromaticities of white, red, green and blue, times 100,000.
    void cHRM(unsigned int whiteX, unsigned int whiteY, unsigned int redX, unsigned int redY, unsigned int greenX, unsigned int greenY,
        unsigned int blueX, unsigned int blueY);
    /// `gamma` is that of the picture, times 100,000: 45455 for 1/2.2.
    void gAMA(unsigned int gamma);
    // The bits of each sample that mean something. Without an alpha channel `alpha` is not used.
    void sBIT(unsigned char gray, unsigned char alpha);
    void sBIT(unsigned char red, unsigned char green, unsigned char blue, unsigned char alpha);
    /// gAMA and cHRM with the same meaning follow by themselves, for readers that don't know this chunk, unless you write them.
    void sRGB(unsigned char renderingIntent);
    /// The background: a grey value, also in pictures with colours, or a palette index.
    void bKGD(unsigned short value);
    void bKGD(unsigned short red, unsigned short green, unsigned short blue);
    /// How often each colour of the palette is used.
    void hIST(unsigned short const* frequencies, int count);
    /// Pixels per metre with a `unit` of 1: 11811 is 300 dpi. With 0 only their proportion counts.
    void pHYs(unsigned int x, unsigned int y, unsigned char unit);
    /// The last change of the picture, in UTC.
    void tIME(unsigned short year, unsigned char month, unsigned char day, unsigned char hour, unsigned char minute, unsigned char second);

    // Texts are Latin-1, except in iTXt, whose translated keyword and text are UTF-8.
    void tEXt(char const* keyword, char const* text);
    void zTXt(char const* keyword, char const* text);
    void iTXt(char const* keyword, bool compressed, char const* language, char const* translatedKeyword, char const* text);
    void iCCP(char const* name, void const* profile, int count);

    // The operations above call these.

    /// Writes the gAMA and cHRM that follow sRGB(), unless they are there.
    void write_sRGB_defaults();
    /// Writes what the compressor has ready in chunks of 16,384 bytes, and with `final` the rest, too.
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

    /// Calls `write`, which writes to the stream. After a write that failed the picture has a gap, so all others are refused.
    template<typename Write>
    void writeToStream(Write write);
    /// Calls `writePayload` with the stream. For all chunks but IDAT and IEND.
    template<typename WritePayload>
    void writeChunk(Chunk chunk, WritePayload writePayload);
    /// Where such a chunk is written. Nothing may stand between IDAT chunks: once the first is out, other chunks are kept until the last.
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
