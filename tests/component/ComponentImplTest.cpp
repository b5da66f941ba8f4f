/*
 * Checks what a component built on ComponentImpl does with interfaces, parameters and log messages
 * when no pipeline surrounds it. Alone joins one described component to a TestContext, and the
 * tests steer it through that context: others is what a query finds, values is what a parameter
 * look-up reads, and messages and queries record what the component reported and asked. The last
 * test pins positions in the virtual tables.
 */
#include "rq_core/component/ComponentImpl.h"

#include "component/TestContext.h"
#include "rq_core/util/Utf16Literal.h"
#include "standins/TestComponents.h"
#include "util/Slots.h"
#include "util/Texts.h"

#include <climits>
#include <gtest/gtest.h>

using namespace qel;

namespace {

using Texts = std::vector<std::string>;

/// One component outside of any pipeline.
struct Alone {
    explicit Alone(TestRow row)
        : info(components.add(std::move(row)))
        , component(static_cast<TestComponent&>(*info.createInstance(context)))
    {
    }
    // The body runs before the members are destroyed, so the info and the context are still there
    // when the component goes back to the info that made it.
    ~Alone() { info.deleteInstance(component); }

    // Members are initialised in the order of their declaration, not of the initialiser list: the
    // context and the components must exist before info is added and the component is made from
    // both.
    TestContext context;
    TestComponents components;
    TestComponentInfo& info;
    TestComponent& component;
};

// A value for a structure parameter. With two ints, one member alone has a different size from the
// whole.
struct Block {
    int a;
    int b;
};

}

TEST(ComponentImpl, PublishesWhatItsDescriptionOffers)
{
    Alone alone({.uid = "test", .offers = {iface(UQCOMPONENTPORT_SINK, FI_UQVECT)}, .publishIn = ""});
    auto const publish = [&](unsigned int formatId, void* interface) {
        return alone.component.publishInterface(UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, formatId, interface);
    };
    auto const query = [&](UQComponentPorttag port) {
        ArrayList<void*> found;
        bool const isAnswered = alone.component.queryInterfaces(port, UQPROTOCOL_IFACE, FI_UQVECT, found);
        // The flag and the list must agree: true just when at least one interface was found.
        EXPECT_EQ(isAnswered, found.size() > 0);
        return std::vector<void*>(found.begin(), found.end());
    };

    // Only the addresses are used, so the ints need no value.
    int first, second;
    // The null check comes before the look-up in the description: FI_UQTEXT is not offered either,
    // yet the code is 15 and not 466.
    EXPECT_EQ(publish(FI_UQTEXT, nullptr), 15u);
    EXPECT_EQ(publish(FI_UQTEXT, &first), 466u);
    EXPECT_EQ(
        alone.context.messages, (Texts{"test error: NULL interface in publishInterface", "test does not offer: sink - iface - FI_UQTEXT"}));
    // An offer in the description is not an interface yet; the query stays empty until an address
    // is published.
    EXPECT_EQ(query(UQCOMPONENTPORT_SINK), std::vector<void*>());
    EXPECT_EQ(publish(FI_UQVECT, &first), 0u);
    // A repeated publication returns 0 as well, so the caller gets no sign that its address was
    // passed over.
    EXPECT_EQ(publish(FI_UQVECT, &second), 0u);
    EXPECT_EQ(query(UQCOMPONENTPORT_SINK), std::vector<void*>{&first}); // never the second
    EXPECT_EQ(query(UQCOMPONENTPORT_SOURCE), std::vector<void*>());
}

TEST(ComponentImpl, BindsWhatItsDescriptionNeeds)
{
    Alone alone({.uid = "test", .needs = {iface(UQCOMPONENTPORT_SINK, FI_UQVECT, true), iface(UQCOMPONENTPORT_SINK, FI_UQTEXT)}});
    int first, second;
    // The code depends on the declaration: 466 for a format that is not declared, 464 for a
    // required one that nobody offers, and 0 with a null result for an optional one that nobody
    // offers.
    struct {
        unsigned int formatId;
        std::vector<void*> others;
        unsigned int code;
        void* found;
        Texts messages;
    } const cases[] = {
        {FI_UQSVG, {&first}, 466, nullptr, {"test does not need: sink - iface - FI_UQSVG"}},
        {FI_UQVECT, {}, 464, nullptr, {"test misses: sink - iface - FI_UQVECT"}},
        {FI_UQVECT, {&first}, 0, &first, {}},
        {FI_UQVECT, {&second, &first}, 0, &second, {}}, // asks anew each time
        {FI_UQTEXT, {}, 0, nullptr, {}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.formatId);
        // One context serves all cases, so the offers and messages of the case before must be
        // replaced.
        alone.context.others = c.others;
        alone.context.messages.clear();
        // Starts as some address other than null, so that a null afterwards proves that
        // bindInterface wrote it, on failure too.
        void* found = &alone;
        EXPECT_EQ(alone.component.bindInterface(&found, UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, c.formatId), c.code);
        EXPECT_EQ(found, c.found);
        EXPECT_EQ(alone.context.messages, c.messages);
    }
}

// When several documents are offered at one port, bindInterface gives out a single UQDocument that
// passes a call on to all of them, in the order in which the context lists them.
TEST(ComponentImpl, SeesSeveralDocumentsAsOne)
{
    Alone alone({.uid = "test", .needs = {iface(UQCOMPONENTPORT_SINK, FI_UQDOCUMENT), iface(UQCOMPONENTPORT_SOURCE, FI_UQDOCUMENT)}});
    std::vector<std::unique_ptr<TestComponent>> documents;
    for (char const* uid : {"a", "b", "c"}) {
        // The context gets bare pointers, so this vector has to keep the components alive until
        // the test ends.
        documents.push_back(std::make_unique<TestComponent>(alone.components.add({uid}), alone.context));
        alone.context.others.push_back(documents.back()->interfaceOf(FI_UQDOCUMENT));
    }

    UQDocument* joined = nullptr;
    EXPECT_EQ(alone.component.bindInterface(&joined, UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, FI_UQDOCUMENT), 0u);
    // Drops whatever was recorded up to here, so that the comparison sees the page start alone.
    alone.components.calls.clear();
    joined->start_page();
    EXPECT_EQ(alone.components.calls, (Texts{"a.start_page", "b.start_page", "c.start_page"}));

    // All further calls give this one, too.
    UQDocument* again = nullptr;
    EXPECT_EQ(alone.component.bindInterface(&again, UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, FI_UQDOCUMENT), 0u);
    EXPECT_EQ(again, joined);
    // Two calls but one query: the joined document is kept, unlike the FI_UQVECT in the test
    // before, which is looked up each time.
    EXPECT_EQ(alone.context.queries, 1);
    // What is kept belongs to one port, so the source does not get the document made for the sink.
    EXPECT_EQ(alone.component.bindInterface(&again, UQCOMPONENTPORT_SOURCE, UQPROTOCOL_IFACE, FI_UQDOCUMENT), 0u);
    EXPECT_NE(again, joined);
}

TEST(ComponentImpl, FindsDeclaredParameters)
{
    Alone alone({.uid = "test", .reads = {{1, UQOPTIONTYPE_INTEGER, false, "first"}, {1, UQOPTIONTYPE_STRING, false, "second"}}});
    Parameter const* declaration = nullptr;
    // The look-up goes by id and stops at the first match. Asked for a string under id 1, it meets
    // the integer called "first" and answers 1576 for the wrong type, although the second
    // declaration would fit. The declaration is handed out even so, and nothing is logged.
    EXPECT_EQ(alone.component.findDeclaredParameter(1, UQOPTIONTYPE_STRING, &declaration), 1576u);
    EXPECT_EQ(declaration, alone.info.parameters()->get(0));
    EXPECT_TRUE(alone.context.messages.empty());
    // An unknown id gives 467 and resets the target to null, so no declaration from an earlier
    // call is left in it.
    EXPECT_EQ(alone.component.findDeclaredParameter(2, UQOPTIONTYPE_STRING, &declaration), 467u);
    EXPECT_EQ(declaration, nullptr);
    EXPECT_EQ(alone.context.messages, Texts{"test does not read: 2"});
}

TEST(ComponentImpl, ReadsParametersOfEveryKind)
{
    Alone alone({.uid = "test",
        .reads = {
            {1, UQOPTIONTYPE_BOOLEAN, false, ""},
            {2, UQOPTIONTYPE_INTEGER, false, ""},
            {3, UQOPTIONTYPE_FLOATING_POINT, false, ""},
            {4, UQOPTIONTYPE_STRING, false, ""},
            {5, UQOPTIONTYPE_WIDE_STRING, false, ""},
            {6, UQOPTIONTYPE_POINTER, false, ""},
            {7, UQOPTIONTYPE_STRUCTURE, false, ""},
            {1004, UQOPTIONTYPE_STRING_LIST, false, ""},
            {1005, UQOPTIONTYPE_WIDE_STRING_LIST, false, ""},
        }});
    char const* texts[] = {"a", "b"};
    unsigned short const* wideTexts[] = {utf16<"c">, utf16<"d">, utf16<"e">};
    Block const block{1, 2};
    ParameterMap& values = alone.context.values;
    values.set(1, true);
    // Wider than 32 bits and with different bytes throughout, so that each narrower read below
    // shows which bits it kept.
    values.set(2, 0x123456789ABCDEF0);
    values.set(3, 0.1);
    values.set(4, "text");
    values.set(5, utf16<"wide">);
    values.set(6, static_cast<void*>(&alone));
    values.set(7, &block, sizeof block);
    values.set(1004, Array<char const*>(texts, 2));
    values.set(1005, Array<unsigned short const*>(wideTexts, 3));

    // The type of the first argument picks the overload of bindParameter; its value is just a
    // start that the read replaces. A plain target and a SettableValue must deliver the same
    // result.
    auto const read = [&](auto value, unsigned int id) {
        bool isFound = false;
        EXPECT_EQ(alone.component.bindParameter(&value, id, &isFound), 0u);
        EXPECT_TRUE(isFound);
        SettableValue<decltype(value)> settable;
        EXPECT_EQ(alone.component.bindParameter(settable, id), 0u);
        EXPECT_TRUE(settable.isSet());
        EXPECT_EQ(settable.value(), value);
        return value;
    };
    EXPECT_EQ(read(false, 1), true);
    // Narrow targets keep the low bits without an error: 0xDEF0 is -8464 as a short and 57072 as
    // an unsigned short.
    EXPECT_EQ(read(short(), 2), static_cast<short>(0xDEF0));
    EXPECT_EQ(read(static_cast<unsigned short>(0), 2), 0xDEF0);
    EXPECT_EQ(read(0, 2), static_cast<int>(0x9ABCDEF0));
    EXPECT_EQ(read(0u, 2), 0x9ABCDEF0);
    EXPECT_EQ(read(0LL, 2), 0x123456789ABCDEF0);
    EXPECT_EQ(read(0ULL, 2), 0x123456789ABCDEF0u);
    // An enumeration is read from an integer parameter and keeps the same low 32 bits as an int.
    EXPECT_EQ(read(UQOptionTypetag(), 2), static_cast<UQOptionTypetag>(0x9ABCDEF0));
    // The stored double is narrowed to a float. The float nearest to 0.1 is not equal to the
    // double 0.1, hence the float literal.
    EXPECT_EQ(read(0.f, 3), 0.1f);
    EXPECT_EQ(read(0., 3), 0.1);
    EXPECT_STREQ(read(static_cast<char const*>(nullptr), 4), "text");
    EXPECT_EQ(textOf(read(static_cast<unsigned short const*>(nullptr), 5)), u"wide");
    EXPECT_EQ(read(static_cast<void*>(nullptr), 6), &alone);
    EXPECT_EQ(read(static_cast<Alone*>(nullptr), 6), &alone);

    ArrayList<char const*> list;
    ArrayList<unsigned short const*> wideList;
    EXPECT_EQ(alone.component.bindParameter(list, 1004), 0u);
    EXPECT_EQ(alone.component.bindParameter(wideList, 1005), 0u);
    EXPECT_EQ(list.size(), 2);
    EXPECT_EQ(wideList.size(), 3);

    Block copy{};
    bool isFound = false;
    EXPECT_EQ(alone.component.bindParameter(&copy, sizeof copy, 7, &isFound), 0u);
    EXPECT_TRUE(isFound);
    EXPECT_EQ(copy.b, 2);
    // The target has the 4 bytes of one int and the stored block has 8. The value then counts as
    // absent and nothing is copied in part; the code is still 0 because the parameter is optional.
    EXPECT_EQ(alone.component.bindParameter(&copy, sizeof copy.a, 7, &isFound), 0u);
    EXPECT_FALSE(isFound); // of another size
}

TEST(ComponentImpl, LeavesTargetsAloneWithoutAValue)
{
    Alone alone({.uid = "test", .reads = {{1, UQOPTIONTYPE_INTEGER, true, ""}, {2, UQOPTIONTYPE_INTEGER, false, ""}}});
    // Id 2 is declared as an integer but holds a text. That is treated like no value at all, which
    // an optional parameter may have, so there is neither an error code nor a message.
    alone.context.values.set(2, "of another kind");
    struct {
        unsigned int id;
        unsigned int code;
        bool isFound; // true from before where nothing was looked up
        Texts messages;
    } const cases[] = {
        {1, 465, false, {"test misses: 1"}},
        {2, 0, false, {}},
        {3, 467, true, {"test does not read: 3"}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.id);
        alone.context.messages.clear();
        int value = 5;
        bool isFound = true;
        EXPECT_EQ(alone.component.bindParameter(&value, c.id, &isFound), c.code);
        EXPECT_EQ(isFound, c.isFound);
        EXPECT_EQ(value, 5);
        EXPECT_EQ(alone.context.messages, c.messages);

        // The 6 given at construction does not count as set; it stays readable as a default when
        // the look-up brings nothing.
        SettableValue<int> settable(6);
        EXPECT_EQ(alone.component.bindParameter(settable, c.id), c.code);
        EXPECT_FALSE(settable.isSet());
        EXPECT_EQ(settable.value(), 6);
    }
    // The type is compared before the value is looked for: id 1 is required and has no value,
    // which would give 465, but a float target for an integer gives 1576 first.
    float wrong = 5;
    EXPECT_EQ(alone.component.bindParameter(&wrong, 1), 1576u);
    EXPECT_EQ(wrong, 5);
}

TEST(ComponentImpl, LogsInItsOwnName)
{
    Alone alone({"test"});
    // The calls go through the Log base, which knows no uid; the component has to add its own
    // before the context records the message.
    Log& log = alone.component;
    log.logInfo("1");
    log.logInfo(utf16<"2">);
    log.logWarning("3");
    log.logWarning(utf16<"4">);
    log.logError("5");
    log.logError(utf16<"6">);
    log.logError(Exception(18, "7"));
    EXPECT_EQ(alone.context.messages,
        (Texts{"test info: 1", "test wide info: 2", "test warning: 3", "test wide warning: 4", "test error: 5", "test wide error: 6",
            "test exception: 7"}));
}

TEST(ComponentImpl, PrintsItsUidAndAddress)
{
    Alone alone({"test"});
    ComponentImpl const& component = alone.component;
    // Enough room: "test[" takes 5 characters, a 64-bit address at most 16, and the bracket and
    // the final null one each, 23 in all.
    char expected[40];
    // The address is that of the ComponentImpl part, which need not be where the whole object
    // begins.
    std::snprintf(expected, sizeof expected, "test[%llX]", reinterpret_cast<unsigned long long>(&component));
    EXPECT_EQ(textOf(component.toString()), expected);
    // Asking again must neither lengthen nor change the text.
    EXPECT_EQ(textOf(component.toString()), expected);
}

// Compiled callers reach a virtual function by its position in the table. Moving or inserting an
// operation would make a component library that was built earlier call the wrong one.
TEST(ComponentImpl, KeepsTheOrderOfItsOperations)
{
    using C = ComponentImpl;
    // Listed in the order of their slots. The overloaded log operations need a cast to choose one
    // of them.
    std::size_t const slots[] = {slotOf(&C::toString), slotOf(&C::componentInfo), slotOf(&C::context), slotOf(&C::create),
        slotOf(&C::attach), slotOf(&C::parameterChanged), slotOf(&C::beginExecute), slotOf(&C::endExecute), slotOf(&C::abort),
        slotOf(&C::detach), slotOf(&C::destroy), slotOf(&C::queryInterfaces), slotOf(static_cast<void (C::*)(char const*)>(&C::logInfo)),
        slotOf(static_cast<void (C::*)(unsigned short const*)>(&C::logInfo)), slotOf(static_cast<void (C::*)(char const*)>(&C::logWarning)),
        slotOf(static_cast<void (C::*)(unsigned short const*)>(&C::logWarning)),
        slotOf(static_cast<void (C::*)(char const*)>(&C::logError)), slotOf(static_cast<void (C::*)(unsigned short const*)>(&C::logError)),
        slotOf(static_cast<void (C::*)(Exception&)>(&C::logError))};
    // The first entry is in slot 4 and the second in slot 7, since 5 and 6 are not in this list;
    // from there the slots rise by one, up to 24 for the last of the 19 entries.
    std::size_t expected = 4;
    for (std::size_t const slot : slots) {
        EXPECT_EQ(slot, expected);
        expected = slot == 4 ? 7 : slot + 1;
    }

    // Positions depend on the class through which a call is made: componentInfo is 0 in Component
    // and 7 in ComponentImpl, and queryInterfaces is 10 and 17.
    EXPECT_EQ(slotOf(&Component::componentInfo), 0u);
    EXPECT_EQ(slotOf(&Component::queryInterfaces), 10u);
    EXPECT_EQ(slotOf(&ComponentContext::parameters), 2u);
    EXPECT_EQ(slotOf(static_cast<void (ComponentLog::*)(Component&, char const*)>(&ComponentLog::logInfo)), 7u);
    EXPECT_EQ(slotOf(&ComponentLog::logMissingInterface), 14u);
    EXPECT_EQ(slotOf(&ComponentLog::logInvalidParameter), 19u);
}
