/*
 * Supplies layout tests with glyphs of known size and two helpers that turn a composition's result
 * into something comparable. TestBox caps each size it is given at its preferred one before
 * passing it to SimpleGlyph, while TestSimpleBox adds no cap. A test puts boxes into a
 * composition, sizes that, and then reads layoutOf, placesOf, the recorded draws or the size
 * change counters.
 */
#pragma once

#include "rq_core/composition/CompoundGlyph.h"
#include "rq_core/composition/SimpleGlyph.h"

#include <string>
#include <vector>

/// A box that prefers one size, whatever it is given, and never gets larger. It keeps a list of where it was drawn.
class TestBox : public qel::SimpleGlyph {
public:
    TestBox(int width, int height, int xDir = 1, int yDir = 1)
        : SimpleGlyph(xDir, yDir)
        , m_preferred{width, height}
    {
        // Runs after m_preferred is initialised, which the cap in setSize reads; the size given
        // here passes it unchanged.
        setSize(width, height);
    }

    int preferredWidth(int) override { return m_preferred.width; }
    int preferredHeight(int) override { return m_preferred.height; }
    int minimumWidth() override { return minimum.width; }
    int minimumHeight() override { return minimum.height; }
    int maximumWidth() override { return maximum.width; }
    int maximumHeight() override { return maximum.height; }
    void setWidth(int width) override { SimpleGlyph::setWidth(std::min(width, m_preferred.width)); }
    void setHeight(int height) override { SimpleGlyph::setHeight(std::min(height, m_preferred.height)); }
    void setSize(int width, int height) override
    {
        // A box preferring 30x20 that is given 50x10 becomes 30x10, as each side is capped by
        // itself.
        SimpleGlyph::setSize(std::min(width, m_preferred.width), std::min(height, m_preferred.height));
    }
    void render(int x, int y, UQAlignPointtag anchor) override { drawn.push_back({x, y, anchor}); }

    struct Drawn {
        int x;
        int y;
        int anchor;

        bool operator==(Drawn const&) const = default;
    };
    std::vector<Drawn> drawn;
    // Public, so a test can change the limits after construction; the preferred size stays as
    // constructed.
    GDISIZEtag minimum{0, 0};
    GDISIZEtag maximum{-1, -1};
    int sizeChanges = 0;

protected:
    void sizeChanged() override { ++sizeChanges; }

private:
    GDISIZEtag m_preferred;
};

/// A box that prefers the size it has, and takes any.
class TestSimpleBox : public qel::SimpleGlyph {
public:
    TestSimpleBox()
        : SimpleGlyph(1, 1)
    {
    }
    TestSimpleBox(int width, int height)
        : SimpleGlyph(1, 1)
    {
        setSize(width, height);
    }

    void render(int, int, UQAlignPointtag) override { }

    int sizeChanges = 0;

protected:
    void sizeChanged() override { ++sizeChanges; }
};

/// Where the children lie and how large they are: "0,0 30x20; 30,0 60x30".
inline std::string layoutOf(qel::CompoundGlyph& glyph)
{
    std::string text;
    for (int i = 0; i < glyph.childCount(); ++i) {
        GDIPOINTtag const& point = glyph.childPosAt(i);
        qel::Glyph& child = *glyph.childAt(i);
        text += (text.empty() ? "" : "; ") + std::to_string(point.x) + "," + std::to_string(point.y) + " " + std::to_string(child.width())
            + "x" + std::to_string(child.height());
    }
    return text;
}

inline std::vector<GDIPOINTtag> placesOf(qel::CompoundGlyph& glyph)
{
    // Copies the points, so a list taken before a new layout can be compared with one taken after
    // it.
    std::vector<GDIPOINTtag> places;
    for (int i = 0; i < glyph.childCount(); ++i)
        places.push_back(glyph.childPosAt(i));
    return places;
}
