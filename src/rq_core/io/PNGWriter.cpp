/*
 * Turns calls into the chunks of a PNG picture and refuses those that come too early, too late or
 * once too often. A bit per chunk in m_written and the colour type from IHDR() decide that. Most
 * chunks pass through writeChunk(), which relies on writeToStream() to block the object for good
 * once a write throws. Image bytes pass a deflater and a buffer and leave as IDAT chunks when the
 * buffer is full. As soon as the first is out, other chunks collect in memory, and IEND() writes
 * them after the rest of the image.
 */
#include "rq_core/io/PNGWriter.h"

#include <bit>
#include <climits>
#include <utility>

namespace qel {

namespace {

/// PNG, second edition, 5.2.
constexpr unsigned char SIGNATURE[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
constexpr int BUFFER_SIZE = 16384;
/// The one compression method of the format, and its one filter method.
constexpr unsigned char DEFLATE = 0;
constexpr unsigned char ADAPTIVE_FILTERS = 0;
constexpr unsigned char NOT_INTERLACED = 0;
/// The filter type of a row that is not filtered.
constexpr unsigned char NO_FILTER = 0;

// Chunk values index this table, and each is also the number of a bit in m_written, which has room
// for 32.
constexpr char const* CHUNK_NAMES[] = {
    "IHDR", "PLTE", "IDAT", "IEND", "cHRM", "gAMA", "iCCP", "sBIT", "sRGB", "bKGD", "hIST", "tRNS", "pHYs", "tIME", "tEXt", "zTXt", "iTXt"};

constexpr char const* TWO_COLOR_SPACES = "If the iCCP chunk is present, the sRGB chunk should not be present.";

/// PNG, second edition, 11.2.2.
constexpr struct {
    PNGColorTypetag type;
    /// The bit depths that are allowed, or-ed: each is a bit of its own.
    unsigned int depths;
    unsigned int samples;
} COLOR_TYPES[] = {
    {PNGCOLORTYPE_GRAYSCALE, 1 | 2 | 4 | 8 | 16, 1},
    {PNGCOLORTYPE_TRUECOLOR, 8 | 16, 3},
    {PNGCOLORTYPE_INDEXED, 1 | 2 | 4 | 8, 1},
    {PNGCOLORTYPE_GRAYSCALE_ALPHA, 8 | 16, 2},
    {PNGCOLORTYPE_TRUECOLOR_ALPHA, 8 | 16, 4},
};

unsigned int samplesPerPixel(PNGColorTypetag colorType, unsigned int bitDepth)
{
    for (auto const& known : COLOR_TYPES) {
        // A single bit is demanded first because the mask alone would let 24 pass for 8 | 16. A
        // depth of 0 fails here too.
        if (known.type == colorType && std::has_single_bit(bitDepth) && (known.depths & bitDepth))
            return known.samples;
    }
    throw IllegalArgumentException("Illegal combination of color type and bit depth");
}

bool hasColors(PNGColorTypetag type)
{
    return type == PNGCOLORTYPE_TRUECOLOR || type == PNGCOLORTYPE_TRUECOLOR_ALPHA;
}

void checkState(bool allowed, char const* message)
{
    if (!allowed)
        throw IllegalStateException(message);
}

void checkArgument(bool allowed, char const* message)
{
    if (!allowed)
        throw IllegalArgumentException(message);
}

void writeText(BinaryOutputStream& out, char const* text)
{
    out.write(reinterpret_cast<unsigned char const*>(text), String::lengthOf(text));
}

void writeTerminated(BinaryOutputStream& out, char const* text)
{
    writeText(out, text);
    out.writeByte(0);
}

void writeColor(BinaryOutputStream& out, unsigned short red, unsigned short green, unsigned short blue)
{
    out.writeWord(red);
    out.writeWord(green);
    out.writeWord(blue);
}

}

/// In the order of CHUNK_NAMES.
enum class PNGWriter::Chunk : int { IHDR, PLTE, IDAT, IEND, cHRM, gAMA, iCCP, sBIT, sRGB, bKGD, hIST, tRNS, pHYs, tIME, tEXt, zTXt, iTXt };

PNGWriter::~PNGWriter() = default;

char const* PNGWriter::nameOf(Chunk chunk)
{
    return CHUNK_NAMES[static_cast<int>(chunk)];
}

// The order of chunks: PNG, second edition, 5.6.

bool PNGWriter::isBeforeImage() const
{
    // IDAT counts from the first IDAT() call, even while its bytes are still in the buffer;
    // m_isImageOut is set later, when a chunk of them goes out.
    return has(Chunk::IHDR) && !has(Chunk::IDAT);
}

void PNGWriter::checkNew(Chunk chunk) const
{
    if (has(chunk))
        throw IllegalStateException(String("Multiple ").append(nameOf(chunk)).append(" records are not allowed"));
}

void PNGWriter::checkBeforePalette(Chunk chunk) const
{
    if (!isBeforeImage() || has(Chunk::PLTE))
        throw IllegalStateException(String(nameOf(chunk)).append(" must appear after IHDR and before PLTE and IDAT"));
}

// Used by the text chunks, which may occur several times and also after the image, so they don't
// call checkNew().
void PNGWriter::checkBeforeEnd(Chunk chunk) const
{
    if (!has(Chunk::IHDR) || has(Chunk::IEND))
        throw IllegalStateException(String(nameOf(chunk)).append(" must appear after IHDR and before IEND"));
}

void PNGWriter::close()
{
    m_mayWrite = false;
    m_records.close();
}

template<typename Write>
void PNGWriter::writeToStream(Write write)
{
    checkState(m_mayWrite, "PNGWriter: closed, or incomplete since a write failed");
    // Stays false if write() throws, as the line that restores it is then skipped. It is false
    // during write() as well, so calls can't be nested: whatever needs a chunk of its own, such as
    // the sRGB defaults, must be written before.
    m_mayWrite = false;
    write();
    m_mayWrite = true;
}

template<typename WritePayload>
void PNGWriter::writeChunk(Chunk chunk, WritePayload writePayload)
{
    writeToStream([&] {
        BinaryOutputStream& out = openRecords();
        out.beginRecord(nameOf(chunk));
        writePayload(out);
        out.endRecord();
    });
    // Reached only after success, so a chunk that failed isn't taken as present.
    setWritten(chunk);
}

void PNGWriter::IHDR(unsigned int width, unsigned int height, unsigned char bitDepth, PNGColorTypetag colorType, bool)
{
    checkState(m_written == 0, "IHDR must be the first record");
    checkArgument(width > 0 && height > 0, "Width and height must be > 0");
    // Bits, rounded up to bytes: 10 pixels of 1 bit take (10 + 7) / 8 = 2 bytes, 5 true-colour
    // pixels of 8 bits (120 + 7) / 8 = 15. The 64-bit product can't overflow before the limit is
    // checked, and the limit lets scanline() pass the length as an int.
    unsigned long long const rowLength = (1ULL * width * bitDepth * samplesPerPixel(colorType, bitDepth) + 7) / 8;
    checkArgument(width <= INT_MAX && height <= INT_MAX && rowLength <= INT_MAX, "Width or height is too large");

    writeToStream([&] { m_records.write(SIGNATURE, sizeof SIGNATURE); });
    writeChunk(Chunk::IHDR, [&](BinaryOutputStream& out) {
        out.writeDword(width);
        out.writeDword(height);
        out.writeByte(bitDepth);
        out.writeByte(static_cast<unsigned char>(colorType));
        out.writeByte(DEFLATE);
        out.writeByte(ADAPTIVE_FILTERS);
        out.writeByte(NOT_INTERLACED);
    });
    m_bitDepth = bitDepth;
    m_colorType = colorType;
    m_rowLength = static_cast<unsigned int>(rowLength);
}

void PNGWriter::PLTE(unsigned int const* colors, int count)
{
    checkState(isBeforeImage(), "PLTE must fall between IHDR and IDAT");
    checkNew(Chunk::PLTE);
    checkState(m_colorType == PNGCOLORTYPE_INDEXED || hasColors(m_colorType), "PLTE shall not appear for this color type per the PNG spec");
    // Matters for true colour, where tRNS doesn't need a palette and could come first.
    checkState(!has(Chunk::tRNS), "PLTE must precede tRNS");

    // gAMA() and cHRM() refuse to run once PLTE is marked as written, so this is their last
    // chance.
    write_sRGB_defaults();
    writeChunk(Chunk::PLTE, [&](BinaryOutputStream& out) {
        for (int i = 0; i < count; ++i) {
            // Red is in the lowest byte: 0x00336699 is written as 0x99, 0x66, 0x33.
            for (int const shift : {0, 8, 16})
                out.writeByte(static_cast<unsigned char>(colors[i] >> shift));
        }
    });
}

void PNGWriter::IDAT(void const* data, int count)
{
    checkState(has(Chunk::IHDR), "IDAT must be preceeded by IHDR");
    checkState(m_colorType != PNGCOLORTYPE_INDEXED || has(Chunk::PLTE), "PLTE must preceed IDAT for color type 3");
    checkState(!has(Chunk::IEND), "IDAT must precede IEND");

    // Does its work before the first image bytes at the latest; on later calls both chunks are
    // there and nothing happens.
    write_sRGB_defaults();
    writeToStream([&] {
        m_imageDeflater.setInput(static_cast<unsigned char const*>(data), count);
        writeImageData(false);
    });
    setWritten(Chunk::IDAT);
}

void PNGWriter::scanline(void const* row)
{
    // Filter type 0, then the pixels: 301 bytes of image data for a row of 100 pixels with three
    // 8-bit samples.
    IDAT(&NO_FILTER, 1);
    IDAT(row, static_cast<int>(m_rowLength));
}

void PNGWriter::writeImageData(bool final)
{
    if (!m_imageBuffer)
        m_imageBuffer = std::make_unique<unsigned char[]>(BUFFER_SIZE);
    // deflate() gets only the room left in the buffer, and 0 means that it has nothing more to
    // give for now. With 16,000 bytes waiting it may add up to 384; at 16,384 the chunk goes out.
    // Without `final` a smaller rest waits for the next call.
    while (int const added = m_imageDeflater.deflate(m_imageBuffer.get() + m_imageBufferFill, BUFFER_SIZE - m_imageBufferFill)) {
        m_imageBufferFill += added;
        if (m_imageBufferFill == BUFFER_SIZE || final) {
            // Straight to m_records, as openRecords() leads to the late chunks once m_isImageOut
            // is set.
            m_records.beginRecord(nameOf(Chunk::IDAT));
            m_records.write(m_imageBuffer.get(), std::exchange(m_imageBufferFill, 0));
            m_records.endRecord();
            m_isImageOut = true;
        }
    }
}

void PNGWriter::IEND()
{
    checkState(has(Chunk::IDAT), "No IDAT records were produced");
    checkNew(Chunk::IEND);

    writeToStream([&] {
        // Lets the deflater deliver the end of its data, which also pushes out what still waits in
        // the buffer.
        m_imageDeflater.finish();
        writeImageData(true);
        // These were built as whole chunks while the image was going out, so their bytes are
        // copied as they are, after the last IDAT and before IEND.
        writeFully(m_records, m_lateChunks.dataBuffer(), m_lateChunks.dataBufferSize() - 1);
        // Not through writeChunk(), which would now add this to the late chunks, and those have
        // just been copied.
        m_records.beginRecord(nameOf(Chunk::IEND));
        m_records.endRecord();
    });
    setWritten(Chunk::IEND);
}

void PNGWriter::tRNS(unsigned short gray)
{
    checkState(m_colorType == PNGCOLORTYPE_GRAYSCALE, "This method is only allowed for color type 0");
    checkNew(Chunk::tRNS);
    // Needed here: before IHDR() m_colorType is already grey, so the first check alone would let
    // the call through.
    checkState(has(Chunk::IHDR), "tRNS must be preceeded by IHDR");
    // Bytes that IDAT() took but that are still in the buffer don't matter: this chunk goes to the
    // stream before them.
    checkState(!m_isImageOut, "tRNS must precede IDAT");
    writeChunk(Chunk::tRNS, [&](BinaryOutputStream& out) { out.writeWord(gray); });
}

void PNGWriter::tRNS(unsigned short red, unsigned short green, unsigned short blue)
{
    checkState(m_colorType == PNGCOLORTYPE_TRUECOLOR, "This method is only allowed for color type 2");
    checkNew(Chunk::tRNS);
    checkState(has(Chunk::IHDR), "tRNS must be preceeded by IHDR");
    checkState(!m_isImageOut, "tRNS must precede IDAT");
    writeChunk(Chunk::tRNS, [&](BinaryOutputStream& out) { writeColor(out, red, green, blue); });
}

void PNGWriter::tRNS(unsigned char const* alphas, int count)
{
    checkState(m_colorType == PNGCOLORTYPE_INDEXED, "This method is only allowed for color type 3");
    checkNew(Chunk::tRNS);
    checkState(has(Chunk::PLTE), "tRNS must be preceeded by PLTE for color type 3");
    checkState(!m_isImageOut, "tRNS must precede IDAT");
    writeChunk(Chunk::tRNS, [&](BinaryOutputStream& out) { out.write(alphas, count); });
}

void PNGWriter::cHRM(unsigned int whiteX, unsigned int whiteY, unsigned int redX, unsigned int redY, unsigned int greenX,
    unsigned int greenY, unsigned int blueX, unsigned int blueY)
{
    checkNew(Chunk::cHRM);
    checkBeforePalette(Chunk::cHRM);
    writeChunk(Chunk::cHRM, [&](BinaryOutputStream& out) {
        for (unsigned int const value : {whiteX, whiteY, redX, redY, greenX, greenY, blueX, blueY})
            out.writeDword(value);
    });
}

void PNGWriter::gAMA(unsigned int gamma)
{
    checkNew(Chunk::gAMA);
    checkBeforePalette(Chunk::gAMA);
    writeChunk(Chunk::gAMA, [&](BinaryOutputStream& out) { out.writeDword(gamma); });
}

void PNGWriter::sBIT(unsigned char gray, unsigned char alpha)
{
    checkNew(Chunk::sBIT);
    checkBeforePalette(Chunk::sBIT);
    bool const hasAlpha = m_colorType == PNGCOLORTYPE_GRAYSCALE_ALPHA;
    checkState(m_colorType == PNGCOLORTYPE_GRAYSCALE || hasAlpha, "This method only allowed for color types 0 and 4");
    // For plain grey `alpha` isn't written, so 0 is accepted for it.
    checkState(gray > 0 && (alpha > 0 || !hasAlpha), "sBIT values must be > 0");
    writeChunk(Chunk::sBIT, [&](BinaryOutputStream& out) {
        out.writeByte(gray);
        if (hasAlpha)
            out.writeByte(alpha);
    });
}

void PNGWriter::sBIT(unsigned char red, unsigned char green, unsigned char blue, unsigned char alpha)
{
    checkNew(Chunk::sBIT);
    checkBeforePalette(Chunk::sBIT);
    bool const hasAlpha = m_colorType == PNGCOLORTYPE_TRUECOLOR_ALPHA;
    // Palette pictures take three values too, although a pixel has one sample: they concern the
    // colours in the palette.
    checkState(m_colorType == PNGCOLORTYPE_INDEXED || hasColors(m_colorType), "This method only allowed for color types 2, 3, and 6");
    checkState(red > 0 && green > 0 && blue > 0 && (alpha > 0 || !hasAlpha), "sBIT values must be > 0");
    writeChunk(Chunk::sBIT, [&](BinaryOutputStream& out) {
        for (unsigned char const bits : {red, green, blue})
            out.writeByte(bits);
        if (hasAlpha)
            out.writeByte(alpha);
    });
}

void PNGWriter::sRGB(unsigned char renderingIntent)
{
    checkNew(Chunk::sRGB);
    checkBeforePalette(Chunk::sRGB);
    // iCCP() makes the same check the other way round, so whichever comes first shuts out the
    // other.
    checkState(!has(Chunk::iCCP), TWO_COLOR_SPACES);
    checkState(renderingIntent < 4, "Invalid rendering intent");
    writeChunk(Chunk::sRGB, [&](BinaryOutputStream& out) { out.writeByte(renderingIntent); });
}

/// PNG, second edition, 11.3.3.5.
void PNGWriter::write_sRGB_defaults()
{
    if (!has(Chunk::sRGB))
        return;
    // A gAMA or cHRM of the caller's stands, whether it came before sRGB() or after it; only what
    // is missing is added. The values are times 100,000, so 31270 means 0.3127.
    if (!has(Chunk::gAMA))
        gAMA(45455);
    if (!has(Chunk::cHRM))
        cHRM(31270, 32900, 64000, 33000, 30000, 60000, 15000, 6000);
}

void PNGWriter::bKGD(unsigned short value)
{
    checkNew(Chunk::bKGD);
    checkState(isBeforeImage(), "bKGD must fall between PLTE and IDAT");
    writeChunk(Chunk::bKGD, [&](BinaryOutputStream& out) {
        // The payload depends on the colour type: one byte with the low 8 bits for an index, three
        // equal words for colours, so that 0x80 becomes a grey, or a single word.
        if (m_colorType == PNGCOLORTYPE_INDEXED)
            out.writeByte(static_cast<unsigned char>(value));
        else if (hasColors(m_colorType))
            writeColor(out, value, value, value);
        else
            out.writeWord(value);
    });
}

void PNGWriter::bKGD(unsigned short red, unsigned short green, unsigned short blue)
{
    checkNew(Chunk::bKGD);
    checkState(isBeforeImage(), "bKGD must fall between PLTE and IDAT");
    checkState(hasColors(m_colorType), "This method is only allowed for color types 2 and 6");
    writeChunk(Chunk::bKGD, [&](BinaryOutputStream& out) { writeColor(out, red, green, blue); });
}

void PNGWriter::hIST(unsigned short const* frequencies, int count)
{
    checkNew(Chunk::hIST);
    checkState(has(Chunk::PLTE) && isBeforeImage(), "hIST must fall between PLTE and IDAT");
    writeChunk(Chunk::hIST, [&](BinaryOutputStream& out) {
        for (int i = 0; i < count; ++i)
            out.writeWord(frequencies[i]);
    });
}

void PNGWriter::pHYs(unsigned int x, unsigned int y, unsigned char unit)
{
    checkNew(Chunk::pHYs);
    checkState(isBeforeImage(), "pHYs must fall between IHDR and IDAT");
    writeChunk(Chunk::pHYs, [&](BinaryOutputStream& out) {
        out.writeDword(x);
        out.writeDword(y);
        out.writeByte(unit);
    });
}

void PNGWriter::tIME(
    unsigned short year, unsigned char month, unsigned char day, unsigned char hour, unsigned char minute, unsigned char second)
{
    checkNew(Chunk::tIME);
    // Allowed after the image as well; if image chunks are out already, this one waits in memory
    // until IEND().
    checkState(has(Chunk::IHDR) && !has(Chunk::IEND), "tIME must fall between IHDR and IEND");
    checkArgument(month >= 1 && month <= 12, "Invalid month value");
    checkArgument(day >= 1 && day <= 31, "Invalid day value");
    checkArgument(hour <= 23, "Invalid hour value");
    checkArgument(minute <= 59, "Invalid minute value");
    checkArgument(second <= 60, "Invalid second value"); // a leap second
    writeChunk(Chunk::tIME, [&](BinaryOutputStream& out) {
        out.writeWord(year);
        for (unsigned char const field : {month, day, hour, minute, second})
            out.writeByte(field);
    });
}

void PNGWriter::tEXt(char const* keyword, char const* text)
{
    checkBeforeEnd(Chunk::tEXt);
    writeChunk(Chunk::tEXt, [&](BinaryOutputStream& out) {
        writeTerminated(out, keyword);
        writeText(out, text);
    });
}

void PNGWriter::zTXt(char const* keyword, char const* text)
{
    checkBeforeEnd(Chunk::zTXt);
    writeChunk(Chunk::zTXt, [&](BinaryOutputStream& out) {
        writeTerminated(out, keyword);
        out.writeByte(DEFLATE);
        writeCompressedText(text);
    });
}

void PNGWriter::iTXt(char const* keyword, bool compressed, char const* language, char const* translatedKeyword, char const* text)
{
    checkBeforeEnd(Chunk::iTXt);
    writeChunk(Chunk::iTXt, [&](BinaryOutputStream& out) {
        writeTerminated(out, keyword);
        out.writeBoolean(compressed);
        // The format has this byte for uncompressed text too, and the two strings after it need
        // their zeros even when empty, or a reader could not find where the text begins.
        out.writeByte(DEFLATE);
        writeTerminated(out, language);
        writeTerminated(out, translatedKeyword);
        if (compressed)
            writeCompressedText(text);
        else
            writeText(out, text);
    });
}

void PNGWriter::iCCP(char const* name, void const* profile, int count)
{
    checkNew(Chunk::iCCP);
    checkBeforePalette(Chunk::iCCP);
    checkState(!has(Chunk::sRGB), TWO_COLOR_SPACES);
    writeChunk(Chunk::iCCP, [&](BinaryOutputStream& out) {
        writeTerminated(out, name);
        out.writeByte(DEFLATE);
        writeCompressed(profile, count);
    });
}

void PNGWriter::writeCompressedText(char const* text)
{
    writeCompressed(text, String::lengthOf(text));
}

void PNGWriter::writeCompressed(void const* data, int count)
{
    if (!m_textBuffer)
        m_textBuffer = std::make_unique<unsigned char[]>(BUFFER_SIZE);
    if (!m_textDeflater)
        m_textDeflater = std::make_unique<Deflater>(Deflater::DEFAULT_COMPRESSION, true);
    // The deflater is kept between calls; the finish() of the last one ended its data, so it must
    // be reset before new input.
    m_textDeflater->reset();
    m_textDeflater->setInput(static_cast<unsigned char const*>(data), count);
    m_textDeflater->finish();
    // A result of 40,000 bytes takes at least three rounds, as the buffer holds 16,384. The pieces
    // become parts of one chunk, so this may run only while writeChunk() has one open.
    while (int const produced = m_textDeflater->deflate(m_textBuffer.get(), BUFFER_SIZE))
        openRecords().write(m_textBuffer.get(), produced);
}

}
