/*
 * Checks how broadcasters pass calls on to a list of listeners. Document writes each event with
 * its arguments into a string shared by all listeners, which shows order and content at once.
 * Section gives a fixed code and counts its calls, which shows where a chunker broadcast stops and
 * which answer it returns. The last test pins positions in the virtual tables.
 */
#include "rq_core/component/UQBroadcaster.h"

#include "util/Slots.h"

#include <functional>
#include <gtest/gtest.h>
#include <string>
#include <vector>

using namespace qel;

namespace {

/// Writes its name and what it hears, with the arguments.
class Document : public UQDocument {
public:
    // The string is held by reference and must outlive the document. Sharing one between documents
    // keeps their events in order of arrival.
    Document(char name, std::string& heard)
        : m_name(name)
        , m_heard(heard)
    {
    }

    void start_document() override { hear("start_document"); }
    void end_document() override { hear("end_document"); }
    void start_embedding(int a, int b, int c, int d, GDIRECTtag const* r, unsigned int e, unsigned int f, unsigned int g, bool h) override
    {
        // The rectangle is reported as 1 or 0 for present or null, and its content is never read.
        hear("start_embedding", a, b, c, d, r != nullptr, e, f, g, h);
    }
    void end_embedding() override { hear("end_embedding"); }
    void start_section(unsigned int a, unsigned int b, unsigned int c, unsigned short const* text) override
    {
        // Reports the first character as a number, so the text must not be null; 65 stands for an
        // "A".
        hear("start_section", a, b, c, *text);
    }
    void start_section_data(unsigned int a, unsigned int b, unsigned int c, unsigned short const* text) override
    {
        hear("start_section_data", a, b, c, *text);
    }
    void end_section() override { hear("end_section"); }
    void start_page() override { hear("start_page"); }
    void end_page() override { hear("end_page"); }
    void abort_document() override { hear("abort_document"); }

    // Runs after each event. It starts as an empty lambda because calling an empty std::function
    // would throw.
    std::function<void()> then = [] { };

private:
    // Writes one line such as "a start_section 1 2 3 65". The fold appends each argument after a
    // blank, and with no arguments adds nothing.
    void hear(char const* event, auto... arguments)
    {
        m_heard += m_name;
        m_heard.append(" ").append(event);
        (m_heard.append(" ").append(std::to_string(arguments)), ...);
        m_heard += '\n';
        // Comes last, so the event is on record even if this throws or changes the listeners.
        then();
    }

    char m_name;
    std::string& m_heard;
};

/// Answers every call with the same code.
class Section : public UQChunkerSection {
public:
    explicit Section(unsigned int code)
        : m_code(code)
    {
    }

    unsigned int startChunkerSection(unsigned long long, unsigned long long, void*, unsigned int, unsigned int, unsigned int,
        unsigned short const*, unsigned int, unsigned int) override
    {
        return answer();
    }
    unsigned int chunkerDataRun(void*, unsigned int, unsigned int) override { return answer(); }
    unsigned int endChunkerSection(void*) override { return answer(); }

    int calls = 0;

private:
    // Counting across all three methods lets one number show whether each of them got here.
    unsigned int answer()
    {
        ++calls;
        return m_code;
    }

    unsigned int m_code;
};

}

TEST(UQDocumentBroadcaster, TellsAllListenersEverything)
{
    std::string heard;
    Document a('a', heard), b('b', heard);
    UQDocumentBroadcaster broadcaster;
    UQDocument& document = broadcaster;
    // Must do nothing and not fail; heard is cleared before the first case.
    document.start_document(); // there are no listeners yet
    // "a" is listed twice and is told twice, so duplicates are kept.
    for (UQDocument* listener : std::initializer_list<UQDocument*>{&a, &b, &a})
        broadcaster.listeners.add(listener);

    unsigned short const text[] = {65, 0};
    // Any pointer that isn't null will do, as the listener merely compares it with null.
    GDIRECTtag const* const rectangle = reinterpret_cast<GDIRECTtag const*>(text);
    struct {
        std::function<void()> tell;
        std::string event;
    } const cases[] = {
        {[&] { document.start_document(); }, "start_document"},
        {[&] { document.start_embedding(1, 2, 3, 4, rectangle, 5, 6, 7, true); }, "start_embedding 1 2 3 4 1 5 6 7 1"},
        {[&] { document.end_embedding(); }, "end_embedding"},
        {[&] { document.start_section(1, 2, 3, text); }, "start_section 1 2 3 65"},
        {[&] { document.start_section_data(1, 2, 3, text); }, "start_section_data 1 2 3 65"},
        {[&] { document.end_section(); }, "end_section"},
        {[&] { document.start_page(); }, "start_page"},
        {[&] { document.end_page(); }, "end_page"},
        {[&] { document.end_document(); }, "end_document"},
        {[&] { document.abort_document(); }, "abort_document"},
    };
    // The calls go through the base class reference, and every event must arrive three times in
    // list order with its arguments unchanged.
    for (auto const& c : cases) {
        heard.clear();
        c.tell();
        EXPECT_EQ(heard, "a " + c.event + "\nb " + c.event + "\na " + c.event + "\n");
    }
}

TEST(UQDocumentBroadcaster, LetsListenersComeAndGoMeanwhile)
{
    std::string heard;
    Document a('a', heard), b('b', heard);
    UQDocumentBroadcaster broadcaster;
    broadcaster.listeners.add(&a);
    // "b" is added while "a" is being told, and still hears of the same event.
    a.then = [&] { broadcaster.listeners.add(&b); };
    broadcaster.start_page();
    EXPECT_EQ(heard, "a start_page\nb start_page\n");

    heard.clear();
    // "a" takes itself out while it is being told. "b" moves from index 1 to 0 and must not be
    // skipped.
    a.then = [&] { broadcaster.listeners.remove(0); };
    broadcaster.end_page();
    EXPECT_EQ(heard, "a end_page\nb end_page\n");

    // The list is now "b" alone, and "a" is added behind it. The exception reaches the caller and
    // "a" isn't told.
    b.then = [] { throw 1; };
    a.then = [] { };
    broadcaster.listeners.add(&a);
    heard.clear();
    EXPECT_THROW(broadcaster.end_page(), int);
    EXPECT_EQ(heard, "b end_page\n");
}

TEST(UQChunkerSectionBroadcaster, GivesTheFirstFailureElseTheLastAnswer)
{
    // Of these, 7 ends the broadcast at once. The other codes that aren't 0 let it go on, and the
    // last of them is the answer.
    constexpr unsigned int CODES[] = {0, 7, 451, 452, 460};
    // All lists of up to four listeners: each number is one, in the base of the codes.
    for (int length = 0, lists = 1; length <= 4; ++length, lists *= 5) {
        // Each digit in base 5 picks a code, lowest first. For length 3, list 38 has the digits 3,
        // 2, 1, so the codes are 452, 451, 7 and the answer is 7 after three calls.
        for (int list = 0; list < lists; ++list) {
            // Filled completely before addresses are taken below, since growing the vector would
            // move its elements.
            std::vector<Section> sections;
            for (int i = 0, rest = list; i < length; ++i, rest /= 5)
                sections.emplace_back(CODES[rest % 5]);
            UQChunkerSectionBroadcaster broadcaster;
            unsigned int expected = 0;
            int called = 0;
            for (int i = 0, rest = list; i < length; ++i, rest /= 5) {
                // Listeners behind a 7 are added as well, so the test can show that they aren't
                // called.
                broadcaster.listeners.add(&sections[static_cast<std::size_t>(i)]);
                if (expected == 7)
                    continue;
                ++called;
                // A 0 leaves the earlier code standing: 452 followed by 0 gives 452.
                if (unsigned int const code = CODES[rest % 5])
                    expected = code;
            }
            EXPECT_EQ(broadcaster.startChunkerSection(1, 2, nullptr, 3, 4, 5, nullptr, 6, 7), expected) << length << ' ' << list;
            EXPECT_EQ(broadcaster.chunkerDataRun(nullptr, 1, 2), expected);
            EXPECT_EQ(broadcaster.endChunkerSection(nullptr), expected);
            // The three calls above each reach a listener once or, behind a 7, not at all.
            for (int i = 0; i < length; ++i)
                EXPECT_EQ(sections[static_cast<std::size_t>(i)].calls, i < called ? 3 : 0);
        }
    }
}

TEST(UQBroadcaster, KeepsTheOrderOfItsOperations)
{
    using D = UQDocumentBroadcaster;
    // Listed in the order of the table, starting at slot 2. The broadcaster has abort_document
    // before end_document, while in UQDocument they stand at 9 and 1, so the two orders must not
    // be mixed up.
    std::size_t const slots[] = {slotOf(&D::start_document), slotOf(&D::abort_document), slotOf(&D::end_document),
        slotOf(&D::start_embedding), slotOf(&D::end_embedding), slotOf(&D::start_section), slotOf(&D::start_section_data),
        slotOf(&D::end_section), slotOf(&D::start_page), slotOf(&D::end_page)};
    for (std::size_t i = 0; i < std::size(slots); ++i)
        EXPECT_EQ(slots[i], i + 2);
    EXPECT_EQ(slotOf(&UQDocument::end_document), 1u);
    EXPECT_EQ(slotOf(&UQDocument::start_page), 7u);
    EXPECT_EQ(slotOf(&UQDocument::abort_document), 9u);
    EXPECT_EQ(slotOf(&UQChunkerSectionBroadcaster::startChunkerSection), 2u);
    EXPECT_EQ(slotOf(&UQChunkerSectionBroadcaster::endChunkerSection), 4u);
    EXPECT_EQ(slotOf(&UQChunkerSection::endChunkerSection), 2u);
}
