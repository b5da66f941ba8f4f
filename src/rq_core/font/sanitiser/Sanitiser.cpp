#include "rq_core/font/sanitiser/Sanitiser.h"

#include "rq_core/font/sanitiser/findings.h"
#include "rq_core/font/tables/TTFTable.h"

namespace qel::sanitiser {

namespace {

constexpr unsigned int LARGEST_USUAL_FILE = 1u << 30;
constexpr unsigned int TRUETYPE = 0x00010000;
/// The result for OpenType fonts without TrueType outlines ("OTTO", "typ1") and for old Macintosh fonts ("true")
constexpr int OTHER_FLAVOUR = 14;

}

int Sanitiser::validate(TTFInputStream& input)
{
    m_font.releaseInput(); // the stream of an earlier font may be gone
    m_font.errorStream = errorStream;
    if (input.length() > LARGEST_USUAL_FILE)
        reportWarning(errorStream, 0, "File is larger that 1G. Browser will likely reject.");
    unsigned int version;
    if (!input.readDword(&version))
        return reportFailure(errorStream, ERR_READ_OR_WRITE, "Could not read file start tag.");
    switch (version) {
    case TRUETYPE:
        break;
    case tableTag("OTTO"):
    case tableTag("true"):
    case tableTag("typ1"):
        return reportFailure(errorStream, OTHER_FLAVOUR, "Only TTF is currently supported by the sanitiser.");
    default:
        return reportFailure(errorStream, ERR_READ_OR_WRITE, "Not a valid OpenType identifier.");
    }
    unsigned short tableCount;
    if (!input.readWord(&tableCount))
        return reportFailure(errorStream, ERR_READ_OR_WRITE, "Could not read number of tables.");
    int const result = m_font.readHeaders(input);
    return result ? result : m_font.readTables(input);
}

int Sanitiser::validate(HVMEM__* font, unsigned int size)
{
    return validateAndRelease(TTFInputStream::New(font, size), "Could not create input stream from memory font.");
}

int Sanitiser::validate(TTFFile* file)
{
    return validateAndRelease(TTFInputStream::New(file, 0), "Could not create input stream from TTFfile.");
}

/// Takes the stream, and opens its file while it is read.
int Sanitiser::validateAndRelease(TTFInputStream* stream, char const* failureMessage)
{
    std::unique_ptr<TTFInputStream> const input(stream);
    if (!input || input->open() != 0)
        return reportFailure(errorStream, ERR_READ_OR_WRITE, failureMessage);
    struct Release {
        ~Release()
        {
            font.releaseInput();
            input.close();
        }
        OpenTypeFile& font;
        TTFInputStream& input;
    } const release{m_font, *input};
    input->seekFromStart(0); // the position of a WOFF file may still be inside a compressed table
    return validate(*input);
}

int Sanitiser::write(BinaryOutputStream& output)
{
    int const result = m_font.writeHeaders(output);
    return result ? result : m_font.writeTables(output);
}

int Sanitiser::sanitise(TTFInputStream& input, BinaryOutputStream& output)
{
    int const result = validate(input);
    return result ? result : write(output);
}

int Sanitiser::sanitise(HVMEM__* font, unsigned int size, HVMEM__*&, unsigned int&)
{
    return validate(font, size);
}

}
