// What must hold for every component of a pipeline, whatever fails where.

#include "rq_core/component/Pipeline.h"

#include "rq_core/win32v/rqcore/bail_out.h"
#include "standins/TestComponents.h"

#include <gtest/gtest.h>

#include <random>

using namespace qel;

namespace {

constexpr unsigned int WIDTH = 4;
std::string const COMPONENTS[] = {"service", "first", "source", "adapter", "sink", "last"};
// Keys for the answers of a test component. Life::report() and the tests compare these texts, so a
// spelling must be changed everywhere at once.
std::string const CALLS[] = {"new", "parameterChanged", "create", "attach", "beginExecute", "executeFirst", "executeNext", "endExecute",
    "hear", "abort", "detach", "destroy", "delete", "abort_document"};

// HoldWhenManyThingsFail draws numbers from 0 to 3, which leaves out CRASH as long as it comes
// last.
enum Failure { NONE, CODE, EXCEPTION, NUMBER, CRASH };
enum Listening { NOBODY, THE_HOST, A_COMPONENT };

/// How a component fails in a call, if it does.
using Failures = std::function<Failure(std::string const& component, std::string const& call)>;

/// Follows the life of one component.
class Life {
public:
    void report(std::string const& call, bool fails)
    {
        // After destroy a component may only be deleted or hear log messages.
        if (m_isDestroyed && call != "delete" && call != "hear")
            m_wrongs += call + " after destroy; ";
        // A failed new, create or beginExecute opens nothing, so nothing has to be closed for it.
        // The closing calls count even when they fail, because they must not be repeated.
        if (call == "new")
            m_instances += !fails;
        else if (call == "create")
            m_isCreated = !fails;
        else if (call == "beginExecute")
            m_steps += !fails;
        else if (call == "endExecute" && --m_steps < 0)
            m_wrongs += "ends a step too often; ";
        else if (call == "destroy")
            m_isDestroyed = true;
        else if (call == "delete")
            --m_instances;
    }
    /// Call it when the pipeline is gone.
    std::string wrongs() const
    {
        std::string text = m_wrongs;
        // A component must be destroyed exactly if its create succeeded.
        if (m_isCreated != m_isDestroyed)
            text += m_isCreated ? "never destroyed; " : "destroyed and never created; ";
        if (m_steps > 0)
            text += "never ends a step; ";
        // The count must return to zero: each successful new needs one delete.
        if (m_instances != 0)
            text += m_instances > 0 ? "never deleted; " : "deleted too often; ";
        return text;
    }

private:
    std::string m_wrongs;
    int m_instances = 0;
    int m_steps = 0;
    bool m_isCreated = false;
    bool m_isDestroyed = false;
};

/// A host that uses a pipeline with broken components, and goes on whatever happens.
class Conversion {
public:
    Conversion(Failures failures, Listening listening)
        : m_failures(std::move(failures))
        , m_listening(listening)
    {
        // Does everything at once, so the pipeline is already gone when wrongs() is asked.
        run();
    }

    /// What broke the rules.
    std::string wrongs() const
    {
        std::string text = m_wrongs;
        for (auto const& [uid, life] : m_lives) {
            if (std::string const wrongs = life.wrongs(); !wrongs.empty())
                text += uid + ": " + wrongs;
        }
        return text;
    }
    bool hasFailed() const { return m_hasFailed; }
    /// Whether a code, an exception or an error in the log told of a failure.
    bool isNoticed() const { return m_isNoticed; }

private:
    void run()
    {
        SimpleLog host;
        // Declared after host and therefore destroyed first, so the log never outlives the
        // listener it was given.
        Pipeline pipeline;
        if (m_listening == THE_HOST)
            pipeline.log().addLogListener(host);
        // Each component is added in an attempt of its own, so one that fails does not keep the
        // others out.
        for (std::string const& uid : COMPONENTS)
            attempt([&] { return add(pipeline, uid); });
        if (attempt([&] { return pipeline.create(); }) == 0) {
            // An Exception may leave adding or create(), but not a step, so what was thrown before
            // is forgotten here.
            m_hasThrown = false;
            attempt([&] { return pipeline.executeFirst(); });
            m_isNoticed |= pipeline.log().errorCount() > 0;
            attempt([&] { return pipeline.executeNext(); });
            // Judged before the parameter is set, so an Exception from there breaks no rule.
            if (m_hasThrown)
                m_wrongs += "an Exception leaves a step; ";
            attempt([&] { return pipeline.parameters().set(WIDTH, 1); });
            pipeline.abort();
        }
        // Called also when create() has failed, and explicitly, so that errors logged on the way
        // down can still be counted before the pipeline goes.
        pipeline.destroy();
        m_isNoticed |= pipeline.log().errorCount() > 0;
    }

    template<typename Action>
    unsigned int attempt(Action action)
    {
        try {
            unsigned int code = 0;
            // After a crash the action has assigned no code, so the code of the crash takes its
            // place.
            if (unsigned int const crash = protectedCall([&] { code = action(); }))
                code = crash;
            m_isNoticed |= isFailure(code);
            return code;
        } catch (Exception const&) {
            m_hasThrown = m_isNoticed = true;
        } catch (int) {
            m_isNoticed = true;
        }
        // Reached only after an exception. It makes a create() that threw look like one that
        // returned a failure, so no step is executed.
        return ERR_FAILED;
    }

    unsigned int add(Pipeline& pipeline, std::string const& uid)
    {
        // Every component offers the document interface at three ports, so that takeLeave() can
        // find the others wherever they are. The uid points into COMPONENTS, which outlives the
        // row.
        TestRow row{.uid = uid.c_str(),
            .offers = {iface(UQCOMPONENTPORT_SOURCE, FI_UQDOCUMENT), iface(UQCOMPONENTPORT_SINK, FI_UQDOCUMENT),
                iface(UQCOMPONENTPORT_PIPELINE, FI_UQDOCUMENT)},
            .reads = {{WIDTH, UQOPTIONTYPE_INTEGER, false, ""}}};
        if (uid == "sink")
            row.offers.push_back(iface(UQCOMPONENTPORT_PIPELINE, FI_UQACTIVECOMPONENT));
        // Makes "first" a listener of the log, so that messages reach a component while others are
        // failing or leaving.
        if (uid == "first" && m_listening == A_COMPONENT)
            row.offers.push_back(iface(UQCOMPONENTPORT_PIPELINE, FI_UQLOGLISTENER));
        for (std::string const& call : CALLS)
            row.answers[call] = [this, uid, call](TestComponent& component) { return answer(component, uid, call); };

        TestComponentInfo& info = m_components.add(std::move(row));
        if (uid == "service")
            pipeline.addServiceComponent(info);
        else if (uid == "first" || uid == "source")
            pipeline.sourceStage().addComponent(info);
        else if (uid == "adapter")
            pipeline.adapterStageAt(0).addComponent(info);
        else
            pipeline.sinkStage().addComponent(info);
        return 0;
    }

    unsigned int answer(TestComponent& component, std::string const& uid, std::string const& call)
    {
        Failure const failure = m_failures(uid, call);
        m_hasFailed |= failure != NONE;
        // Recorded before the failure is carried out, because an exception or a crash leaves this
        // function at once.
        m_lives[uid].report(call, failure != NONE);
        // The farewell comes before the failure, so a component that fails to go has still logged
        // and called the others.
        if (call == "destroy" || call == "delete")
            takeLeave(component);
        switch (failure) {
        case EXCEPTION:
            throw Exception(8, "Broken");
        case NUMBER:
            throw 9;
        case CODE:
            return 7;
        case CRASH:
            Win32VBailOut(ERR_INVALID_ADDRESS);
            break;
        case NONE:
            break;
        }
        // One further step is enough: the end of output is reported at the first executeNext().
        return call == "executeNext" ? ERR_END_OF_OUTPUT : 0;
    }

    /// A component that goes may still log, and tell all others that it can find.
    void takeLeave(TestComponent& component)
    {
        component.logInfo("Goodbye");
        ArrayList<void*> others;
        // Goes through the ports by number, from service to pipeline, and gathers all that are
        // still to be found.
        for (int port = UQCOMPONENTPORT_SERVICE; port <= UQCOMPONENTPORT_PIPELINE; ++port)
            component.context().queryInterfaces(UQComponentPorttag(port), UQPROTOCOL_IFACE, FI_UQDOCUMENT, others);
        for (void* other : others)
            static_cast<UQDocument*>(other)->abort_document();
    }

    Failures m_failures;
    Listening m_listening;
    TestComponents m_components;
    std::map<std::string, Life> m_lives;
    std::string m_wrongs;
    bool m_hasFailed = false;
    bool m_isNoticed = false;
    bool m_hasThrown = false;
};

TEST(PipelineRules, HoldWhateverFails)
{
    for (std::string const& component : COMPONENTS) {
        for (std::string const& call : CALLS) {
            for (Failure const failure : {CODE, EXCEPTION, NUMBER}) {
                // Makes 6 components by 14 calls by 3 failures by 3 kinds of listening, 756
                // conversions in all.
                for (Listening const listening : {NOBODY, THE_HOST, A_COMPONENT}) {
                    SCOPED_TRACE(component + "." + call + " " + std::to_string(failure) + " " + std::to_string(listening));
                    Conversion const conversion(
                        [&](std::string const& uid, std::string const& name) { return uid == component && name == call ? failure : NONE; },
                        listening);
                    EXPECT_EQ(conversion.wrongs(), "");
                    // These calls have no result for the pipeline to see, so a mere code goes
                    // unnoticed, while an exception from them must be noticed.
                    bool const returnsNothing = call == "abort" || call == "detach" || call == "destroy";
                    bool const isTooLate = call == "delete" || call == "hear";
                    // The failure may not have happened at all, for instance when "hear" is chosen
                    // and nobody listens; then nothing has to be noticed.
                    if (conversion.hasFailed() && !isTooLate && !(returnsNothing && failure == CODE)) {
                        EXPECT_TRUE(conversion.isNoticed());
                    }
                }
            }
        }
    }
}

TEST(PipelineRules, HoldWhereverAComponentCrashes)
{
    for (std::string const& component : COMPONENTS) {
        // The step after a crash ends what the crash has left open. After executeNext() this host takes none.
        for (char const* call : {"create", "attach", "beginExecute", "executeFirst", "endExecute", "detach", "destroy"}) {
            SCOPED_TRACE(component + "." + call);
            auto const failures
                = [&](std::string const& uid, std::string const& name) { return uid == component && name == call ? CRASH : NONE; };
            Conversion const conversion(failures, NOBODY);
            EXPECT_EQ(conversion.wrongs(), "");
            // Holds both ways: a crash must be noticed, and without one there must be no error.
            EXPECT_EQ(conversion.isNoticed(), conversion.hasFailed());
        }
    }
}

TEST(PipelineRules, HoldWhenManyThingsFail)
{
    // The fixed seed makes all 500 conversions repeatable.
    std::minstd_rand random(1);
    for (int i = 0; i < 500; ++i) {
        SCOPED_TRACE(i);
        // One call in 16 draws a failure, and a quarter of these draws gives NONE, so about 3
        // calls in 64 fail.
        auto const failures = [&](std::string const&, std::string const&) { return random() % 16 ? NONE : Failure(random() % 4); };
        EXPECT_EQ(Conversion(failures, Listening(i % 3)).wrongs(), "");
    }
}

}
