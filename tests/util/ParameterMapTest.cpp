/*
 * Checks the map that keeps values of several kinds under numeric ids and tells listeners of
 * changes. A call to set() compares the new value with the old one, asks the listeners if they
 * differ and returns an answer other than 0, or 0. A call to get() succeeds when the kind matches
 * and leaves its target alone otherwise. The tests also let listeners change the map while it is
 * telling them, and hand the map pointers that it gave out itself.
 */
#include "rq_core/util/ParameterMap.h"

#include "util/Texts.h"
#include "util/Throws.h"

#include <cmath>
#include <functional>
#include <vector>

using qel::Array;
using qel::ArrayList;
using qel::ParameterMap;
using qel::UQParameters;
using qel::WString;

namespace {

/// Writes down what it hears, and may do something then.
struct Listener : qel::ParametersListener {
    // The default answer of 1 makes set() return 1 for a change and 0 for none.
    explicit Listener(unsigned int answerToGive = 1)
        : answer(answerToGive)
    {
    }
    unsigned int parameterChanged(unsigned int id, UQParameters& parameters) override
    {
        // Noted before the action runs, so that an action can see from the count whether it is
        // being called again from within itself.
        heard.push_back(id);
        if (action)
            action(parameters);
        return answer;
    }

    unsigned int answer;
    std::vector<unsigned int> heard;
    // Empty unless a test sets it.
    std::function<void(UQParameters&)> action;
};

// Copies the pointers, not the texts, which have to outlive the set() call that gets the array.
template<typename T>
Array<T> arrayOf(std::vector<T> elements)
{
    Array<T> array(static_cast<int>(elements.size()));
    std::copy(elements.begin(), elements.end(), array.begin());
    return array;
}

std::vector<unsigned int> idsOf(ParameterMap const& map)
{
    ArrayList<unsigned int> ids;
    int const count = map.enumerateParameters(ids);
    EXPECT_EQ(ids.size(), count);
    return {ids.begin(), ids.end()};
}

/// The texts under an id; "-" alone when there is no list.
std::vector<std::string> textsOf(ParameterMap const& map, unsigned int id)
{
    // Building the strings relies on the list holding no null pointers; the map gives empty texts
    // for null elements.
    ArrayList<char const*> texts;
    if (!map.get(id, texts))
        return {"-"};
    return {texts.begin(), texts.end()};
}

constexpr unsigned int ID = 7;

}

// The steps build on one another in a single map, so their order matters: a step is a change or
// not depending on what the one before it left. Kind and value both count, so false and the
// integer 0 differ.
TEST(ParameterMap, TellsOnlyRealChanges)
{
    int number = 0;
    struct {
        char const* what;
        std::function<unsigned int(ParameterMap&)> set;
        // Also the number of times the listener is heard, since its answer is 1.
        unsigned int result;
    } const steps[] = {
        {"a new parameter is a null pointer already", [](auto& map) { return map.set(ID, static_cast<void*>(nullptr)); }, 0},
        {"pointer", [&](auto& map) { return map.set(ID, static_cast<void*>(&number)); }, 1},
        {"same pointer", [&](auto& map) { return map.set(ID, static_cast<void*>(&number)); }, 0},
        {"truth value", [](auto& map) { return map.set(ID, false); }, 1},
        {"same truth value", [](auto& map) { return map.set(ID, false); }, 0},
        {"integer, though the bits are the same", [](auto& map) { return map.set(ID, 0LL); }, 1},
        {"same integer", [](auto& map) { return map.set(ID, 0LL); }, 0},
        {"double", [](auto& map) { return map.set(ID, 0.0); }, 1},
        {"negative zero", [](auto& map) { return map.set(ID, -0.0); }, 0},
        {"not a number", [](auto& map) { return map.set(ID, std::nan("")); }, 1},
        {"never equals itself", [](auto& map) { return map.set(ID, std::nan("")); }, 1},
        {"text", [](auto& map) { return map.set(ID, "one"); }, 1},
        {"same text elsewhere", [](auto& map) { return map.set(ID, std::string("one").c_str()); }, 0},
        {"longer text", [](auto& map) { return map.set(ID, "one more"); }, 1},
        {"empty text", [](auto& map) { return map.set(ID, ""); }, 1},
        {"same empty text", [](auto& map) { return map.set(ID, ""); }, 0},
        {"null text", [](auto& map) { return map.set(ID, static_cast<char const*>(nullptr)); }, 1},
        {"same null text", [](auto& map) { return map.set(ID, static_cast<char const*>(nullptr)); }, 0},
        {"null text of another kind", [](auto& map) { return map.set(ID, static_cast<unsigned short const*>(nullptr)); }, 1},
        {"wide text", [](auto& map) { return map.set(ID, units(u"\u20AC")); }, 1},
        {"same wide text", [](auto& map) { return map.set(ID, WString(units(u"\u20AC")).value()); }, 0},
        {"empty list", [](auto& map) { return map.set(ID, Array<char const*>(0)); }, 1},
        {"same empty list", [](auto& map) { return map.set(ID, Array<char const*>(0)); }, 0},
        {"list", [](auto& map) { return map.set(ID, arrayOf<char const*>({"a", nullptr})); }, 1},
        {"null stands for the element that is there", [](auto& map) { return map.set(ID, arrayOf<char const*>({nullptr, ""})); }, 0},
        {"other list", [](auto& map) { return map.set(ID, arrayOf<char const*>({"a", "b"})); }, 1},
        {"block", [&](auto& map) { return map.set(ID, &number, sizeof(number)); }, 1},
        {"same block", [&](auto& map) { return map.set(ID, &number, sizeof(number)); }, 1},
        {"constant block", [](auto& map) { return map.set(ID, &ID, sizeof(ID)); }, 1},
    };
    ParameterMap map;
    Listener listener;
    // With false the listener is not told of parameters that exist already.
    map.addListener(listener, false);
    for (auto const& step : steps) {
        SCOPED_TRACE(step.what);
        listener.heard.clear();
        EXPECT_EQ(step.set(map), step.result);
        EXPECT_EQ(listener.heard.size(), step.result);
    }
    // Changing the kind again and again must not leave more than one parameter.
    EXPECT_EQ(idsOf(map), std::vector<unsigned int>{ID});
}

TEST(ParameterMap, GivesAValueOnlyAsWhatItIs)
{
    // The getters in the order of their kinds, asked for what was set; the 8-bit ones read wide texts too.
    int block = 5;
    // The getters are tried in the order b, i, d, s, w, S, W, p, r; a dot marks one that refused.
    // A wide text answers to both "s" and "w", an 8-bit text to "s" alone.
    struct {
        std::function<void(ParameterMap&)> set;
        char const* getters;
    } const cases[] = {
        {[](auto&) {}, "........."},
        {[](auto& map) { map.set(ID, true); }, "b........"},
        {[](auto& map) { map.set(ID, -5LL); }, ".i......."},
        {[](auto& map) { map.set(ID, 0.5); }, "..d......"},
        {[](auto& map) { map.set(ID, "text"); }, "...s....."},
        {[](auto& map) { map.set(ID, units(u"text")); }, "...sw...."},
        {[](auto& map) { map.set(ID, arrayOf<char const*>({"text"})); }, ".....S..."},
        {[](auto& map) { map.set(ID, arrayOf<unsigned short const*>({units(u"text")})); }, ".....SW.."},
        {[&](auto& map) { map.set(ID, static_cast<void*>(&block)); }, ".......p."},
        {[&](auto& map) { map.set(ID, &block, sizeof(block)); }, "........r"},
    };
    // A new map and newly set targets per row, so a value that shows up can't come from the row
    // before.
    for (auto const& c : cases) {
        SCOPED_TRACE(c.getters);
        ParameterMap map;
        c.set(map);

        bool truth = false;
        long long integer = 0;
        double number = 0;
        char const* text = "";
        unsigned short const* wideText = units(u"");
        ArrayList<char const*> texts;
        ArrayList<unsigned short const*> wideTexts;
        void* pointer = nullptr;
        int record = 0;
        std::string getters;
        getters += map.get(ID, &truth) ? 'b' : '.';
        getters += map.get(ID, &integer) ? 'i' : '.';
        getters += map.get(ID, &number) ? 'd' : '.';
        getters += map.get(ID, &text) ? 's' : '.';
        getters += map.get(ID, &wideText) ? 'w' : '.';
        getters += map.get(ID, texts) ? 'S' : '.';
        getters += map.get(ID, wideTexts) ? 'W' : '.';
        getters += map.get(ID, &pointer) ? 'p' : '.';
        // A block is given only for its exact size. This runs before the matching call, while the
        // record is still 0.
        EXPECT_FALSE(map.get(ID, &record, sizeof(record) - 1));
        getters += map.get(ID, &record, sizeof(record)) ? 'r' : '.';
        EXPECT_EQ(getters, c.getters);

        // Each target has its value, or what it held before.
        EXPECT_EQ(truth, getters[0] != '.');
        EXPECT_EQ(integer, getters[1] != '.' ? -5 : 0);
        EXPECT_EQ(number, getters[2] != '.' ? 0.5 : 0);
        EXPECT_STREQ(text, getters[3] != '.' ? "text" : "");
        EXPECT_STREQ(WString(wideText).toString().value(), getters[4] != '.' ? "text" : "");
        // The comparison gives 1 or 0, which is also the number of elements expected.
        ASSERT_EQ(texts.size(), getters[5] != '.');
        EXPECT_STREQ(texts.size() ? texts.get(0) : "text", "text");
        ASSERT_EQ(wideTexts.size(), getters[6] != '.');
        EXPECT_STREQ(WString(wideTexts.size() ? wideTexts.get(0) : units(u"text")).toString().value(), "text");
        EXPECT_EQ(pointer, getters[7] != '.' ? &block : nullptr);
        EXPECT_EQ(record, getters[8] != '.' ? 5 : 0);
        EXPECT_EQ(map.get(ID, &record, sizeof(record)), getters[8] != '.'); // a second time too
    }
}

// The calls go through the base class, where an int has to reach the integer kind without being
// taken for a pointer or a truth value. 0xFFFFFFFF is unsigned and must stay 4294967295 rather
// than become -1.
TEST(ParameterMap, TakesIntegersOfEveryType)
{
    struct {
        std::function<void(UQParameters&)> set;
        long long value;
    } const cases[] = {
        {[](auto& map) { map.set(ID, 5); }, 5},
        {[](auto& map) { map.set(ID, 0); }, 0}, // no null pointer
        {[](auto& map) { map.set(ID, 0xFFFFFFFF); }, 0xFFFFFFFF},
        {[](auto& map) { map.set(ID, sizeof(int)); }, 4},
        {[](auto& map) { map.set(ID, UQOPTIONTYPE_STRING_LIST); }, 1004},
    };
    for (auto const& c : cases) {
        ParameterMap map;
        c.set(map);
        // Differs from the values in the table, so a getter that wrote nothing would be noticed.
        long long value = -1;
        EXPECT_TRUE(map.get(ID, &value));
        EXPECT_EQ(value, c.value);
        EXPECT_TRUE(map.findParameter(ID)->set(6));
    }
}

TEST(ParameterMap, KeepsNullTextsApartFromEmptyOnes)
{
    ParameterMap map;
    char const* text = "as it was";
    map.set(ID, "");
    EXPECT_TRUE(map.get(ID, &text));
    EXPECT_STREQ(text, "");
    // A null wide text is read with the 8-bit getter, so null has to survive the change of width
    // as well.
    map.set(ID, static_cast<unsigned short const*>(nullptr));
    EXPECT_TRUE(map.get(ID, &text));
    EXPECT_EQ(text, nullptr);
    map.set(ID, arrayOf<char const*>({nullptr}));
    EXPECT_EQ(textsOf(map, ID), std::vector<std::string>{""}); // but not in lists
}

// A pointer from get() may lie in the storage that the next set() replaces. The map has to copy
// the new text before it lets go of the old one, and a caller has to ask again after a change.
TEST(ParameterMap, TakesItsOwnTextsBack)
{
    ParameterMap map;
    char const* text = nullptr;
    map.set(ID, units(u"C:\\some directory\\file.txt"));
    ASSERT_TRUE(map.get(ID, &text));
    map.set(ID, text); // from the wide text that it replaces
    ASSERT_TRUE(map.get(ID, &text));
    // The same text is no change, so the pointer is still good for the next line.
    EXPECT_EQ(map.set(ID, text), 0u);
    // Skips the 18 characters up to and including the last backslash, so the new text is the tail
    // of the old one.
    map.set(ID, text + 18);
    ASSERT_TRUE(map.get(ID, &text));
    EXPECT_STREQ(text, "file.txt");
    // Both elements come from the single text that the list replaces: "txt" starts at index 5 of
    // "file.txt".
    map.set(ID, arrayOf<char const*>({text, text + 5}));
    EXPECT_EQ(textsOf(map, ID), (std::vector<std::string>{"file.txt", "txt"}));

    ArrayList<char const*> texts;
    ASSERT_TRUE(map.get(ID, texts));
    // The second text moves to index 0, so the map has to fill its first element from what it held
    // as the second.
    texts.remove(0);
    map.set(ID, Array<char const*>(texts.begin(), texts.size()));
    EXPECT_EQ(textsOf(map, ID), std::vector<std::string>{"txt"});
    ASSERT_TRUE(map.get(ID, texts));
    // Now the other way round: a single text replaces the list it is taken from.
    map.set(ID, texts.get(0));
    ASSERT_TRUE(map.get(ID, &text));
    EXPECT_STREQ(text, "txt");
}

// Lengths above INT_MAX are refused. There is one byte behind the pointer, so this must happen
// before the block is read, and before the map is changed: no parameter appears, and an existing
// text stays.
TEST(ParameterMap, RefusesABlockThatIsTooLong)
{
    ParameterMap map;
    char byte = 0;
    expectException(15, "ParameterMap.set(): block is too long", [&] { map.set(ID, &byte, 0x80000000); });
    EXPECT_EQ(idsOf(map).size(), 0u);
    map.set(ID, "text");
    expectException(15, "ParameterMap.set(): block is too long", [&] { map.set(ID, &byte, 0xFFFFFFFF); });
    char const* text = nullptr;
    EXPECT_TRUE(map.get(ID, &text));
}

// An answer of 0 is no objection. The 5 of the first objector is returned, but the listener behind
// it is still told.
TEST(ParameterMap, AsksAllListenersAndReturnsTheFirstObjection)
{
    ParameterMap map;
    Listener content(0), first(5), second(7);
    for (Listener* listener : {&content, &first, &second})
        map.addListener(*listener, false);
    EXPECT_EQ(map.set(ID, true), 5u);
    EXPECT_EQ(second.heard.size(), 1u);

    map.removeListener(first);
    // Removing a listener that is gone already does nothing.
    map.removeListener(first);
    EXPECT_EQ(map.set(ID, false), 7u);
    Listener successor(9);
    // It takes the place ahead of the second listener, which is why its 9 is returned and not the
    // 7.
    map.addListener(successor, false); // in the place that is free
    EXPECT_EQ(map.set(ID, true), 9u);
    EXPECT_EQ(first.heard.size(), 1u);
}

// One listener leaves during its call, the next adds a hundred parameters and ten listener
// entries. The map must not hold on to places in its tables across a call, as both may move.
TEST(ParameterMap, LetsListenersChangeIt)
{
    ParameterMap map;
    Listener leaving, setting, late;
    leaving.action = [&](UQParameters&) { map.removeListener(leaving); };
    setting.action = [&](UQParameters& parameters) {
        // The sets below call this action again. Without the return, each of them would start the
        // loop anew.
        if (setting.heard.size() > 1)
            return;
        for (unsigned int id = 100; id < 200; ++id) // many enough to make the table grow
            parameters.set(id, true);
        for (int i = 0; i < 10; ++i)
            map.addListener(late, false);
    };
    map.addListener(leaving, false);
    map.addListener(setting, false);
    map.set(ID, true);
    // Gone before the hundred nested changes, so it hears just the first.
    EXPECT_EQ(leaving.heard.size(), 1u);
    // Once for the outer change and once for each of the hundred new ids.
    EXPECT_EQ(setting.heard.size(), 101u);
    // The same listener can be entered several times and is called for each entry. Of ten entries,
    // nine lie behind the current turn and still hear of ID, but not of the ids set before they
    // came.
    EXPECT_EQ(late.heard, std::vector<unsigned int>(9, ID)); // the first took a free place whose turn was over
}

TEST(ParameterMap, TellsNothingToAListenerThatLeft)
{
    ParameterMap map;
    map.set(1, true);
    map.set(2, true);
    Listener leaving;
    leaving.action = [&](UQParameters&) { map.removeListener(leaving); };
    // With true the listener is told of the two existing parameters at once. It leaves at the
    // first, so the second must not reach it.
    map.addListener(leaving, true);
    EXPECT_EQ(leaving.heard.size(), 1u);
}

TEST(ParameterMap, ListsParametersInTheOrderOfItsTable)
{
    ParameterMap map;
    for (unsigned int id = 1; id <= 12; ++id)
        map.set(id, static_cast<long long>(id));
    // The order follows from how ids are spread over the table, not from when they were set. A
    // change to the hashing or growth of the table changes this list.
    std::vector<unsigned int> const order{8, 7, 11, 12, 6, 9, 4, 3, 2, 10, 5, 1};
    EXPECT_EQ(idsOf(map), order);
    Listener listener;
    // Runs at each call, but 13 is a change the first time alone, so the nested call ends there.
    listener.action = [](UQParameters& parameters) { parameters.set(13, true); };
    map.addListener(listener, true);
    // The parameter that came on the way is heard of when it is set, not again in its turn.
    std::vector<unsigned int> heard = order;
    // The listener is registered before it is told of the old parameters, so it hears of 13 right
    // behind 8, while still in its first call.
    heard.insert(heard.begin() + 1, 13);
    EXPECT_EQ(listener.heard, heard);
}
