#include "Chart.h"

#include "Notes.h"

#include "io/PNGWriter.h"

#include <vector>

using namespace qel;

namespace {

// Places in the palette.
enum Colour : unsigned char { PAPER, LINE, RAIN, WETTEST };
constexpr unsigned int PALETTE[] = {0xFFFFFF, 0xDDDDDD, 0xB07030, 0x603010}; // blue, green, red

constexpr int BAR_WIDTH = 7;
constexpr int BAR_DISTANCE = 8;
constexpr int HEIGHT = 200;
constexpr int MILLIMETRES_BETWEEN_LINES = 5;

/// The picture row by row, a palette index a pixel.
class Canvas {
public:
    explicit Canvas(int width)
        : m_width(width)
        , m_pixels(static_cast<std::size_t>(width) * HEIGHT, PAPER)
    {
    }

    void fill(int left, int top, int width, int height, Colour colour)
    {
        for (int y = top; y < top + height; ++y)
            std::fill_n(row(y) + left, width, colour);
    }
    unsigned char* row(int y) { return m_pixels.data() + static_cast<std::size_t>(y) * static_cast<std::size_t>(m_width); }

private:
    int m_width;
    std::vector<unsigned char> m_pixels;
};

}

void writeChart(Notes const& notes, OutputStream& output)
{
    int const width = notes.readings.size() * BAR_DISTANCE;
    float const scale = (HEIGHT - 1) / std::max(notes.wettest().millimetres(), 1.0f);
    auto const heightOf = [=](float millimetres) { return static_cast<int>(millimetres * scale); };

    Canvas canvas(width);
    for (int mm = 0; heightOf(static_cast<float>(mm)) < HEIGHT; mm += MILLIMETRES_BETWEEN_LINES)
        canvas.fill(0, HEIGHT - 1 - heightOf(static_cast<float>(mm)), width, 1, LINE);
    int x = 0;
    for (Reading const& reading : notes.readings) {
        int const height = heightOf(reading.millimetres());
        canvas.fill(x, HEIGHT - height, BAR_WIDTH, height, &reading == &notes.wettest() ? WETTEST : RAIN);
        x += BAR_DISTANCE;
    }

    PNGWriter png(output);
    png.IHDR(static_cast<unsigned int>(width), HEIGHT, 8, PNGCOLORTYPE_INDEXED, false);
    png.PLTE(PALETTE, std::size(PALETTE));
    for (int y = 0; y < HEIGHT; ++y)
        png.scanline(canvas.row(y));
    png.IEND();
    png.close();
}
