#include "rq_core/component/Pipeline.h"

#include "rq_core/component/InterfaceNames.h"
#include "rq_core/component/Parameter.h"
#include "rq_core/iface/UQActiveComponent.h"
#include "rq_core/io/Closing.h"

#include <cassert>

namespace qel {

namespace {

/// The highest byte of a parameter's number when it belongs to the framework. All others are options.
constexpr unsigned int FRAMEWORK_PARAMETER = 0x1C;

}

Pipeline::Pipeline()
{
    m_sourceStage = std::make_unique<PipelineStage>(*this, m_log);
    m_sinkStage = std::make_unique<PipelineStage>(*this, m_log);
}

Pipeline::~Pipeline()
{
    quietly([this] {
        if (m_isCreated)
            destroy();
        else
            destroyStages(UPSTREAM);
        // reset() and remove() take the stage out of the pipeline first: components may search the other stages while they are deleted.
        m_sourceStage.reset();
        while (m_adapterStages.size() > 0)
            delete m_adapterStages.remove(0);
        m_sinkStage.reset();
        m_services.reset();
    });
}

String const& Pipeline::toString() const
{
    String& text = getToStringBuf().append("PIPELINE:\n--------------------\n");
    for (int i = 0; i < stageCount(); ++i) {
        if (i == 0)
            text.append("SOURCE: ");
        else if (i == stageCount() - 1)
            text.append("SINK: ");
        else
            text.append("ADAPTER ").appendInteger(i).append(": ");
        PipelineStage const* const stage = stageAt(i);
        text.append(stage ? stage->toString() : "(NONE)");
    }
    return text;
}

void Pipeline::addServiceComponent(ComponentInfo& info)
{
    if (!m_services) {
        if (m_sourceStage->state() != COMPONENTSTATE_NEW)
            throw IllegalStateException("Components may only be added to a new CompoundComponent");
        m_servicesContext = std::make_unique<PipelineServicesContext>(*this, m_log);
        m_services = std::make_unique<CompoundComponent>(*m_servicesContext);
    }
    m_services->addComponent(info);
}

/// Visits the stages from the source to the sink. Stops at the first code that isn't 0, and returns it.
template<typename Visit>
unsigned int Pipeline::fromSource(Visit visit)
{
    unsigned int code = 0;
    for (int i = 0; code == 0 && i < stageCount(); ++i)
        code = visit(*stageAt(i));
    return code;
}

/// Visits the sink, the adapters in the given direction, the source and the services.
template<typename Visit>
void Pipeline::fromSink(Direction adapters, Visit visit)
{
    visit(*m_sinkStage);
    int const count = m_adapterStages.size();
    for (int i = 0; i < count; ++i)
        visit(*m_adapterStages.get(adapters == UPSTREAM ? count - 1 - i : i));
    visit(*m_sourceStage);
    if (m_services)
        visit(*m_services);
}

/// Runs `work` and logs its failure, unless it was logged already. An Exception becomes its code, others go on to the caller.
template<typename Work>
unsigned int Pipeline::guarded(char const* operation, Work work)
{
    // Most components log their failures themselves. This shows whether one has.
    unsigned int const errors = m_log.errorCount();
    try {
        unsigned int const code = work();
        if (isFailure(code) && m_log.errorCount() == errors)
            quietly([&] { m_log.logError(String("Error ").appendInteger(code).append(" returned by ").append(operation).value()); });
        return code;
    } catch (Exception& e) {
        quietly([&] { m_log.logError(e); });
        return e.code() == 0 ? ERR_FAILED : e.code();
    } catch (std::exception const& e) {
        quietly([&] { m_log.logError(String("Unknown exception in ").append(operation).append(": ").append(e.what()).value()); });
        throw;
    } catch (...) {
        quietly([&] { m_log.logError(String("Unknown exception in ").append(operation).value()); });
        throw;
    }
}

unsigned int Pipeline::create()
{
    if (m_isCreated)
        throw Exception(ERR_FAILED, "Pipeline has already been created");
    removeLogListeners();
    unsigned int code = guarded("Pipeline::create()", [this] { return createStages(); });
    if (code == 0) {
        m_activeComponent = findActiveComponent();
        code = guarded("Pipeline::create()", [this] { return attachStages(); });
    }
    if (code != 0) {
        destroyStages(DOWNSTREAM);
        return code;
    }
    m_parameters->addListener(*this, false);
    m_isCreated = true;
    m_isStarted = m_isFinished = false;
    return 0;
}

unsigned int Pipeline::createStages()
{
    attachLogListeners();
    ArrayList<unsigned int> ids;
    m_parameters->enumerateParameters(ids);
    for (unsigned int const id : ids) {
        if (unsigned int const code = parameterChanged(id, *m_parameters))
            return code;
    }
    unsigned int code = notifyOptionValues();
    if (code == 0 && m_services)
        code = m_services->create();
    if (code == 0)
        code = fromSource([](PipelineStage& stage) { return stage.create(); });
    if (code == 0)
        attachLogListeners(); // most components publish theirs in create()
    return code;
}

unsigned int Pipeline::attachStages()
{
    if (m_services)
        m_services->attach(); // without its result: if it fails, the first step does, too
    return fromSource([](PipelineStage& stage) { return stage.attach(); });
}

UQActiveComponent* Pipeline::findActiveComponent()
{
    void* interface = nullptr;
    if (!m_activeComponentUID) {
        interface = queryPipelineInterface(UQPROTOCOL_IFACE, FI_UQACTIVECOMPONENT);
    } else if (Component* const component = queryComponent(m_activeComponentUID)) {
        ArrayList<void*> found;
        if (component->queryInterfaces(UQCOMPONENTPORT_PIPELINE, UQPROTOCOL_IFACE, FI_UQACTIVECOMPONENT, found))
            interface = found.get(0);
    }
    if (!interface)
        throw Exception(ERR_FAILED, "Active component not found in pipeline");
    return static_cast<UQActiveComponent*>(interface);
}

/// Adds the listeners that components have published since the last call.
void Pipeline::attachLogListeners()
{
    ArrayList<void*> offered;
    queryPipelineInterfaces(UQPROTOCOL_IFACE, FI_UQLOGLISTENER, offered);
    for (void* const listener : offered) {
        if (m_logListeners.indexOf(listener) >= 0)
            continue;
        m_logListeners.add(listener);
        m_log.addLogListener(*static_cast<Log*>(listener));
    }
}

void Pipeline::removeLogListeners()
{
    for (void* const listener : m_logListeners)
        m_log.removeLogListener(*static_cast<Log*>(listener));
    m_logListeners.clear();
}

unsigned int Pipeline::notifyOptionValues()
{
    if (m_services)
        notifyOptionValues(*m_services);
    return fromSource([this](PipelineStage& stage) { return notifyOptionValues(stage); });
}

unsigned int Pipeline::notifyOptionValues(CompoundComponent& component)
{
    unsigned int result = 0;
    for (int i = 0;; ++i) {
        // Asked for each time: in parameterChanged() a component may add others, and then the list is a new one.
        Array<Parameter const*> const* const parameters = component.parameters();
        if (!parameters || i >= parameters->length())
            return result;
        unsigned int const id = parameters->get(i)->id();
        unsigned int const code = id >> 24 == FRAMEWORK_PARAMETER ? 0 : component.parameterChanged(id);
        if (result == 0)
            result = code;
    }
}

unsigned int Pipeline::parameterChanged(unsigned int id, UQParameters&)
{
    unsigned int result = 0;
    auto const notify = [&](CompoundComponent& component) {
        unsigned int const code = component.parameterChanged(id);
        if (result == 0)
            result = code;
        return 0u;
    };
    fromSource(notify);
    if (m_services)
        notify(*m_services);
    return result;
}

unsigned int Pipeline::executeFirst()
{
    if (!m_isCreated)
        throw IllegalArgumentException("Pipeline::create() must be called before Pipeline::executeFirst()");
    endAfterFailure(); // A crash may have cut the last step off.
    m_isStarted = true;
    m_isFinished = false;
    m_log.reset();
    return step(true);
}

unsigned int Pipeline::executeNext()
{
    if (!m_isStarted)
        throw IllegalArgumentException("Pipeline::executeFirst() must be called before Pipeline::executeNext()");
    return m_isFinished ? ERR_END_OF_OUTPUT : step(false);
}

unsigned int Pipeline::step(bool isFirst)
{
    unsigned int const code = guarded(isFirst ? "Pipeline::executeFirst()" : "Pipeline::executeNext()", [=, this] {
        try {
            unsigned int result = beginExecute(isFirst);
            if (result == 0) {
                assert(m_activeComponent); // create() sets it, and after destroy() beginExecute() fails
                result = isFirst ? m_activeComponent->executeFirst() : m_activeComponent->executeNext();
                endExecute();
            }
            return result;
        } catch (...) {
            endAfterFailure();
            throw;
        }
    });
    m_isFinished = code == ERR_END_OF_OUTPUT;
    return code;
}

unsigned int Pipeline::beginExecute(bool isFirstStep)
{
    auto const begin = [isFirstStep](CompoundComponent& component) { return component.beginExecute(isFirstStep); };
    unsigned int code = m_services ? begin(*m_services) : 0;
    if (code == 0)
        code = fromSource(begin);
    if (code != 0)
        endAfterFailure();
    return code;
}

unsigned int Pipeline::endExecute()
{
    unsigned int result = 0;
    try {
        fromSink(DOWNSTREAM, [&](CompoundComponent& component) {
            unsigned int const code = component.endExecute();
            if (result == 0)
                result = code;
        });
    } catch (...) {
        // One stage failed: end the step for those that are left, then pass the exception on.
        endAfterFailure();
        throw;
    }
    return result;
}

/// Ends the step for all components that have begun it, and only logs what goes wrong.
void Pipeline::endAfterFailure()
{
    fromSink(DOWNSTREAM, [](CompoundComponent& component) { component.endAfterFailure(); });
}

void Pipeline::abort()
{
    if (!m_isCreated)
        return;
    m_parameters->removeListener(*this);
    fromSink(UPSTREAM, [](CompoundComponent& component) { component.abort(); });
}

void Pipeline::abortFileHandle()
{
    if (m_activeComponent)
        m_activeComponent->abortFileHandle();
}

void Pipeline::destroy()
{
    if (!m_isCreated)
        return;
    m_parameters->removeListener(*this);
    fromSink(UPSTREAM, [](CompoundComponent& component) { component.detach(); });
    destroyStages(UPSTREAM);
    m_isCreated = false;
}

void Pipeline::destroyStages(Direction adapters)
{
    m_activeComponent = nullptr;
    fromSink(adapters, [](CompoundComponent& component) { component.destroy(); });
    removeLogListeners();
}

}
