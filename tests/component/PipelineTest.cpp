/*
 * Builds pipelines out of scripted test components and checks which component is called when, with
 * what result and what log text. Each test describes its components as rows and puts them into the
 * source, adapter or sink stage or among the services. It then drives the pipeline through create,
 * executeFirst, executeNext, abort and destroy. The components write every call they get into one
 * shared list, so the order across components can be compared as plain strings. Answers in a row
 * let a component fail, throw, crash or call back into the pipeline at a chosen moment. The last
 * test pins positions in the virtual tables.
 */
#include "rq_core/component/Pipeline.h"

#include "rq_core/program/SimpleLog.h"
#include "rq_core/win32v/rqcore/bail_out.h"
#include "standins/TestComponents.h"
#include "util/Slots.h"

#include <gtest/gtest.h>
#include <pthread.h>

#include <sstream>
#include <stdexcept>

using namespace qel;

namespace {

using Texts = std::vector<std::string>;

// The number turns up again in the expected texts, as in "in.parameterChanged(4)".
constexpr unsigned int WIDTH = 4;
constexpr unsigned int OUTPUT = 0x1C010031;

// A pipeline can't be created without a component in a stage that offers this, so nearly every
// test gives it to one of its rows.
Interface const s_active = iface(UQCOMPONENTPORT_PIPELINE, FI_UQACTIVECOMPONENT);
Interface const s_listener = iface(UQCOMPONENTPORT_PIPELINE, FI_UQLOGLISTENER);

// Holds the pipeline under test and the components put into it. Tests that need a fresh pipeline
// assign a new one and keep the same components object, so its call list runs on across pipelines
// until calls() empties it.
class PipelineTest : public testing::Test {
protected:
    // Hands over the list and leaves an empty one behind, so each check sees just what happened
    // since the one before. Tests also call it for that effect alone, to drop calls they don't
    // care about.
    Texts calls() { return std::exchange(components.calls, {}); }
    std::string logged() { return pipeline->log().text().toString().value(); }
    void addSource(TestRow row) { pipeline->sourceStage().addComponent(components.add(std::move(row))); }
    void addAdapter(int i, TestRow row) { pipeline->adapterStageAt(i).addComponent(components.add(std::move(row))); }
    void addSink(TestRow row) { pipeline->sinkStage().addComponent(components.add(std::move(row))); }
    void addService(TestRow row) { pipeline->addServiceComponent(components.add(std::move(row))); }

    // Must stay above the pipeline: members are destroyed in reverse order, so the pipeline goes
    // first and its components can still write their last calls here.
    TestComponents components;
    std::unique_ptr<Pipeline> pipeline = std::make_unique<Pipeline>();
};

// Gives code and message in one string, such as "18 Pipeline has already been created", or "none"
// when the action returns normally. An exception of another type passes through and fails the
// test.
std::string failureOf(std::function<void()> const& action)
{
    try {
        action();
    } catch (Exception const& e) {
        return std::to_string(e.code()) + " " + e.message().value();
    }
    return "none";
}

// The chain and who finds whom

TEST_F(PipelineTest, StagesFormAChain)
{
    // With no adapter stage yet, source and sink are direct neighbours.
    PipelineStage& source = pipeline->sourceStage();
    PipelineStage& sink = pipeline->sinkStage();
    EXPECT_EQ(pipeline->sinkStageFor(source), &sink);
    EXPECT_EQ(pipeline->sourceStageFor(sink), &source);

    // Asked for in reverse on purpose: the place in the chain follows the index, not the order in
    // which the stages were first requested.
    PipelineStage& second = pipeline->adapterStageAt(1);
    PipelineStage& first = pipeline->adapterStageAt(0);
    // The null pointers at both ends let one loop check the neighbours of every stage, including
    // that nothing comes before the source or after the sink.
    PipelineStage* const chain[] = {nullptr, &source, &first, &second, &sink, nullptr};
    for (int i = 1; i < 5; ++i) {
        EXPECT_EQ(pipeline->sourceStageFor(*chain[i]), chain[i - 1]);
        EXPECT_EQ(pipeline->sinkStageFor(*chain[i]), chain[i + 1]);
    }
    // A stage that belongs to another pipeline has no neighbours here; the answer is null, not an
    // exception.
    Pipeline other;
    EXPECT_EQ(pipeline->sourceStageFor(other.sinkStage()), nullptr);
    EXPECT_EQ(pipeline->sinkStageFor(other.sourceStage()), nullptr);

    // The text counts adapters from 1 while adapterStageAt() counts from 0. It is compared before
    // the call for stage 100, while there are just two adapters.
    std::string expected("PIPELINE:\n--------------------\n");
    expected.append("SOURCE: ").append(source.toString().value()).append("ADAPTER 1: ").append(first.toString().value());
    expected.append("ADAPTER 2: ").append(second.toString().value()).append("SINK: ").append(sink.toString().value());
    EXPECT_EQ(pipeline->toString().value(), expected);

    EXPECT_EQ(pipeline->sourceStageFor(sink), &second);
    // 100 is the highest index accepted. The loop below tries the values just outside of the range
    // 0 to 100.
    pipeline->adapterStageAt(100);
    for (int const n : {-1, 101})
        EXPECT_EQ(failureOf([&] { pipeline->adapterStageAt(n); }), "15 Stage number out of reasonable range");
}

TEST_F(PipelineTest, ComponentsFindWhatOthersOffer)
{
    // Every stage component offers the same format at four ports, so the results below differ only
    // by who asks and at which port. The active interface is there because create() needs one.
    auto const offers = [](unsigned int formatId) {
        return std::vector{iface(UQCOMPONENTPORT_SOURCE, formatId), iface(UQCOMPONENTPORT_SINK, formatId),
            iface(UQCOMPONENTPORT_PIPELINE, formatId), iface(UQCOMPONENTPORT_SERVICE_CALLER, formatId), s_active};
    };
    // A service sits in no stage whose context could be asked for, so its answer to "new" stores
    // the context as the component is built.
    ComponentContext* service = nullptr;
    addService({.uid = "service", .offers = {iface(UQCOMPONENTPORT_SERVICE, 9001)}, .answers = {{"new", [&](TestComponent& component) {
                                                                                                     service = &component.context();
                                                                                                     return 0;
                                                                                                 }}}});
    addSource({.uid = "source", .offers = offers(9001)});
    addAdapter(0, {.uid = "a0", .offers = offers(9001)});
    addAdapter(1, {.uid = "a1", .offers = offers(9001)});
    addAdapter(2, {.uid = "a2", .offers = offers(9001)});
    addSink({.uid = "sink", .offers = offers(9001)});
    ASSERT_EQ(pipeline->create(), 0u);

    // Turns a query into text: the result, then the uids in the order found, such as "true a0
    // source". The cast from void* relies on the components handing out their own TestComponent
    // pointer as the interface.
    auto const found = [](ComponentContext& context, int port) {
        ArrayList<void*> all;
        std::string text = context.queryInterfaces(UQComponentPorttag(port), UQPROTOCOL_IFACE, 9001, all) ? "true" : "false";
        for (void* component : all)
            text += std::string(" ") + static_cast<TestComponent*>(component)->componentInfo().identifier().uid();
        return text;
    };
    // This is the middle adapter, a1. Towards the source it finds a0 before source, towards the
    // sink a2 before sink, so the nearest comes first. At the pipeline port it finds all stages
    // from the sink back, itself included, and as service caller just itself.
    ComponentContext& adapter = pipeline->adapterStageAt(1).context();
    EXPECT_EQ(found(adapter, UQCOMPONENTPORT_SERVICE), "true service");
    EXPECT_EQ(found(adapter, UQCOMPONENTPORT_SERVICE_CALLER), "true a1");
    EXPECT_EQ(found(adapter, UQCOMPONENTPORT_SOURCE), "true a0 source");
    EXPECT_EQ(found(adapter, UQCOMPONENTPORT_SINK), "true a2 sink");
    EXPECT_EQ(found(adapter, UQCOMPONENTPORT_PIPELINE), "true sink a2 a1 a0 source");
    // No component offers anything at this port, so the query finds nothing and says false.
    EXPECT_EQ(found(adapter, 3), "false");
    // The two ends have no stage beyond them, so a query in that direction is empty although the
    // component itself offers the format at that port.
    EXPECT_EQ(found(pipeline->sourceStage().context(), UQCOMPONENTPORT_SOURCE), "false");
    EXPECT_EQ(found(pipeline->sinkStage().context(), UQCOMPONENTPORT_SINK), "false");
    EXPECT_EQ(adapter.parameters(), &pipeline->parameters());

    // A service finds services, and as callers all stage components from the sink back. The
    // pipeline port gives it nothing, though every stage component offers the format there.
    EXPECT_EQ(found(*service, UQCOMPONENTPORT_SERVICE), "true service");
    EXPECT_EQ(found(*service, UQCOMPONENTPORT_SERVICE_CALLER), "true sink a2 a1 a0 source");
    EXPECT_EQ(found(*service, UQCOMPONENTPORT_PIPELINE), "false");
}

TEST_F(PipelineTest, TheSideOfTheSinkComesFirst)
{
    // Asking before anything was added gives null and doesn't throw.
    EXPECT_EQ(pipeline->queryServiceInterface(UQPROTOCOL_IFACE, 9001), nullptr);
    // The source shares its uid and format 9001 with the adapter, and format 9002 with the sink.
    // Each lookup below must settle one of these ties.
    addSource({.uid = "a", .offers = {iface(UQCOMPONENTPORT_PIPELINE, 9001), iface(UQCOMPONENTPORT_PIPELINE, 9002), s_active}});
    addAdapter(0, {.uid = "a", .offers = {iface(UQCOMPONENTPORT_PIPELINE, 9001)}});
    addSink({.uid = "b", .offers = {iface(UQCOMPONENTPORT_PIPELINE, 9002)}, .publishIn = ""}); // declared and never published
    addService({.uid = "c", .offers = {iface(UQCOMPONENTPORT_SERVICE, 9001)}, .publishIn = ""});
    ASSERT_EQ(pipeline->create(), 0u);
    // Naming the stage is what reaches the source here; the search by uid alone stops at the
    // adapter, which is nearer to the sink.
    Component* const source = pipeline->queryComponent(pipeline->sourceStage(), "a");
    Component* const adapter = pipeline->queryComponent("a");
    EXPECT_EQ(adapter, pipeline->queryComponent(pipeline->adapterStageAt(0), "a"));
    EXPECT_EQ(pipeline->queryPipelineInterface(UQPROTOCOL_IFACE, 9001), static_cast<TestComponent*>(adapter));
    // The sink is nearer but has only declared 9002, so the search goes on to the source, which
    // published it.
    EXPECT_EQ(pipeline->queryPipelineInterface(UQPROTOCOL_IFACE, 9002), static_cast<TestComponent*>(source));
    EXPECT_EQ(pipeline->queryServiceInterface(UQPROTOCOL_IFACE, 9001), nullptr);
    // Uids are compared with regard to case.
    EXPECT_EQ(pipeline->queryComponent("A"), nullptr);
    EXPECT_EQ(pipeline->queryComponent("c"), nullptr); // services don't count
}

// A whole life

TEST_F(PipelineTest, EveryStageIsCalledInItsTurn)
{
    addService({.uid = "s"});
    addSource({.uid = "in"});
    addAdapter(0, {.uid = "a"});
    addAdapter(1, {.uid = "b"});
    addSink({.uid = "out", .offers = {s_active}});
    // Checks the front of the call list against one call made to the given uids in turn, then
    // removes that part. expect("s in", "create") wants "s.create", "in.create". What is left over
    // stays for the next check, so an unexpected extra call shows up there.
    auto const expect = [this](char const* order, char const* call) {
        Texts expected;
        for (std::istringstream uids(order); uids;) {
            std::string uid;
            // The stream still counts as good after the last word if blanks follow, so the read
            // itself decides whether there is a name to add.
            if (uids >> uid)
                expected.push_back(uid + "." + call);
        }
        // Guards the iterator below against running past the end. A failed ASSERT leaves just this
        // lambda; the test goes on.
        ASSERT_GE(components.calls.size(), expected.size()) << call;
        auto const end = components.calls.begin() + static_cast<std::ptrdiff_t>(expected.size());
        EXPECT_EQ(Texts(components.calls.begin(), end), expected);
        components.calls.erase(components.calls.begin(), end);
    };
    expect("s in a b out", "new");

    ASSERT_EQ(pipeline->create(), 0u);
    expect("s in a b out", "create");
    expect("s in a b out", "attach");
    // Every component begins, services first and then from source to sink. The active component
    // alone executes, and the endings run from the sink back with the services last.
    EXPECT_EQ(pipeline->executeFirst(), 0u);
    expect("s in a b out", "beginExecute(first)");
    expect("out", "executeFirst");
    expect("out a b in s", "endExecute");
    EXPECT_EQ(pipeline->executeNext(), ERR_END_OF_OUTPUT);
    expect("s in a b out", "beginExecute");
    expect("out", "executeNext");
    expect("out a b in s", "endExecute");
    // Once the end of the output was reported, asking again repeats the code without calling any
    // component.
    EXPECT_EQ(pipeline->executeNext(), ERR_END_OF_OUTPUT);
    EXPECT_EQ(calls(), Texts());

    EXPECT_EQ(pipeline->executeFirst(), 0u); // starts over
    EXPECT_EQ(pipeline->executeNext(), ERR_END_OF_OUTPUT);
    calls();
    // Goes to the active component alone, while abort() below reaches all of them.
    pipeline->abortFileHandle();
    expect("out", "abortFileHandle");
    pipeline->abort();
    expect("out b a in s", "abort");
    pipeline->destroy();
    expect("out b a in s", "detach");
    expect("out b a in s", "destroy");
    // After destroy() a second destroy(), an abort and an abort of the file handle reach no
    // component.
    pipeline->destroy();
    pipeline->abort();
    pipeline->abortFileHandle();
    EXPECT_EQ(calls(), Texts());
    // Deletion runs from source to sink and then the services, unlike detach and destroy, which
    // start at the sink.
    pipeline.reset();
    expect("in a b out s", "delete");
}

TEST_F(PipelineTest, OptionsReachTheComponentsThatReadThem)
{
    // The source reads both options and the sink the first alone, so the calls show who is told of
    // which.
    std::vector<Parameter> const reads{{WIDTH, UQOPTIONTYPE_INTEGER, false, ""}, {OUTPUT, UQOPTIONTYPE_INTEGER, false, ""}};
    addSource({.uid = "in", .offers = {s_active}, .reads = reads});
    addSink({.uid = "out", .reads = {reads[0]}});
    // Set before create(), so it can't be lost: create() tells the readers of the values before it
    // calls their create.
    pipeline->parameters().set(OUTPUT, 1);
    pipeline->parameters().set(99, 1); // no component reads it
    calls();
    ASSERT_EQ(pipeline->create(), 0u);
    Texts const all = calls();
    // Just the first four calls matter here; the rest of create() is covered elsewhere.
    EXPECT_EQ(Texts(all.begin(), all.begin() + 4),
        Texts({"in.parameterChanged(" + std::to_string(OUTPUT) + ")", "in.parameterChanged(4)", "out.parameterChanged(4)", "in.create"}));
    // From create() on, a change reaches its readers at once, the source before the sink. After
    // the abort below it reaches none.
    EXPECT_EQ(pipeline->parameters().set(WIDTH, 640), 0u);
    EXPECT_EQ(calls(), Texts({"in.parameterChanged(4)", "out.parameterChanged(4)"}));
    pipeline->abort();
    calls();
    pipeline->parameters().set(WIDTH, 320);
    EXPECT_EQ(calls(), Texts());
}

TEST_F(PipelineTest, AllHearOfAnOptionAndTheFirstFailureCounts)
{
    std::vector<Parameter> const reads{{WIDTH, UQOPTIONTYPE_INTEGER, false, ""}};
    // Each component fails with a code of its own, so the result tells whose failure was kept. The
    // service was added first but is told last, so 5 from the source wins over 6 and 7, and no
    // failure keeps the others from hearing.
    addService({.uid = "s", .reads = reads, .answers = {{"parameterChanged", returns(7)}}});
    addSource({.uid = "in", .reads = reads, .answers = {{"parameterChanged", returns(5)}}});
    addSink({.uid = "out", .reads = reads, .answers = {{"parameterChanged", returns(6)}}});
    calls();
    EXPECT_EQ(pipeline->parameterChanged(WIDTH, pipeline->parameters()), 5u);
    EXPECT_EQ(calls(), Texts({"in.parameterChanged(4)", "out.parameterChanged(4)", "s.parameterChanged(4)"}));
}

TEST_F(PipelineTest, AComponentMayBringOthersWhenItHearsOfAnOption)
{
    // Lets the second source be added once. Without the flag, each further call to "a" would add
    // another.
    bool isAlone = true;
    auto const bringAnother = [&](TestComponent&) {
        if (std::exchange(isAlone, false))
            addSource({.uid = "b", .reads = {{WIDTH, UQOPTIONTYPE_INTEGER, false, ""}, {5, UQOPTIONTYPE_INTEGER, false, ""}}});
        return 0u;
    };
    addSource({.uid = "a",
        .offers = {s_active},
        .reads = {{WIDTH, UQOPTIONTYPE_INTEGER, false, ""}},
        .answers = {{"parameterChanged", bringAnother}}});
    ASSERT_EQ(pipeline->create(), 0u);
    Texts const all = calls();
    // "b" joins while the options are being told, and still hears of both options it reads before
    // the first create.
    EXPECT_EQ(Texts(all.begin(), all.begin() + 6),
        Texts({"a.new", "a.parameterChanged(4)", "b.new", "b.parameterChanged(4)", "b.parameterChanged(5)", "a.create"}));
}

// The active component

TEST_F(PipelineTest, TheActiveComponentCanBeNamed)
{
    // The reference is kept because setActiveComponent() takes the same info object that was added
    // to the stage. Both ends offer the interface, so the naming decides.
    TestComponentInfo& named = components.add({.uid = "in", .offers = {s_active}});
    pipeline->sourceStage().addComponent(named);
    addSink({.uid = "out", .offers = {s_active}});
    pipeline->setActiveComponent(named);
    ASSERT_EQ(pipeline->create(), 0u);
    calls();
    pipeline->executeFirst();
    // Calls 0 and 1 are the beginExecute of the two stages, which makes the third the call to the
    // active component.
    EXPECT_EQ(calls().at(2), "in.executeFirst");
}

TEST_F(PipelineTest, WithoutAnActiveComponentThereIsNoPipeline)
{
    // The source offers no active interface, and the offer of the service doesn't count, since
    // services are outside of the chain.
    addSource({.uid = "in", .publishIn = ""});
    addService({.uid = "s", .offers = {s_active}});
    EXPECT_EQ(failureOf([&] { pipeline->create(); }), "18 Active component not found in pipeline");
    // The first attempt throws; a second one on the same pipeline gives a code instead.
    EXPECT_EQ(pipeline->create(), ERR_ILLEGAL_STATE);

    pipeline = std::make_unique<Pipeline>();
    // Known to the test but never added to the pipeline. The named component is insisted on: the
    // source, though it offers the interface, doesn't step in.
    TestComponentInfo& stranger = components.add({.uid = "stranger", .offers = {s_active}});
    addSource({.uid = "in", .offers = {s_active}});
    pipeline->setActiveComponent(stranger);
    EXPECT_EQ(failureOf([&] { pipeline->create(); }), "18 Active component not found in pipeline");
}

// Log listeners

TEST_F(PipelineTest, ComponentsCanListenToTheLog)
{
    // Makes an answer that logs a text and succeeds. The text is captured as a pointer, which is
    // enough for string literals.
    auto const complain = [](char const* text) {
        return [text](TestComponent& component) -> unsigned int {
            component.logError(text);
            return 0;
        };
    };
    // Publishes while it is built, so it already listens when the components are created. The
    // other listener joins too late for what the sink logs in its create.
    addSource({.uid = "early", .offers = {s_listener}, .publishIn = "new"});
    addSource({.uid = "late", .offers = {s_listener}});
    // Logs one number at each point of its life. Its own answer to "create" publishes the active
    // interface after logging, which is why publishIn is empty.
    addSink({.uid = "out",
        .offers = {s_active},
        .answers = {{"create",
                        [](TestComponent& component) {
                            component.logError("1");
                            return component.publishInterface(UQCOMPONENTPORT_PIPELINE, UQPROTOCOL_IFACE, FI_UQACTIVECOMPONENT,
                                component.interfaceOf(FI_UQACTIVECOMPONENT));
                        }},
            {"attach", complain("2")}, {"destroy", complain("3")}, {"delete", complain("4")}},
        .publishIn = ""});
    ASSERT_EQ(pipeline->create(), 0u);
    // Destroys and deletes the components, which brings messages 3 and 4. By the time of 4 the
    // listeners are gone.
    pipeline.reset();
    Texts heard;
    for (std::string const& call : components.calls) {
        if (call.find(".hear") != std::string::npos)
            heard.push_back(call);
    }
    EXPECT_EQ(
        heard, Texts({"early.hear([out] 1)", "early.hear([out] 2)", "late.hear([out] 2)", "early.hear([out] 3)", "late.hear([out] 3)"}));
}

TEST_F(PipelineTest, ListenersLeaveAPipelineThatFailed)
{
    // Listens from its construction on, so it is already attached to the log when the sink fails;
    // a failed create() has to take it off again.
    addSource({.uid = "in", .offers = {s_listener, s_active}, .publishIn = "new"});
    addSink({.uid = "out", .answers = {{"create", returns(5)}}});
    EXPECT_EQ(pipeline->create(), 5u);
    EXPECT_FALSE(pipeline->log().hasListeners());
    EXPECT_EQ(pipeline->log().errorCount(), 1u);
}

// Failures

TEST_F(PipelineTest, CallsComeInTheirOrder)
{
    // Calls out of order throw, and the message names the call that was missing.
    EXPECT_EQ(failureOf([&] { pipeline->executeFirst(); }), "15 Pipeline::create() must be called before Pipeline::executeFirst()");
    EXPECT_EQ(failureOf([&] { pipeline->executeNext(); }), "15 Pipeline::executeFirst() must be called before Pipeline::executeNext()");
    addSource({.uid = "in", .offers = {s_active}});
    ASSERT_EQ(pipeline->create(), 0u);
    EXPECT_EQ(failureOf([&] { pipeline->create(); }), "18 Pipeline has already been created");
    TestComponentInfo& late = components.add({.uid = "late"});
    EXPECT_EQ(failureOf([&] { pipeline->addServiceComponent(late); }), "147 Components may only be added to a new CompoundComponent");
    // None of the refused calls above did harm: the pipeline still executes.
    EXPECT_EQ(pipeline->executeFirst(), 0u);
}

TEST_F(PipelineTest, AFailureInAStepEndsItForAll)
{
    // Each case is one way for the source to fail in a step. A returned code gets a general
    // message unless the component logged one itself. An Exception becomes its code, with 0 turned
    // into 18, while other exceptions are logged and passed on. A code returned by endExecute is
    // logged but leaves the result at 0.
    struct {
        char const* where;
        Answer answer;
        int code; ///< -1 when an exception comes through
        char const* log;
    } const cases[] = {
        {"executeFirst", returns(5), 5, "ERROR: Error 5 returned by Pipeline::executeFirst()"},
        {"executeFirst",
            [](TestComponent& component) {
                component.logError("No.");
                return 5u;
            },
            5, "ERROR in in: No."},
        {"executeFirst", throws(Exception(5, "No.")), 5, "ERROR: No."},
        {"executeFirst", throws(Exception(0, "No.")), 18, "ERROR: No."},
        {"executeFirst", throws(5), -1, "ERROR: Unknown exception in Pipeline::executeFirst()"},
        {"executeFirst", throws(std::runtime_error("No.")), -1, "ERROR: Unknown exception in Pipeline::executeFirst(): No."},
        {"beginExecute", returns(ERR_END_OF_OUTPUT), 452, "ERROR in in: Error 452 returned by beginExecute"},
        {"beginExecute", throws(Exception(0, "No.")), 18, "ERROR in in: No.\n     beginExecute\nERROR: No.\n     beginExecute"},
        {"endExecute", returns(5), 0, "ERROR in in: Error 5 returned by endExecute"},
        {"endExecute", throws(Exception(5, "No.")), 5, "ERROR in in: No.\n     endExecute\nERROR: No.\n     endExecute"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(std::string(c.where) + " " + c.log);
        pipeline = std::make_unique<Pipeline>();
        addService({.uid = "s"});
        addSource({.uid = "in", .offers = {s_active}, .answers = {{c.where, c.answer}}});
        ASSERT_EQ(pipeline->create(), 0u);
        // Keeps -1 if executeFirst() throws, which is what the table expects for the int and the
        // runtime_error.
        int code = -1;
        try {
            code = static_cast<int>(pipeline->executeFirst());
        } catch (int) {
        } catch (std::exception const&) {
        }
        EXPECT_EQ(code, c.code);
        EXPECT_EQ(logged(), c.log);
        // Whatever went wrong, the stage is out of its executing state and the service, last in
        // the order, got its endExecute.
        EXPECT_EQ(pipeline->sourceStage().state(), COMPONENTSTATE_ATTACHED);
        EXPECT_EQ(calls().back(), "s.endExecute");
        // Just the case where beginExecute returns ERR_END_OF_OUTPUT comes here; the next step
        // repeats that code.
        if (code == 452) {
            EXPECT_EQ(pipeline->executeNext(), 452u);
        }
    }
}

TEST_F(PipelineTest, WorksAgainAfterACrash)
{
    bool isBroken = false;
    // Leaves the flag set, so that the endExecute that follows crashes too.
    Answer const crash = [&](TestComponent&) {
        if (isBroken)
            Win32VBailOut(ERR_INVALID_ADDRESS);
        return 0u;
    };
    // Clears the flag as it crashes, so each round has one crash in the step and one at its end,
    // and the next document can succeed.
    Answer const crashAtTheEnd = [&](TestComponent&) {
        if (std::exchange(isBroken, false))
            Win32VBailOut(ERR_INVALID_ADDRESS);
        return 0u;
    };
    addSource({.uid = "in"});
    addSink({.uid = "out", .offers = {s_active}, .answers = {{"executeFirst", crash}, {"endExecute", crashAtTheEnd}}});
    ASSERT_EQ(pipeline->create(), 0u);
    // Several rounds show that a crash leaves nothing behind that would spoil a later one.
    for (int document = 0; document < 3; ++document) {
        // The inner check is about the result of the step, the outer one about whether the call
        // was bailed out of; 0 means it came through.
        EXPECT_EQ(protectedCall([&] { EXPECT_EQ(pipeline->executeFirst(), 0u); }), 0u);
        EXPECT_EQ(pipeline->executeNext(), ERR_END_OF_OUTPUT);
        isBroken = true;
        EXPECT_EQ(protectedCall([&] { pipeline->executeFirst(); }), ERR_INVALID_ADDRESS);
        calls();
    }
    EXPECT_EQ(pipeline->executeFirst(), 0u);
    // The first two calls end the step that crashed. They come before the new step begins, so each
    // component sees its endExecute before another beginExecute.
    EXPECT_EQ(calls(),
        Texts({"out.endExecute", "in.endExecute", "in.beginExecute(first)", "out.beginExecute(first)", "out.executeFirst", "out.endExecute",
            "in.endExecute"}));
}

// The sink fails after the source has been through the same call, so the source is the one that
// needs taking back.
TEST_F(PipelineTest, AFailureInCreateDestroysTheStages)
{
    struct {
        char const* where;
        Answer answer;
        unsigned int code;
        char const* log;
    } const cases[] = {
        {"create", returns(5), 5, "ERROR in b: Error 5 returned by create"},
        {"create", throws(Exception(0, "No.")), 18, "ERROR in b: No.\n     create\nERROR: No.\n     create"},
        {"attach", returns(5), 5, "ERROR in b: Error 5 returned by attach"},
        {"attach", throws(Exception(5, "No.")), 5, "ERROR in b: No.\n     attach\nERROR: No.\n     attach"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(std::string(c.where) + " " + c.log);
        pipeline = std::make_unique<Pipeline>();
        std::vector<Parameter> const reads{{WIDTH, UQOPTIONTYPE_INTEGER, false, ""}};
        addSource({.uid = "a", .offers = {s_active}, .reads = reads});
        addSink({.uid = "b", .reads = reads, .answers = {{c.where, c.answer}}});
        // Exceptions end up as codes here too, with 0 again turned into 18.
        EXPECT_EQ(pipeline->create(), c.code);
        EXPECT_EQ(logged(), c.log);
        EXPECT_EQ(pipeline->sourceStage().state(), COMPONENTSTATE_DESTROYED);
        calls();
        // Each of the next three calls would reach "a" in a living pipeline. Comparing the first
        // letter is enough because the uids are "a" and "b".
        pipeline->parameters().set(WIDTH, 1);
        EXPECT_NE(pipeline->create(), 0u);
        pipeline->abortFileHandle();
        for (std::string const& call : calls())
            EXPECT_NE(call[0], 'a') << call << " of a destroyed component";
    }
}

TEST_F(PipelineTest, AServiceThatCantAttachIsLoggedAndStopsTheSteps)
{
    addService({.uid = "s", .answers = {{"attach", returns(5)}}});
    addSource({.uid = "in", .offers = {s_active}});
    // A failing attach of a service doesn't fail create(), unlike that of a stage component. It is
    // logged, and the steps are refused afterwards.
    EXPECT_EQ(pipeline->create(), 0u);
    EXPECT_EQ(logged(), "ERROR in s: Error 5 returned by attach");
    EXPECT_EQ(pipeline->executeFirst(), ERR_ILLEGAL_STATE);
    // The refused step added no error of its own.
    EXPECT_EQ(pipeline->log().errorCount(), 1u);
}

TEST_F(PipelineTest, NoStepBeginsWhileItIsTakenApart)
{
    // Collects what executeNext() answers when a component calls it from inside abort and detach.
    // It must be refused both times without reaching the active component.
    std::vector<unsigned int> codes;
    Answer const goOn = [&](TestComponent&) {
        codes.push_back(pipeline->executeNext());
        return 0u;
    };
    addSource({.uid = "in"});
    addSink({.uid = "out", .offers = {s_active}, .answers = {{"abort", goOn}, {"detach", goOn}}});
    ASSERT_EQ(pipeline->create(), 0u);
    ASSERT_EQ(pipeline->executeFirst(), 0u);
    calls();
    pipeline->abort();
    pipeline->destroy();
    EXPECT_EQ(codes, (std::vector{ERR_ILLEGAL_STATE, ERR_ILLEGAL_STATE}));
    Texts const all = calls();
    EXPECT_EQ(std::count(all.begin(), all.end(), "out.executeNext"), 0);
}

// The address sanitiser understands this only with the options in CMakePresets.json.
TEST_F(PipelineTest, ACancelledThreadEndsItsStep)
{
    // A thread that cancels itself is merely marked; pthread_testcancel() is where it ends, so the
    // return is never reached.
    Answer const cancelled = [](TestComponent&) {
        pthread_cancel(pthread_self());
        pthread_testcancel();
        return 0;
    };
    // The first three end the thread inside executeFirst(). With "destroy" the step completes and
    // the thread ends in the call after it.
    for (char const* call : {"executeFirst", "beginExecute", "endExecute", "destroy"}) {
        SCOPED_TRACE(call);
        pipeline = std::make_unique<Pipeline>();
        addSource({.uid = "in", .offers = {s_active}, .answers = {{call, cancelled}}});
        addSink({.uid = "out"});
        ASSERT_EQ(pipeline->create(), 0u);
        pthread_t thread;
        // Captures nothing, so it converts to the plain function pointer that pthread_create()
        // takes; the pipeline travels as the void pointer.
        auto const run = [](void* shared) -> void* {
            auto* const all = static_cast<Pipeline*>(shared);
            all->executeFirst();
            all->destroy();
            return nullptr;
        };
        ASSERT_EQ(pthread_create(&thread, nullptr, run, pipeline.get()), 0);
        void* result;
        // The states may be read only after the join, when the other thread is surely done.
        pthread_join(thread, &result);
        EXPECT_EQ(result, PTHREAD_CANCELED);
        EXPECT_NE(pipeline->sourceStage().state(), COMPONENTSTATE_EXECUTING);
        EXPECT_NE(pipeline->sinkStage().state(), COMPONENTSTATE_EXECUTING);
        // The pipeline is destroyed later on the main thread, which would otherwise run the same
        // answer and cancel itself.
        static_cast<TestComponentInfo&>(pipeline->queryComponent("in")->componentInfo()).row.answers.clear();
    }
}

TEST(PipelineSlots, StandInTheirOrder)
{
    // Slots count from 0. Callers bound to the table by position depend on these numbers, so a
    // virtual method added or moved ahead of them fails here.
    EXPECT_EQ(slotOf(&Pipeline::addServiceComponent), 7u);
    // The cast picks one overload; the bare name would be ambiguous.
    EXPECT_EQ(slotOf(static_cast<unsigned int (Pipeline::*)(unsigned int, UQParameters&)>(&Pipeline::parameterChanged)), 8u);
    EXPECT_EQ(slotOf(&UQActiveComponent::abortFileHandle), 2u);
}

}
