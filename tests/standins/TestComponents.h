#pragma once

#include "rq_core/component/ComponentImpl.h"
#include "rq_core/component/ComponentInfoImpl.h"
#include "rq_core/component/Interface.h"
#include "rq_core/component/InterfaceNames.h"
#include "rq_core/component/Parameter.h"
#include "rq_core/iface/UQActiveComponent.h"
#include "rq_core/iface/UQDocument.h"
#include "rq_core/program/SimpleLog.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

class TestComponent;

/// What a component does in a call. It returns a code or throws.
using Answer = std::function<unsigned int(TestComponent&)>;

inline Answer returns(unsigned int code)
{
    return [code](TestComponent&) { return code; };
}
template<typename E>
Answer throws(E exception)
{
    return [exception](TestComponent&) -> unsigned int { throw exception; };
}

inline qel::Interface iface(UQComponentPorttag port, unsigned int formatId, bool isRequired = false)
{
    return qel::Interface(port, UQPROTOCOL_IFACE, formatId, isRequired);
}

/// Describes a component in one line. It publishes all its offers in one call and binds its needs in attach().
struct TestRow {
    char const* uid;
    std::vector<qel::Interface> offers = {iface(UQCOMPONENTPORT_SERVICE, 0)}; ///< a description must offer something
    std::vector<qel::Interface> needs = {};
    std::vector<qel::Parameter> reads = {};
    /// What it does in a call, by the name of the call, from "new" to "delete". Other calls succeed; executeNext() returns
    /// ERR_END_OF_OUTPUT.
    std::map<std::string, Answer> answers = {};
    std::string publishIn = "create"; ///< "new", the name of another call, or "" for never
};

/// Makes the components of one row. Every call to them is reported, as 'uid.call'.
class TestComponentInfo : public qel::ComponentInfoImpl {
public:
    using Report = std::function<void(std::string const&)>;

    TestComponentInfo(TestRow behaviour, Report receiver)
        : ComponentInfoImpl(behaviour.uid, "Test", "Does what a test wants", "1.0", "Tests")
        , row(std::move(behaviour))
        , report(std::move(receiver))
    {
        beginSetup();
        addInterfaces(row.offers.data(), static_cast<int>(row.offers.size()));
        addReferences(row.needs.data(), static_cast<int>(row.needs.size()));
        addParameters(row.reads.data(), static_cast<int>(row.reads.size()));
        endSetup();
    }

    /// Returns null when the answer to "new" is a code.
    qel::Component* createInstance(qel::ComponentContext& context) override;
    /// Deletes the component also when the answer to "delete" throws.
    void deleteInstance(qel::Component& component) override;

    TestRow row;
    Report const report;
};

class TestComponent : public qel::ComponentImpl, public UQActiveComponent, public qel::UQDocument {
public:
    TestComponent(TestComponentInfo& info, qel::ComponentContext& context)
        : ComponentImpl(info, context)
        , m_testInfo(info)
        , m_listener(*this)
    {
    }

    unsigned int create() override { return answer("create"); }
    unsigned int attach() override { return answer("attach"); }
    unsigned int parameterChanged(unsigned int id) override { return answer("parameterChanged", "(" + std::to_string(id) + ")"); }
    unsigned int beginExecute(bool isFirstStep) override { return answer("beginExecute", isFirstStep ? "(first)" : ""); }
    unsigned int endExecute() override { return answer("endExecute"); }
    void abort() override { answer("abort"); }
    void detach() override { answer("detach"); }
    void destroy() override { answer("destroy"); }

    unsigned int executeFirst() override { return answer("executeFirst"); }
    unsigned int executeNext() override { return answer("executeNext"); }
    unsigned int abortFileHandle() override { return answer("abortFileHandle"); }

    void start_document() override { answer("start_document"); }
    void end_document() override { answer("end_document"); }
    void start_embedding(int, int, int, int, GDIRECTtag const*, unsigned int, unsigned int, unsigned int, bool) override
    {
        answer("start_embedding");
    }
    void end_embedding() override { answer("end_embedding"); }
    void start_section(unsigned int, unsigned int, unsigned int, unsigned short const*) override { answer("start_section"); }
    void start_section_data(unsigned int, unsigned int, unsigned int, unsigned short const*) override { answer("start_section_data"); }
    void end_section() override { answer("end_section"); }
    void start_page() override { answer("start_page"); }
    void end_page() override { answer("end_page"); }
    void abort_document() override { answer("abort_document"); }

    unsigned int answer(std::string const& call, std::string const& details = "")
    {
        TestRow const& row = m_testInfo.row;
        m_testInfo.report(row.uid + ("." + call) + details);
        unsigned int code = call == "executeNext" ? qel::ERR_END_OF_OUTPUT : 0;
        if (call == row.publishIn)
            code = publishAll();
        else if (call == "attach")
            code = bindAll();
        auto const own = row.answers.find(call);
        return own == row.answers.end() ? code : own->second(*this);
    }

    /// The interface that it publishes under this number.
    void* interfaceOf(unsigned int formatId)
    {
        switch (formatId) {
        case FI_UQACTIVECOMPONENT:
            return static_cast<UQActiveComponent*>(this);
        case FI_UQDOCUMENT:
            return static_cast<qel::UQDocument*>(this);
        case FI_UQLOGLISTENER:
            return static_cast<qel::Log*>(&m_listener);
        default:
            return this;
        }
    }

    using ComponentImpl::bindInterface;
    using ComponentImpl::bindParameter;
    using ComponentImpl::findDeclaredParameter;
    using ComponentImpl::publishInterface;

    /// What attach() has bound, in the order of the needs.
    std::vector<void*> bound;

private:
    /// A log listener. Each message is a call "hear" of the component.
    class Listener : public qel::SimpleLog {
    public:
        explicit Listener(TestComponent& component)
            : m_component(component)
        {
            setThreshold(UQLOGLEVEL_INFO);
        }

    private:
        using SimpleLog::writeMessage;
        void writeMessage(tagUQLOGLEVEL, char const* text, unsigned int length) override
        {
            m_component.answer("hear", "(" + std::string(text, length) + ")");
        }

        TestComponent& m_component;
    };

    unsigned int publishAll()
    {
        unsigned int result = 0;
        for (qel::Interface const& offer : m_testInfo.row.offers) {
            unsigned int const code = publishInterface(offer.port(), offer.protocol(), offer.formatId(), interfaceOf(offer.formatId()));
            result = result ? result : code;
        }
        return result;
    }
    unsigned int bindAll()
    {
        unsigned int result = 0;
        bound.clear();
        for (qel::Interface const& need : m_testInfo.row.needs) {
            unsigned int const code = bindInterface(&bound.emplace_back(), need.port(), need.protocol(), need.formatId());
            result = result ? result : code;
        }
        return result;
    }

    TestComponentInfo& m_testInfo;
    Listener m_listener;
};

inline qel::Component* TestComponentInfo::createInstance(qel::ComponentContext& context)
{
    auto component = std::make_unique<TestComponent>(*this, context);
    return component->answer("new") == 0 ? component.release() : nullptr;
}

inline void TestComponentInfo::deleteInstance(qel::Component& component)
{
    std::unique_ptr<TestComponent> const gone(&static_cast<TestComponent&>(component));
    gone->answer("delete");
}

/// The descriptions of a test, with the list of all calls to their components.
class TestComponents {
public:
    TestComponentInfo& add(TestRow row)
    {
        auto const report = [this](std::string const& call) { calls.push_back(call); };
        return *m_infos.emplace_back(std::make_unique<TestComponentInfo>(std::move(row), report));
    }

    std::vector<std::string> calls;

private:
    std::vector<std::unique_ptr<TestComponentInfo>> m_infos;
};
