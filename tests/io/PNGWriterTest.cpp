/*
 * Checks a PNGWriter by taking its output apart again: chunksOf() splits the picture into types
 * and payloads, and inflated() unpacks compressed data, so expectations are plain bytes. What to
 * call is often kept in tables as functions without captures, next to the chunks or the exception
 * they should lead to. The writer has to be called in the order of a PNG picture, with IHDR first,
 * a palette before the image and IEND last. The first tests keep to that order, the later ones
 * break one rule at a time or take the output away.
 */
#include "rq_core/io/PNGWriter.h"

#include "io/RecordedOutput.h"
#include "rq_core/io/BinaryInputStream.h"
#include "rq_core/util/Inflater.h"
#include "util/Throws.h"

using namespace qel;
using namespace std::string_literals;

namespace {

using Calls = void (*)(PNGWriter&);

struct Chunk {
    // Lets whole lists of chunks be compared at once.
    bool operator==(Chunk const&) const = default;

    std::string type;
    std::string payload;
};

// GoogleTest finds this by its name and argument, and a failure then shows type and escaped
// payload instead of the raw bytes of the object.
void PrintTo(Chunk const& chunk, std::ostream* out)
{
    *out << chunk.type << ' ' << testing::PrintToString(chunk.payload);
}

/// Reads a picture up to its end, or as far as it goes. Wrong checksums throw.
std::vector<Chunk> chunksOf(std::string const& picture)
{
    EXPECT_EQ(picture.substr(0, 8), "\x89PNG\r\n\x1A\n");
    DataBufferInputStream bytes(reinterpret_cast<unsigned char const*>(picture.data()), static_cast<unsigned int>(picture.size()));
    BinaryInputStream records(bytes);
    // Passes over the signature of eight bytes, which belongs to no chunk.
    records.skip(8);
    std::vector<Chunk> chunks;
    // Asks the stream underneath, which is right only as long as `records` doesn't read ahead of
    // the chunk it is in.
    while (bytes.available() > 0) {
        records.beginRecord();
        std::string payload(static_cast<std::size_t>(records.recordLength()), ' ');
        records.read(reinterpret_cast<unsigned char*>(payload.data()), records.recordLength());
        chunks.push_back({records.recordType(), payload});
        records.endRecord();
    }
    return chunks;
}

// Takes a copy because setInput() wants bytes it may change.
std::string inflated(std::string data)
{
    Inflater inflater;
    inflater.setInput(reinterpret_cast<unsigned char*>(data.data()), static_cast<int>(data.size()));
    // Enough for the longest data unpacked here, an image of 90,300 bytes.
    std::string text(100'000, ' ');
    text.resize(static_cast<std::size_t>(inflater.inflate(reinterpret_cast<unsigned char*>(text.data()), static_cast<int>(text.size()))));
    // Both together say that `data` was exactly one compressed stream: complete, and with nothing
    // behind it.
    EXPECT_TRUE(inflater.finished() && inflater.needsInput());
    return text;
}

}

TEST(PNGWriter, WritesRowsOfEveryKind)
{
    struct {
        PNGColorTypetag type;
        unsigned char depth;
        // Bytes for 3 pixels, rounded up: at 4 bits of gray 12 bits take 2 bytes, and at 16 bits
        // of truecolor 3 * 3 * 2 make 18.
        std::size_t rowLength;
    } const cases[] = {
        {PNGCOLORTYPE_GRAYSCALE, 1, 1},
        {PNGCOLORTYPE_GRAYSCALE, 2, 1},
        {PNGCOLORTYPE_GRAYSCALE, 4, 2},
        {PNGCOLORTYPE_GRAYSCALE, 8, 3},
        {PNGCOLORTYPE_GRAYSCALE, 16, 6},
        {PNGCOLORTYPE_TRUECOLOR, 8, 9},
        {PNGCOLORTYPE_TRUECOLOR, 16, 18},
        {PNGCOLORTYPE_INDEXED, 1, 1},
        {PNGCOLORTYPE_INDEXED, 2, 1},
        {PNGCOLORTYPE_INDEXED, 4, 2},
        {PNGCOLORTYPE_INDEXED, 8, 3},
        {PNGCOLORTYPE_GRAYSCALE_ALPHA, 8, 6},
        {PNGCOLORTYPE_GRAYSCALE_ALPHA, 16, 12},
        {PNGCOLORTYPE_TRUECOLOR_ALPHA, 8, 12},
        {PNGCOLORTYPE_TRUECOLOR_ALPHA, 16, 24},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(std::to_string(c.depth) + " bits of type " + std::to_string(c.type));
        RecordedOutput output;
        PNGWriter png(output);
        png.IHDR(3, 2, c.depth, c.type);
        unsigned int const black = 0;
        // Without a palette, the first scanline() of an indexed picture would be refused.
        if (c.type == PNGCOLORTYPE_INDEXED)
            png.PLTE(&black, 1);
        // 24 characters, just what the longest row in the table takes. Shorter rows use only the
        // beginning.
        std::string row = "row by row, as they are.";
        png.scanline(row.data());
        png.scanline(row.data());
        png.IEND();
        png.close();

        std::vector<Chunk> const chunks = chunksOf(output.text);
        // Width and height with the high byte first, depth and color type, then zeros for
        // compression, filter and interlacing.
        char const header[] = {0, 0, 0, 3, 0, 0, 0, 2, static_cast<char>(c.depth), static_cast<char>(c.type), 0, 0, 0};
        EXPECT_EQ(chunks.front(), (Chunk{"IHDR", std::string(header, sizeof header)}));
        EXPECT_EQ(chunks.back(), (Chunk{"IEND", ""}));
        // scanline() gets the bare pixels; the writer puts the filter byte 0, for "not filtered",
        // before each row.
        row = '\0' + row.substr(0, c.rowLength);
        // Counted from the end, where the image stands right before IEND.
        EXPECT_EQ(inflated(chunks[chunks.size() - 2].payload), row + row);
    }
}

TEST(PNGWriter, KeepsTheImageTogether)
{
    RecordedOutput output;
    PNGWriter png(output);
    png.IHDR(300, 300, 8, PNGCOLORTYPE_GRAYSCALE, false);
    std::string image;
    // IDAT(), unlike scanline(), takes rows with their filter bytes: 300 rows of 301 bytes, each
    // beginning with 0.
    for (int i = 0; i < 300 * 301; ++i)
        image += static_cast<char>(i % 301 == 0 ? 0 : i);
    std::string rest = image;
    auto const writeImage = [&](std::size_t count) {
        // The block is gone after the call, so the writer must not need it any longer.
        png.IDAT(rest.substr(0, count).data(), static_cast<int>(count));
        rest.erase(0, count);
    };
    // Not a multiple of 301, so this piece ends within a row. The pieces may be cut anywhere.
    writeImage(10'000);
    png.tEXt("Title", "early");
    writeImage(60'000);
    png.tEXt("Title", "late");
    png.tIME(2024, 2, 29, 12, 30, 45);
    writeImage(rest.size());
    png.zTXt("Title", "last");
    png.IEND();

    std::string types;
    std::string data;
    for (Chunk const& chunk : chunksOf(output.text)) {
        types += chunk.type + ' ';
        if (chunk.type == "IDAT") {
            data += chunk.payload;
            EXPECT_LE(chunk.payload.size(), 16384u);
        }
    }
    // PNG wants its IDAT chunks without others in between. "early" could still go first, as no
    // image data had been written yet; what was asked for in the midst of the image comes after
    // its last IDAT, in the order of the calls.
    EXPECT_EQ(types, "IHDR tEXt IDAT IDAT IDAT IDAT IDAT IDAT tEXt tIME zTXt IEND ");
    EXPECT_EQ(inflated(data), image);
}

TEST(PNGWriter, WritesWhatDescribesAPicture)
{
    // 0xB18F is 45455, the gamma of 1 / 2.2 times 100,000.
    Chunk const gamma{"gAMA", "\0\0\xB1\x8F"s};
    // x and y of white, red, green and blue, each times 100,000 in four bytes: 0x7A26 is 31270,
    // for 0.3127.
    Chunk const chromaticities{"cHRM",
        "\0\0\x7A\x26\0\0\x80\x84\0\0\xFA\0\0\0\x80\xE8"
        "\0\0\x75\x30\0\0\xEA\x60\0\0\x3A\x98\0\0\x17\x70"s};
    struct {
        PNGColorTypetag type;
        Calls calls;
        std::vector<Chunk> chunks;
    } const cases[] = {
        {PNGCOLORTYPE_INDEXED,
            [](auto& png) {
                // Red is in the lowest byte and the highest isn't used: 0x00332211 is written as
                // 11 22 33.
                unsigned int const colors[] = {0x00332211, 0xFF0000FF};
                unsigned short const frequencies[] = {1, 0x0203};
                unsigned char alphas[] = {0, 9};
                // The last value is for alpha and is left out here, since this color type has no
                // alpha samples.
                png.sBIT(5, 6, 5, 0);
                png.PLTE(colors, 2);
                png.hIST(frequencies, 2);
                png.tRNS(alphas, 2);
                // A palette index has one byte, so only the low one of 0x0101 is written. For
                // gray, as below, both bytes count.
                png.bKGD(0x0101);
            },
            {{"sBIT", "\5\6\5"}, {"PLTE", "\x11\x22\x33\xFF\0\0"s}, {"hIST", "\0\1\2\3"s}, {"tRNS", "\0\x9"s}, {"bKGD", "\1"}}},
        {PNGCOLORTYPE_GRAYSCALE,
            [](auto& png) {
                png.sBIT(5, 0);
                png.tRNS(0x0102);
                png.bKGD(0x0304);
                png.pHYs(1, 2, 1);
                // The year takes two bytes, the rest one each. Second 60 is allowed for leap
                // seconds; 61 is refused further below.
                png.tIME(0x07E8, 12, 31, 23, 59, 60);
            },
            {{"sBIT", "\5"}, {"tRNS", "\1\2"}, {"bKGD", "\3\4"}, {"pHYs", "\0\0\0\1\0\0\0\2\1"s}, {"tIME", "\x7\xE8\xC\x1F\x17\x3B\x3C"}}},
        {PNGCOLORTYPE_TRUECOLOR,
            [](auto& png) {
                png.tRNS(1, 2, 3);
                png.bKGD(1, 2, 3);
            },
            {{"tRNS", "\0\1\0\2\0\3"s}, {"bKGD", "\0\1\0\2\0\3"s}}},
        {PNGCOLORTYPE_GRAYSCALE_ALPHA, [](auto& png) { png.sBIT(5, 6); }, {{"sBIT", "\5\6"}}},
        {PNGCOLORTYPE_TRUECOLOR_ALPHA,
            [](auto& png) {
                png.sBIT(1, 2, 3, 4);
                // One value for a picture in color is used for red, green and blue alike.
                png.bKGD(7);
            },
            {{"sBIT", "\1\2\3\4"}, {"bKGD", "\0\7\0\7\0\7"s}}},
        // After sRGB, gAMA and cHRM follow by themselves, before the palette or the image, unless the caller writes them.
        {PNGCOLORTYPE_TRUECOLOR,
            [](auto& png) {
                png.sRGB(3);
                unsigned int const white = 0xFFFFFF;
                png.PLTE(&white, 1);
                // Without bytes no IDAT chunk appears. By now gAMA and cHRM have already gone out
                // before the palette, and they must not come twice.
                png.IDAT(nullptr, 0);
            },
            {{"sRGB", "\3"}, gamma, chromaticities, {"PLTE", "\xFF\xFF\xFF"}}},
        {PNGCOLORTYPE_GRAYSCALE,
            [](auto& png) {
                png.gAMA(1);
                png.sRGB(0);
                // Even without bytes this begins the image and so brings out cHRM, which was still
                // due. The caller's own gAMA stays the only one.
                png.IDAT(nullptr, 0);
            },
            {{"gAMA", "\0\0\0\1"s}, {"sRGB", "\0"s}, chromaticities}},
        {PNGCOLORTYPE_GRAYSCALE,
            [](auto& png) {
                png.tEXt("Title", "A\xE9");
                // Null counts as empty text, which leaves just the zero between keyword and text.
                png.tEXt(nullptr, nullptr);
                // The zeros behind the first "Title" are its end, the flag for "not compressed"
                // and the method. Language and translated keyword end with a zero each; the text
                // itself has none.
                png.iTXt("Title", false, "de", "Titel", "\xC3\x84");
            },
            {{"tEXt", "Title\0A\xE9"s}, {"tEXt", "\0"s}, {"iTXt", "Title\0\0\0de\0Titel\0\xC3\x84"s}}},
    };
    for (auto const& c : cases) {
        RecordedOutput output;
        PNGWriter png(output);
        png.IHDR(1, 1, 8, c.type, false);
        c.calls(png);
        std::vector<Chunk> chunks = chunksOf(output.text);
        // Drops IHDR, which the cases leave unmentioned.
        chunks.erase(chunks.begin());
        EXPECT_EQ(chunks, c.chunks);
    }
}

TEST(PNGWriter, CompressesTextsAndProfiles)
{
    // More than one buffer of compressed data.
    std::string text;
    // The high byte of this wrapping sequence is hard to compress. `| 1` keeps it from being zero,
    // which would end the text early where it is passed as c_str().
    for (unsigned int i = 1; text.size() < 60'000; i = i * 1664525 + 1013904223)
        text += static_cast<char>(i >> 24 | 1);

    RecordedOutput output;
    PNGWriter png(output);
    png.IHDR(1, 1, 8, PNGCOLORTYPE_GRAYSCALE, false);
    png.iCCP("ICC", text.data(), static_cast<int>(text.size()));
    png.zTXt("Text", text.c_str());
    png.zTXt("", nullptr);
    png.iTXt("Text", true, nullptr, nullptr, text.c_str());
    std::vector<Chunk> const chunks = chunksOf(output.text);
    // `head` is what stands uncompressed before the data: the name with its zero and the method 0.
    // For iTXt it is the name, flag 1, method 0 and two empty texts.
    struct {
        Chunk head;
        std::string text;
    } const expected[]
        = {{{"iCCP", "ICC\0\0"s}, text}, {{"zTXt", "Text\0\0"s}, text}, {{"zTXt", "\0\0"s}, ""}, {{"iTXt", "Text\0\1\0\0\0"s}, text}};
    for (std::size_t i = 0; i < std::size(expected); ++i) {
        // Chunk 0 is IHDR. at() throws if a chunk is absent, where [] would read past the end.
        auto const& [type, payload] = chunks.at(i + 1);
        std::size_t const headLength = expected[i].head.payload.size();
        EXPECT_EQ((Chunk{type, payload.substr(0, headLength)}), expected[i].head);
        // Even the null text has a compressed stream behind its head, one that unpacks to nothing.
        EXPECT_EQ(inflated(payload.substr(headLength)), expected[i].text);
    }
}

TEST(PNGWriter, RefusesWhatReadersWould)
{
    // Static, because only lambdas without captures convert to Calls, and those can reach static
    // variables. The constexpr functions below can be used in each other for a similar reason:
    // their values are constants.
    static std::string buffer(100'000, '\0');
    constexpr Calls NOTHING = [](PNGWriter&) { };
    constexpr Calls GRAYSCALE = [](PNGWriter& png) { png.IHDR(1, 1, 8, PNGCOLORTYPE_GRAYSCALE, false); };
    constexpr Calls TRUECOLOR = [](PNGWriter& png) { png.IHDR(1, 1, 8, PNGCOLORTYPE_TRUECOLOR, false); };
    constexpr Calls INDEXED = [](PNGWriter& png) { png.IHDR(1, 1, 8, PNGCOLORTYPE_INDEXED, false); };
    // An empty palette is enough to count as one.
    constexpr Calls WITH_PALETTE = [](PNGWriter& png) {
        INDEXED(png);
        png.PLTE(nullptr, 0);
    };
    constexpr Calls WITH_IMAGE = [](PNGWriter& png) {
        GRAYSCALE(png);
        png.IDAT(buffer.data(), 100'000);
    };
    constexpr Calls COMPLETE = [](PNGWriter& png) {
        WITH_IMAGE(png);
        png.IEND();
    };
    // `before` leads to the state in question and must succeed; `refused` is the one call that
    // must throw. Code 15 goes with bad values for IHDR and tIME, 147 with the rest, such as calls
    // out of order. As for the sizes refused, 2^28 pixels of four samples with 16 bits would make
    // rows of 2^31 bytes, more than an int can count.
    struct {
        Calls before;
        Calls refused;
        unsigned int code;
        char const* message;
    } const cases[] = {
        {GRAYSCALE, GRAYSCALE, 147, "IHDR must be the first record"},
        {NOTHING, [](auto& png) { png.IHDR(1, 0, 8, PNGCOLORTYPE_GRAYSCALE, false); }, 15, "Width and height must be > 0"},
        {NOTHING, [](auto& png) { png.IHDR(1, 1, 4, PNGCOLORTYPE_TRUECOLOR, false); }, 15,
            "Illegal combination of color type and bit depth"},
        {NOTHING, [](auto& png) { png.IHDR(1, 1, 16, PNGCOLORTYPE_INDEXED, false); }, 15,
            "Illegal combination of color type and bit depth"},
        {NOTHING, [](auto& png) { png.IHDR(1, 1, 3, PNGCOLORTYPE_GRAYSCALE, false); }, 15,
            "Illegal combination of color type and bit depth"},
        {NOTHING, [](auto& png) { png.IHDR(1, 1, 8, PNGColorTypetag{1}, false); }, 15, "Illegal combination of color type and bit depth"},
        {NOTHING, [](auto& png) { png.IHDR(1 << 28, 1, 16, PNGCOLORTYPE_TRUECOLOR_ALPHA, false); }, 15, "Width or height is too large"},
        {NOTHING, [](auto& png) { png.IHDR(1, 1u << 31, 1, PNGCOLORTYPE_GRAYSCALE, false); }, 15, "Width or height is too large"},

        {NOTHING, [](auto& png) { png.PLTE(nullptr, 0); }, 147, "PLTE must fall between IHDR and IDAT"},
        {WITH_PALETTE, [](auto& png) { png.PLTE(nullptr, 0); }, 147, "Multiple PLTE records are not allowed"},
        {GRAYSCALE, [](auto& png) { png.PLTE(nullptr, 0); }, 147, "PLTE shall not appear for this color type per the PNG spec"},
        {[](auto& png) {
             TRUECOLOR(png);
             // Allowed without a palette for this color type, but from then on a palette would
             // come too late.
             png.tRNS(1, 2, 3);
         },
            [](auto& png) { png.PLTE(nullptr, 0); }, 147, "PLTE must precede tRNS"},

        {NOTHING, [](auto& png) { png.IDAT(nullptr, 0); }, 147, "IDAT must be preceeded by IHDR"},
        {INDEXED, [](auto& png) { png.scanline(nullptr); }, 147, "PLTE must preceed IDAT for color type 3"},
        {COMPLETE, [](auto& png) { png.scanline(nullptr); }, 147, "IDAT must precede IEND"},
        {GRAYSCALE, [](auto& png) { png.IEND(); }, 147, "No IDAT records were produced"},
        {COMPLETE, [](auto& png) { png.IEND(); }, 147, "Multiple IEND records are not allowed"},

        {NOTHING, [](auto& png) { png.tRNS(1); }, 147, "tRNS must be preceeded by IHDR"},
        {NOTHING, [](auto& png) { png.tRNS(1, 2, 3); }, 147, "This method is only allowed for color type 2"},
        {TRUECOLOR, [](auto& png) { png.tRNS(1); }, 147, "This method is only allowed for color type 0"},
        {TRUECOLOR, [](auto& png) { png.tRNS(nullptr, 0); }, 147, "This method is only allowed for color type 3"},
        {INDEXED, [](auto& png) { png.tRNS(nullptr, 0); }, 147, "tRNS must be preceeded by PLTE for color type 3"},
        {WITH_IMAGE, [](auto& png) { png.tRNS(1); }, 147, "tRNS must precede IDAT"},

        {NOTHING, [](auto& png) { png.gAMA(1); }, 147, "gAMA must appear after IHDR and before PLTE and IDAT"},
        {WITH_PALETTE, [](auto& png) { png.sBIT(1, 1); }, 147, "sBIT must appear after IHDR and before PLTE and IDAT"},
        {WITH_IMAGE, [](auto& png) { png.cHRM(1, 2, 3, 4, 5, 6, 7, 8); }, 147, "cHRM must appear after IHDR and before PLTE and IDAT"},
        {TRUECOLOR, [](auto& png) { png.sBIT(1, 1); }, 147, "This method only allowed for color types 0 and 4"},
        {GRAYSCALE, [](auto& png) { png.sBIT(0, 1); }, 147, "sBIT values must be > 0"},
        {GRAYSCALE, [](auto& png) { png.sBIT(1, 1, 1, 1); }, 147, "This method only allowed for color types 2, 3, and 6"},
        {TRUECOLOR, [](auto& png) { png.sBIT(1, 0, 1, 1); }, 147, "sBIT values must be > 0"},
        {GRAYSCALE, [](auto& png) { png.sRGB(4); }, 147, "Invalid rendering intent"},
        {[](auto& png) {
             GRAYSCALE(png);
             // sRGB and iCCP exclude each other whichever comes first, so both orders are tried.
             png.sRGB(0);
         },
            [](auto& png) { png.iCCP("", nullptr, 0); }, 147, "If the iCCP chunk is present, the sRGB chunk should not be present."},
        {[](auto& png) {
             GRAYSCALE(png);
             png.iCCP("", nullptr, 0);
         },
            [](auto& png) { png.sRGB(0); }, 147, "If the iCCP chunk is present, the sRGB chunk should not be present."},

        {WITH_IMAGE, [](auto& png) { png.bKGD(1); }, 147, "bKGD must fall between PLTE and IDAT"},
        {GRAYSCALE, [](auto& png) { png.bKGD(1, 2, 3); }, 147, "This method is only allowed for color types 2 and 6"},
        {TRUECOLOR, [](auto& png) { png.hIST(nullptr, 0); }, 147, "hIST must fall between PLTE and IDAT"},
        {WITH_IMAGE, [](auto& png) { png.pHYs(1, 1, 1); }, 147, "pHYs must fall between IHDR and IDAT"},
        {COMPLETE, [](auto& png) { png.tIME(2024, 1, 1, 0, 0, 0); }, 147, "tIME must fall between IHDR and IEND"},
        {GRAYSCALE, [](auto& png) { png.tIME(2024, 13, 1, 0, 0, 0); }, 15, "Invalid month value"},
        {GRAYSCALE, [](auto& png) { png.tIME(2024, 1, 0, 0, 0, 0); }, 15, "Invalid day value"},
        {GRAYSCALE, [](auto& png) { png.tIME(2024, 1, 1, 24, 0, 0); }, 15, "Invalid hour value"},
        {GRAYSCALE, [](auto& png) { png.tIME(2024, 1, 1, 0, 60, 0); }, 15, "Invalid minute value"},
        {GRAYSCALE, [](auto& png) { png.tIME(2024, 1, 1, 0, 0, 61); }, 15, "Invalid second value"},
        {NOTHING, [](auto& png) { png.tEXt("", ""); }, 147, "tEXt must appear after IHDR and before IEND"},
        {COMPLETE, [](auto& png) { png.zTXt("", ""); }, 147, "zTXt must appear after IHDR and before IEND"},
    };
    for (auto const& c : cases) {
        RecordedOutput output;
        PNGWriter png(output);
        c.before(png);
        // Taken after the permitted calls, to show that a refused one adds no bytes, not even the
        // beginning of a chunk.
        std::string const written = output.text;
        expectException(c.code, c.message, [&] { c.refused(png); });
        EXPECT_EQ(output.text, written) << c.message;
    }
}

TEST(PNGWriter, TakesNothingAfterItsStreamIsGone)
{
    struct {
        char const* reason;
        // Gets the output, too, because the second case has to make it full and then give it room
        // again.
        void (*lose)(PNGWriter&, RecordedOutput&);
    } const cases[] = {
        {"closed", [](PNGWriter& png, RecordedOutput&) { png.close(); }},
        {"a full disk: the picture has a gap, even if there is room again",
            [](PNGWriter& png, RecordedOutput& output) {
                output.isFull = true;
                std::string const rows(100'000, 'x');
                expectException(28, "No space left on device", [&] { png.IDAT(rows.data(), static_cast<int>(rows.size())); });
                // With room again, the refusals that follow can only come from what the writer
                // remembers, not from the output.
                output.isFull = false;
            }},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.reason);
        RecordedOutput output;
        PNGWriter png(output);
        png.IHDR(1, 1, 8, PNGCOLORTYPE_GRAYSCALE, false);
        // One byte is the whole image: 1 by 1 pixel with 8 bits of gray.
        png.scanline("x");
        c.lose(png, output);
        std::string const written = output.text;
        // Each lambda has a type of its own; turning them into Calls gives the list a single
        // element type.
        for (Calls const call : {Calls([](PNGWriter& p) { p.scanline("x"); }), Calls([](PNGWriter& p) { p.tEXt("a", "b"); }),
                 Calls([](PNGWriter& p) { p.IEND(); })})
            expectException(147, "PNGWriter: closed, or incomplete since a write failed", [&] { call(png); });
        // Closing is still allowed, even a second time, but it must not try to complete the
        // picture.
        png.close();
        EXPECT_EQ(output.text, written);
    }
}
