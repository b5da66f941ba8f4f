/*
 * Replaces a text engine by one whose measures can be worked out by hand. Creating a text breaks
 * it into lines, reports its extent and returns a handle; the later calls look that handle up, to
 * answer questions about lines, to draw or to destroy. Texts at a point and text frames share one
 * table and the same helpers, and a flag keeps them apart. The calls other than the questions are
 * recorded as strings for the test to compare, and displayed text can also be drawn as SVG.
 */
#pragma once

#include "rq_core/iface/UQText.h"
#include "rq_core/util/Truncate.h"
#include "rq_core/util/UTF8Coder.h"
#include "rq_core/vector/VRect.h"
#include "svg/SvgPage.h"

#include <gtest/gtest.h>

#include <map>
#include <memory>

/// Lays out text in which every character is 8 wide and 16 high. Wrapped lines end between words where they can; text frames whose options
/// don't ask for that end them anywhere. The test fails when a handle is used after its end or as one of the other kind, or is never
/// destroyed.
class TestText : public qel::UQText {
public:
    static constexpr int CHARACTER_WIDTH = 8;
    static constexpr int LINE_HEIGHT = 16;

    /// Displayed text appears on the page, if there is one.
    explicit TestText(SvgPage* page = nullptr)
        : m_page(page)
    {
    }
    ~TestText() { EXPECT_EQ(liveTexts(), 0) << "texts that nobody destroyed"; }

    /// What text frames show. Without an entry here none is made.
    std::map<unsigned int, std::u16string> changeItems;
    /// One entry a call, without questions: "createTextAtPoint 100 Hello", "createTextFrame 7 0x802 1 0.5", "displayTextFrame 10 20 40x16",
    /// with the turn of the box in degrees, clockwise, if it is turned.
    std::vector<std::string> calls;

    int liveTexts() const { return static_cast<int>(m_texts.size()); }
    /// How many texts were ever made.
    int layouts() const { return m_layouts; }

    void storeTextInfo(qel::TextObject*) override { log("storeTextInfo"); }

    void* createTextAtPoint(
        int width, unsigned short const* text, unsigned int length, qel::VRect& extent, qel::CharStyle const&, UQHorizAligntag) override
    {
        // The text comes with a length and is copied, so the caller's buffer may go after the
        // call.
        std::u16string const content(text, text + length);
        log("createTextAtPoint", width, utf8(content));
        // A width of 0 or less means a single line. Otherwise whole characters count: 20 / 8 gives
        // 2 a line.
        return add({false, 1, 1, broken(content, width / CHARACTER_WIDTH, width > 0, true)}, extent);
    }
    int textAtPointLineCount(void* text) override { return lineCount(text, false); }
    int textAtPointLineHeight(void* text, int line) override { return lineHeight(text, false, line); }
    void displayTextAtPoint(void* text, qel::VRect const& box, qel::CharStyle const&) override
    {
        display("displayTextAtPoint", text, false, box);
    }
    void destroyTextAtPoint(void* text) override { destroy("destroyTextAtPoint", text, false); }

    void* createTextFrame(unsigned int changeItemId, unsigned int options, float scaleX, float scaleY, int, int, float,
        qel::VRect const& frame, qel::VRect& extent, qel::CharStyle const&) override
    {
        // A stream of its own keeps the hexadecimal format away from the other numbers of the
        // call.
        std::ostringstream hex;
        hex << std::showbase << std::hex << options;
        log("createTextFrame", changeItemId, hex.str(), scaleX, scaleY);
        // The call is already recorded here, so a test also sees the attempts for which there is
        // no text. These leave the extent untouched.
        auto const item = changeItems.find(changeItemId);
        if (item == changeItems.end())
            return nullptr;
        // The frame's width isn't scaled but the characters are: at a scaleX of 0.5, a frame of
        // 100 has room for 100 / 4 = 25 of them.
        int const charactersPerLine = qel::truncateTo<int>(frame.width() / (CHARACTER_WIDTH * scaleX));
        bool const wraps = frame.width() > 0 && !(options & FRAME_NO_WRAP);
        return add({true, scaleX, scaleY, broken(item->second, charactersPerLine, wraps, options & FRAME_WRAP_ON_WORD)}, extent);
    }
    int textFrameLineCount(void* text) override { return lineCount(text, true); }
    int textFrameLineHeight(void* text, int line) override { return lineHeight(text, true, line); }
    void displayTextFrame(void* text, qel::VRect const& box, qel::CharStyle const&) override
    {
        display("displayTextFrame", text, true, box);
    }
    void destroyTextFrame(void* text) override { destroy("destroyTextFrame", text, true); }
    // Only checks the handle. The text lives on and still has to be destroyed.
    void cleanTextFrame(void* text) override
    {
        log("cleanTextFrame");
        find(text, true);
    }

private:
    struct Text {
        bool isFrame;
        float scaleX;
        float scaleY;
        std::vector<std::u16string> lines;

        // Cut to a whole number for each line, before the lines are added up. With a scaleY of 0.5
        // it is 8.
        int lineHeight() const { return qel::truncateTo<int>(LINE_HEIGHT * scaleY); }
    };

    // Joins the name and the parts with single blanks, each part as a stream prints it, so 1.0f
    // appears as "1".
    template<typename... Parts>
    void log(char const* name, Parts const&... parts)
    {
        std::ostringstream call;
        call << name;
        ((call << ' ' << parts), ...);
        calls.push_back(call.str());
    }

    static std::string utf8(std::u16string const& text)
    {
        // char16_t and unsigned short are different types even where they have the same size, so
        // the units are copied and not reinterpreted.
        std::vector<unsigned short> const units(text.begin(), text.end());
        // UTF-8 needs at most 3 bytes for a UTF-16 unit, so there is more than enough room. The
        // encoder's result then cuts the string to what was written.
        std::string bytes(units.size() * 6, '\0');
        bytes.resize(static_cast<std::size_t>(qel::UTF8Encoder().encode(
            reinterpret_cast<unsigned char*>(bytes.data()), static_cast<int>(bytes.size()), units.data(), static_cast<int>(units.size()))));
        return bytes;
    }

    // Takes lines from the front of the text until the rest fits. "Hello big world" with 9
    // characters a line becomes "Hello big" and "world"; with atWords false it becomes "Hello big"
    // and " world".
    static std::vector<std::u16string> broken(std::u16string rest, int charactersPerLine, bool wraps, bool atWords)
    {
        std::vector<std::u16string> lines;
        // At least one character a line, or the loop would remove nothing and never end in a frame
        // that is too narrow.
        std::size_t const most = std::max(1, charactersPerLine);
        while (wraps && rest.size() > most) {
            // The search begins at the place just after a full line, so a word that exactly fills
            // the line stays whole.
            std::size_t const blank = atWords ? rest.rfind(u' ', most) : std::u16string::npos;
            // A blank at the very front doesn't count, as it would give an empty line. The text is
            // then cut at the full length.
            bool const isBetweenWords = blank != std::u16string::npos && blank > 0;
            std::size_t const end = isBetweenWords ? blank : most;
            lines.push_back(rest.substr(0, end));
            // The blank at which a line ends belongs to neither line, so it goes too.
            rest.erase(0, end + isBetweenWords);
        }
        // Even an empty text has one line, and with it a height.
        lines.push_back(rest);
        return lines;
    }

    void* add(Text text, qel::VRect& extent)
    {
        // The longest line decides the width. "Hello big" above "world" is 9 * 8 = 72 wide and 2 *
        // 16 = 32 high at a scale of 1.
        std::size_t longest = 0;
        for (auto const& line : text.lines)
            longest = std::max(longest, line.size());
        extent.setWidth(qel::truncateTo<int>(static_cast<float>(longest * CHARACTER_WIDTH) * text.scaleX));
        extent.setHeight(static_cast<int>(text.lines.size()) * text.lineHeight());
        ++m_layouts;
        auto made = std::make_unique<Text>(std::move(text));
        // The address of the text serves as its handle. Moving the pointer into the table doesn't
        // move the text, so it stays valid until the text is destroyed.
        void* const handle = made.get();
        m_texts[handle] = std::move(made);
        return handle;
    }
    /// Null, and a failure of the test, unless it is a living text of this kind.
    Text const* find(void* handle, bool isFrame) const
    {
        // The handle is only compared with the keys and not followed, so one whose text is gone
        // can be checked too.
        auto const text = m_texts.find(handle);
        bool const isFound = text != m_texts.end() && text->second->isFrame == isFrame;
        // The test continues after this failure, which is why the callers have to deal with null.
        EXPECT_TRUE(isFound) << "no such " << (isFrame ? "text frame" : "text at a point");
        return isFound ? text->second.get() : nullptr;
    }
    int lineCount(void* handle, bool isFrame) const
    {
        Text const* const text = find(handle, isFrame);
        return text ? static_cast<int>(text->lines.size()) : 0;
    }
    int lineHeight(void* handle, bool isFrame, int line) const
    {
        // A wrong line number fails the test but still gets an answer, since all lines of a text
        // have the same height.
        EXPECT_TRUE(line >= 0 && line < lineCount(handle, isFrame)) << "no line " << line;
        Text const* const text = find(handle, isFrame);
        return text ? text->lineHeight() : 0;
    }
    void destroy(char const* name, void* handle, bool isFrame)
    {
        // Recorded before the check, so that a wrong call also appears in the list.
        log(name);
        if (find(handle, isFrame))
            m_texts.erase(handle);
    }

    void display(char const* name, void* handle, bool isFrame, qel::VRect const& box)
    {
        GDIPOINTtag const& corner = box.corners()[0];
        // From radians to degrees, with the sign that SVG uses for clockwise. The sign changes
        // once more if just one of the box's axes is reversed.
        float const turn = -box.rotationAngle() * static_cast<float>(box.xDir() * box.yDir()) * 180 / qel::Math::PI;
        std::string const size = std::to_string(box.width()) + 'x' + std::to_string(box.height());
        turn == 0 ? log(name, corner.x, corner.y, size) : log(name, corner.x, corner.y, size, turn);
        Text const* const text = find(handle, isFrame);
        if (!text || !m_page)
            return;
        std::ostringstream svg;
        // SVG applies these from right to left: the text is scaled, then turned around its corner,
        // then moved into place. The baselines below can therefore use unscaled units.
        svg << "<g transform='translate(" << corner.x << ' ' << corner.y << ") rotate(" << turn << ") scale(" << text->scaleX << ' '
            << text->scaleY << ")' font-family='DejaVu Sans Mono, monospace' font-size='13.3' fill='black' xml:space='preserve'>";
        int baseline = 12;
        for (auto const& line : text->lines) {
            svg << "\n<text y='" << baseline << "'>" << escaped(utf8(line)) << "</text>";
            baseline += LINE_HEIGHT;
        }
        svg << "</g>";
        m_page->draw(svg.str());
    }
    // Inside an element these two characters would begin markup or an entity.
    static std::string escaped(std::string const& text)
    {
        std::string out;
        for (char const c : text)
            out += c == '<' ? "&lt;" : c == '&' ? "&amp;" : std::string(1, c);
        return out;
    }

    // Not owned. The page has to exist for as long as texts are displayed.
    SvgPage* m_page;
    std::map<void*, std::unique_ptr<Text>> m_texts;
    // Never goes down, unlike liveTexts(), so a test can tell whether a text was laid out again.
    int m_layouts = 0;
};
