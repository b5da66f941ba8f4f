#include "rq_core/component/CompoundComponent.h"

#include "component/TestContext.h"
#include "standins/TestComponents.h"
#include "util/Slots.h"

#include <gtest/gtest.h>

#include <stdexcept>

using namespace qel;

namespace {

using Texts = std::vector<std::string>;

class CompoundComponentTest : public testing::Test {
protected:
    /// The calls since the last time.
    Texts calls() { return std::exchange(components.calls, {}); }
    Texts messages() { return std::exchange(context.messages, {}); }
    /// What the compound has for this question, by the component's uid, and its answer.
    std::string answerTo(UQComponentPorttag port, unsigned int formatId)
    {
        ArrayList<void*> found;
        std::string text = compound.queryInterfaces(port, UQPROTOCOL_IFACE, formatId, found) ? "true" : "false";
        for (void* component : found)
            text += std::string(" ") + static_cast<TestComponent*>(component)->componentInfo().identifier().uid();
        return text;
    }
    /// Adds a component for each row and takes it through create(), attach() and beginExecute().
    void begin(std::vector<TestRow> rows)
    {
        for (TestRow& row : rows)
            compound.addComponent(components.add(std::move(row)));
        ASSERT_EQ(compound.create(), 0u);
        ASSERT_EQ(compound.attach(), 0u);
        ASSERT_EQ(compound.beginExecute(true), 0u);
        components.calls.clear();
    }

    TestContext context;
    TestComponents components;
    CompoundComponent compound{context};
};

Parameter option(unsigned int id, char const* name = "")
{
    return Parameter(id, UQOPTIONTYPE_INTEGER, false, name);
}

TEST_F(CompoundComponentTest, EveryCallReachesTheChildrenInTheirOrder)
{
    begin({{.uid = "a"}, {.uid = "b"}});
    EXPECT_EQ(compound.state(), COMPONENTSTATE_EXECUTING);
    EXPECT_EQ(compound.endExecute(), 0u);
    EXPECT_EQ(compound.state(), COMPONENTSTATE_ATTACHED);
    compound.abort();
    compound.detach();
    compound.destroy();
    EXPECT_EQ(calls(), Texts({"a.endExecute", "b.endExecute", "a.abort", "b.abort", "a.detach", "b.detach", "a.destroy", "b.destroy"}));
    compound.deleteInstance(compound);
    EXPECT_EQ(calls(), Texts({"a.delete", "b.delete"}));
    EXPECT_EQ(compound.state(), COMPONENTSTATE_DESTROYED);
}

TEST_F(CompoundComponentTest, AnEmptyOneLivesToo)
{
    EXPECT_EQ(compound.attach(), ERR_ILLEGAL_STATE);
    EXPECT_EQ(compound.create(), 0u);
    EXPECT_EQ(compound.beginExecute(true), ERR_ILLEGAL_STATE);
    EXPECT_EQ(compound.attach(), 0u);
    EXPECT_EQ(compound.beginExecute(true), 0u);
    EXPECT_EQ(compound.parameters(), nullptr);
    EXPECT_EQ(compound.interfaces(), nullptr);
    EXPECT_EQ(compound.references(), nullptr);
    EXPECT_EQ(answerTo(UQCOMPONENTPORT_SINK, FI_UQTEXT), "false");
    EXPECT_STREQ(String(compound.toString(), 0, 19).value(), "compound_component[");
}

TEST_F(CompoundComponentTest, DeclaresWhatItsChildrenDeclareOnce)
{
    compound.addComponent(components.add({.uid = "a",
        .offers = {iface(UQCOMPONENTPORT_SINK, FI_UQTEXT), iface(UQCOMPONENTPORT_SINK, FI_UQTEXT)},
        .needs = {iface(UQCOMPONENTPORT_SOURCE, FI_UQSVG, true)},
        .reads = {option(4, "first"), option(5)}}));
    EXPECT_EQ(compound.parameters()->length(), 2);
    compound.addComponent(components.add({.uid = "b",
        .offers = {iface(UQCOMPONENTPORT_SOURCE, FI_UQTEXT), iface(UQCOMPONENTPORT_SINK, FI_UQTEXT)},
        .needs = {iface(UQCOMPONENTPORT_SOURCE, FI_UQSVG, false)},
        .reads = {option(6), option(4, "second")}}));
    ASSERT_EQ(compound.parameters()->length(), 3);
    EXPECT_TRUE(compound.parameters()->get(0)->name().equals("first"));
    EXPECT_EQ(compound.parameters()->get(2)->id(), 6u);
    EXPECT_EQ(compound.interfaces()->length(), 2);
    ASSERT_EQ(compound.references()->length(), 1);
    EXPECT_TRUE(compound.references()->get(0)->isRequired());

    EXPECT_EQ(compound.parameterChanged(4), 0u);
    EXPECT_EQ(compound.parameterChanged(5), 0u);
    EXPECT_EQ(compound.parameterChanged(7), 0u);
    compound.destroy(); // a child that was never created still hears
    EXPECT_EQ(compound.parameterChanged(6), 0u);
    EXPECT_EQ(calls(),
        Texts({"a.new", "b.new", "a.parameterChanged(4)", "b.parameterChanged(4)", "a.parameterChanged(5)", "b.parameterChanged(6)"}));
}

TEST_F(CompoundComponentTest, DestroyedChildrenHearOfNoParameters)
{
    begin({{.uid = "a", .reads = {option(4)}, .answers = {{"parameterChanged", returns(5)}}}, {.uid = "b", .reads = {option(4)}}});
    EXPECT_EQ(compound.parameterChanged(4), 5u);
    EXPECT_EQ(calls(), Texts({"a.parameterChanged(4)", "b.parameterChanged(4)"}));
    EXPECT_EQ(messages(), Texts({"a error: Error 5 returned by parameterChanged"}));
    compound.destroy();
    calls();
    EXPECT_EQ(compound.parameterChanged(4), 0u);
    EXPECT_EQ(calls(), Texts());
}

TEST_F(CompoundComponentTest, ComponentsMayComeWhileOthersHearOfAParameter)
{
    bool isAlone = true;
    auto const addAnother = [&](TestComponent&) {
        if (std::exchange(isAlone, false))
            compound.addComponent(components.add({.uid = "c", .reads = {option(4)}}));
        return 0u;
    };
    compound.addComponent(components.add({.uid = "a", .reads = {option(4)}, .answers = {{"parameterChanged", addAnother}}}));
    compound.addComponent(components.add({.uid = "b", .reads = {option(4)}}));
    calls();
    EXPECT_EQ(compound.parameterChanged(4), 0u);
    EXPECT_EQ(calls(), Texts({"a.parameterChanged(4)", "c.new", "b.parameterChanged(4)", "c.parameterChanged(4)"}));
}

TEST_F(CompoundComponentTest, AnswersWithWhatItsChildrenOffer)
{
    constexpr unsigned int OWN = 71537; // 6001 in its low 16 bits
    auto const offer = [](unsigned int formatId) { return iface(UQCOMPONENTPORT_SINK, formatId); };
    struct {
        unsigned int formatId;
        char const* before;
        char const* after;
    } const cases[] = {
        {9001, "true a b", "true a b"},
        {9002, "true a", "true a"}, // declared twice
        {9003, "false", "true"},    // declared and never published
        {OWN, "true b", "true b"},
        {OWN & 0xFFFF, "false", "false"},
        {9004, "false", "false"},
    };
    compound.addComponent(components.add({.uid = "a", .offers = {offer(9001), offer(9002), offer(9002)}, .publishIn = "new"}));
    compound.addComponent(components.add({.uid = "b", .offers = {offer(OWN), offer(9001)}, .publishIn = "new"}));
    compound.addComponent(components.add({.uid = "c", .offers = {offer(9003)}, .publishIn = ""}));
    for (auto const& c : cases)
        EXPECT_EQ(answerTo(UQCOMPONENTPORT_SINK, c.formatId), c.before) << c.formatId;
    ASSERT_EQ(compound.create(), 0u);
    for (auto const& c : cases)
        EXPECT_EQ(answerTo(UQCOMPONENTPORT_SINK, c.formatId), c.after) << c.formatId;
    EXPECT_EQ(answerTo(UQComponentPorttag(UQCOMPONENTPORT_SINK + 0x100), 9001), "false");
    compound.destroy();
    for (auto const& c : cases)
        EXPECT_EQ(answerTo(UQCOMPONENTPORT_SINK, c.formatId), "false") << c.formatId;
}

TEST_F(CompoundComponentTest, AChildThatCantBeCreatedUndoesTheOthers)
{
    compound.addComponent(components.add({.uid = "a"}));
    compound.addComponent(components.add({.uid = "b", .answers = {{"create", returns(5)}}}));
    compound.addComponent(components.add({.uid = "c"}));
    calls();
    EXPECT_EQ(compound.create(), 5u);
    EXPECT_EQ(calls(), Texts({"a.create", "b.create", "a.destroy"}));
    EXPECT_EQ(messages(), Texts({"b error: Error 5 returned by create"}));
    EXPECT_EQ(compound.create(), ERR_ILLEGAL_STATE);
    EXPECT_EQ(calls(), Texts());
}

TEST_F(CompoundComponentTest, WhatAChildThrowsGoesOnAfterTheCleanUp)
{
    compound.addComponent(components.add({.uid = "a"}));
    compound.addComponent(components.add({.uid = "b", .answers = {{"create", throws(IllegalArgumentException("No."))}}}));
    try {
        compound.create();
        FAIL();
    } catch (IllegalArgumentException const& e) {
        EXPECT_STREQ(e.context().value(), "create");
    }
    EXPECT_EQ(calls(), Texts({"a.new", "b.new", "a.create", "b.create", "a.destroy"}));
    EXPECT_EQ(messages(), Texts({"b exception: No.\n     create"}));
}

TEST_F(CompoundComponentTest, AStepThatDoesNotBeginIsEndedByThoseThatDid)
{
    Answer const failures[] = {returns(5), throws(Exception(5, "No.")), throws(5), throws(std::runtime_error("No."))};
    char const* const texts[] = {"error: Error 5 returned by beginExecute", "exception: No.\n     beginExecute",
        "error: Unknown exception in beginExecute", "error: Unknown exception in beginExecute: No."};
    for (int i = 0; i < 4; ++i) {
        CompoundComponent another(context);
        another.addComponent(components.add({.uid = "a", .answers = {{"endExecute", throws(Exception(6, "Nor this."))}}}));
        another.addComponent(components.add({.uid = "b", .answers = {{"beginExecute", failures[i]}}}));
        another.addComponent(components.add({.uid = "c"}));
        another.create();
        another.attach();
        calls();
        if (i == 0)
            EXPECT_EQ(another.beginExecute(false), 5u);
        else if (i == 1)
            EXPECT_THROW(another.beginExecute(false), Exception);
        else
            EXPECT_ANY_THROW(another.beginExecute(false));
        EXPECT_EQ(calls(), Texts({"a.beginExecute", "b.beginExecute", "a.endExecute"}));
        EXPECT_EQ(messages(), Texts({std::string("b ") + texts[i], "a exception: Nor this.\n     endExecute"}));
        EXPECT_EQ(another.state(), COMPONENTSTATE_ATTACHED);
    }
}

TEST_F(CompoundComponentTest, AChildMayEndItAllWhileTheOthersBegin)
{
    struct {
        char const* call;
        void (CompoundComponent::*end)();
        unsigned int state;
        Texts after;
    } const cases[] = {
        {"create", &CompoundComponent::destroy, COMPONENTSTATE_DESTROYED, {"a.destroy", "b.destroy"}},
        {"attach", &CompoundComponent::abort, COMPONENTSTATE_ABORTED, {"a.abort", "b.abort", "c.abort"}},
        {"beginExecute", &CompoundComponent::abort, COMPONENTSTATE_ABORTED, {"a.abort", "b.abort", "c.abort"}},
        {"beginExecute", &CompoundComponent::destroy, COMPONENTSTATE_DESTROYED, {"a.destroy", "b.destroy", "c.destroy"}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.call);
        CompoundComponent another(context);
        auto const end = [&](TestComponent&) {
            calls();
            (another.*c.end)();
            return 0u;
        };
        another.addComponent(components.add({.uid = "a"}));
        another.addComponent(components.add({.uid = "b", .answers = {{c.call, end}}}));
        another.addComponent(components.add({.uid = "c"}));
        unsigned int code = another.create();
        if (code == 0)
            code = another.attach();
        if (code == 0)
            code = another.beginExecute(true);
        EXPECT_EQ(code, ERR_ILLEGAL_STATE);
        EXPECT_EQ(calls(), c.after);
        EXPECT_EQ(another.state(), c.state);
    }
}

TEST_F(CompoundComponentTest, AllChildrenEndAStepAndTheFirstFailureCounts)
{
    begin({{.uid = "a", .answers = {{"endExecute", returns(452)}}}, {.uid = "b", .answers = {{"endExecute", returns(7)}}}});
    EXPECT_EQ(compound.endExecute(), 452u);
    EXPECT_EQ(messages(), Texts({"b error: Error 7 returned by endExecute"}));
}

TEST_F(CompoundComponentTest, AllChildrenEndAStepAlsoWhenTheyThrow)
{
    begin({{.uid = "a", .answers = {{"endExecute", throws(1)}}}, {.uid = "b", .answers = {{"endExecute", throws(Exception(2, "Second"))}}},
        {.uid = "c"}});
    EXPECT_THROW(compound.endExecute(), int);
    EXPECT_EQ(calls(), Texts({"a.endExecute", "b.endExecute", "c.endExecute"}));
    EXPECT_EQ(messages(), Texts({"a error: Unknown exception in endExecute", "b exception: Second\n     endExecute"}));
    EXPECT_EQ(compound.beginExecute(false), 0u);
}

TEST_F(CompoundComponentTest, AFailedAttachUndoesNothing)
{
    compound.addComponent(components.add({.uid = "a"}));
    compound.addComponent(components.add({.uid = "b", .answers = {{"attach", returns(5)}}}));
    compound.create();
    calls();
    EXPECT_EQ(compound.attach(), 5u);
    EXPECT_EQ(calls(), Texts({"a.attach", "b.attach"}));
    EXPECT_EQ(messages(), Texts({"b error: Error 5 returned by attach"}));
    EXPECT_EQ(compound.state(), COMPONENTSTATE_CREATED);
}

TEST_F(CompoundComponentTest, NeitherChildrenNorTheLogStopTheCleanUp)
{
    struct BrokenContext : TestContext {
        ComponentLog& log() override { throw Exception(9, "Disk full"); }
    } broken;
    std::map<std::string, Answer> const answers{{"abort", throws(1)}, {"detach", throws(Exception(2, "No."))}, {"destroy", throws(3)}};
    {
        CompoundComponent another(broken);
        another.addComponent(components.add({.uid = "a", .answers = answers}));
        another.addComponent(components.add({.uid = "b", .answers = answers}));
        another.create();
        calls();
        another.abort();
        another.detach();
    }
    EXPECT_EQ(calls(), Texts({"a.abort", "b.abort", "a.detach", "b.detach", "a.destroy", "b.destroy", "a.delete", "b.delete"}));
}

TEST_F(CompoundComponentTest, ChildrenAreDeletedOnceWhateverHappens)
{
    compound.addComponent(components.add({.uid = "a"}));
    compound.addComponent(components.add({.uid = "b", .answers = {{"delete", throws(Exception(5, "First"))}}}));
    compound.addComponent(components.add({.uid = "c", .answers = {{"delete", throws(6)}}}));
    compound.addComponent(components.add({.uid = "d"}));
    compound.parameters();
    EXPECT_NE(compound.interfaces(), nullptr);
    calls();
    EXPECT_THROW(compound.deleteInstance(compound), Exception);
    EXPECT_EQ(calls(), Texts({"a.delete", "b.delete", "c.delete", "d.delete"}));
    EXPECT_EQ(compound.interfaces(), nullptr);
    compound.deleteInstance(compound);
    EXPECT_EQ(calls(), Texts());
}

TEST_F(CompoundComponentTest, RefusesWhatMakesNoSense)
{
    auto const failure = [](auto action) -> std::string {
        try {
            action();
        } catch (Exception const& e) {
            return std::to_string(e.code()) + " " + e.message().value();
        }
        return "none";
    };
    EXPECT_EQ(failure([&] { compound.createInstance(context); }), "469 Can't call createInstance on CompoundComponent.");
    EXPECT_EQ(failure([] { CompoundComponent().context(); }), "18 Subclass must override CompoundComponent::context()");
    TestComponentInfo& none = components.add({.uid = "a", .answers = {{"new", returns(1)}}});
    EXPECT_EQ(failure([&] { compound.addComponent(none); }), "469 No instance of component 'a' could be made");
    EXPECT_EQ(compound.create(), 0u);
    EXPECT_EQ(failure([&] { compound.addComponent(none); }), "147 Components may only be added to a new CompoundComponent");
}

TEST_F(CompoundComponentTest, ACompoundCanBeAChild)
{
    CompoundComponent inner(context);
    inner.addComponent(components.add({.uid = "a", .offers = {iface(UQCOMPONENTPORT_SINK, 9001)}, .reads = {option(4)}}));
    CompoundComponent outer(context);
    outer.addNewComponent(inner);
    EXPECT_EQ(outer.parameterChanged(4), 0u);
    EXPECT_EQ(outer.parameters()->length(), 1);
    inner.addComponent(components.add({.uid = "b", .reads = {option(5)}}));
    EXPECT_EQ(outer.parameterChanged(5), 0u);
    EXPECT_EQ(outer.parameters()->length(), 2);
    EXPECT_EQ(outer.create(), 0u);
    ArrayList<void*> found;
    EXPECT_TRUE(outer.queryInterfaces(UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, 9001, found));
    EXPECT_EQ(found.size(), 1);
    outer.destroy();
    outer.deleteInstance(outer);
    EXPECT_EQ(calls(),
        Texts({"a.new", "a.parameterChanged(4)", "b.new", "b.parameterChanged(5)", "a.create", "b.create", "a.destroy", "b.destroy",
            "a.delete", "b.delete"}));
}

/// Hands out a compound, which stays the caller's.
ComponentInfoImpl infoOf(CompoundComponent& compound)
{
    auto const give
        = [](char const*, void* userData, void*) -> void* { return static_cast<Component*>(static_cast<CompoundComponent*>(userData)); };
    return ComponentInfoImpl("compound", "", "", "1.0", "Tests", give, nullptr, &compound);
}

TEST_F(CompoundComponentTest, KnowsWhatCompoundsInItsCompoundsDeclare)
{
    CompoundComponent inner(context);
    CompoundComponent middle(context);
    ComponentInfoImpl middleInfo = infoOf(middle);
    ComponentInfoImpl innerInfo = infoOf(inner);
    CompoundComponent outer(context);
    outer.addComponent(middleInfo);
    middle.addComponent(innerInfo);
    inner.addComponent(components.add({.uid = "a", .reads = {option(4)}}));
    EXPECT_EQ(outer.parameterChanged(4), 0u);
    auto const* const before = outer.parameters();
    EXPECT_EQ(before->length(), 1);
    CompoundComponent(context).addComponent(components.add({.uid = "elsewhere"}));
    EXPECT_EQ(outer.parameters(), before) << "a caller may be reading the list";

    inner.addComponent(components.add({.uid = "b", .offers = {iface(UQCOMPONENTPORT_SINK, 9001)}, .reads = {option(5)}}));
    calls();
    EXPECT_EQ(outer.parameterChanged(5), 0u);
    EXPECT_EQ(calls(), Texts({"b.parameterChanged(5)"}));
    EXPECT_EQ(outer.parameters()->length(), 2);
    EXPECT_EQ(outer.interfaces()->length(), 2);
}

TEST_F(CompoundComponentTest, ACompoundMayGoBeforeTheOneItIsIn)
{
    CompoundComponent outer(context);
    auto middle = std::make_unique<CompoundComponent>(context);
    auto inner = std::make_unique<CompoundComponent>(context);
    outer.addNewComponent(*middle);
    middle->addNewComponent(*inner);
    auto const offer = iface(UQCOMPONENTPORT_SINK, 9001);
    inner->addComponent(components.add({.uid = "a", .offers = {offer}, .reads = {option(4)}}));
    middle->addComponent(components.add({.uid = "b", .offers = {offer}, .reads = {option(4)}}));
    outer.create();
    outer.parameterChanged(4);
    auto const offers = [&] {
        ArrayList<void*> found;
        outer.queryInterfaces(UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, 9001, found);
        return found.size();
    };
    EXPECT_EQ(offers(), 2);

    calls();
    inner.reset();
    EXPECT_EQ(offers(), 1);
    outer.parameterChanged(4);
    EXPECT_EQ(calls(), Texts({"a.destroy", "a.delete", "b.parameterChanged(4)"}));
    middle.reset();
    EXPECT_EQ(offers(), 0);
    EXPECT_EQ(outer.parameters(), nullptr);
    EXPECT_EQ(outer.attach(), 0u);
}

TEST(CompoundComponentSlots, StandInTheirOrder)
{
    EXPECT_EQ(slotOf(&CompoundComponent::addComponent), 7u);
    EXPECT_EQ(slotOf(&CompoundComponent::identifier), 8u);
    EXPECT_EQ(slotOf(&CompoundComponent::references), 13u);
    EXPECT_EQ(slotOf(&CompoundComponent::componentInfo), 14u);
    EXPECT_EQ(slotOf(&CompoundComponent::queryInterfaces), 24u);
}

}
