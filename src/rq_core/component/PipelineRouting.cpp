// The functions by which components of a pipeline find each other.

#include "rq_core/component/ComponentInfo.h"
#include "rq_core/component/Pipeline.h"

#include <cstring>

namespace qel {

namespace {

constexpr int LAST_ADAPTER_STAGE = 100;

bool addIfFound(void* interface, ArrayList<void*>& found)
{
    if (interface)
        found.add(interface);
    return interface;
}

}

PipelineStage& Pipeline::adapterStageAt(int n)
{
    if (n < 0 || n > LAST_ADAPTER_STAGE)
        throw IllegalArgumentException("Stage number out of reasonable range");
    while (m_adapterStages.size() <= n)
        addOwned(m_adapterStages, std::make_unique<PipelineStage>(*this, m_log));
    return *m_adapterStages.get(n);
}

/// The stages are counted from the source, at 0, to the sink. Null for other places, and for a stage that has been deleted.
PipelineStage* Pipeline::stageAt(int place) const
{
    if (place == 0)
        return m_sourceStage.get();
    if (place == stageCount() - 1)
        return m_sinkStage.get();
    return place > 0 && place < stageCount() ? m_adapterStages.get(place - 1) : nullptr;
}

PipelineStage* Pipeline::neighbour(PipelineStage const& stage, int distance) const
{
    for (int i = 0; i < stageCount(); ++i) {
        if (stageAt(i) == &stage)
            return stageAt(i + distance);
    }
    return nullptr;
}

/// Asks all stages, the sink first.
bool Pipeline::queryStages(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found)
{
    bool isAnswered = false;
    for (int i = stageCount(); i-- > 0;) {
        PipelineStage* const stage = stageAt(i);
        if (stage && stage->queryInterfaces(port, protocol, formatId, found))
            isAnswered = true;
    }
    return isAnswered;
}

void* Pipeline::queryPipelineInterface(UQProtocoltag protocol, unsigned int formatId)
{
    ArrayList<void*> found;
    for (int i = stageCount(); found.size() == 0 && i-- > 0;) {
        if (PipelineStage* const stage = stageAt(i))
            stage->queryInterfaces(UQCOMPONENTPORT_PIPELINE, protocol, formatId, found);
    }
    return found.size() > 0 ? found.get(0) : nullptr;
}

bool Pipeline::queryPipelineInterfaces(UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found)
{
    return queryStages(UQCOMPONENTPORT_PIPELINE, protocol, formatId, found);
}

void* Pipeline::queryServiceInterface(UQProtocoltag protocol, unsigned int formatId)
{
    ArrayList<void*> found;
    if (m_services)
        m_services->queryInterfaces(UQCOMPONENTPORT_SERVICE, protocol, formatId, found);
    return found.size() > 0 ? found.get(0) : nullptr;
}

Component* Pipeline::queryComponent(PipelineStage& stage, char const* uid)
{
    for (COMPONENTTRACKtag const* child : stage.children()) {
        char const* const own = child->component->componentInfo().identifier().uid();
        if (own == uid || (own && uid && std::strcmp(own, uid) == 0))
            return child->component;
    }
    return nullptr;
}

Component* Pipeline::queryComponent(char const* uid)
{
    Component* found = nullptr;
    for (int i = stageCount(); !found && i-- > 0;) {
        if (PipelineStage* const stage = stageAt(i))
            found = queryComponent(*stage, uid);
    }
    return found;
}

bool PipelineStage::PipelineStageContext::queryInterfaces(
    UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found)
{
    Pipeline& pipeline = *m_stage->m_pipeline;
    // What other stages publish towards the source is found towards the sink, and the other way round.
    auto const queryAll = [&](PipelineStage* (Pipeline::*next)(PipelineStage const&) const, UQComponentPorttag otherEnd) {
        bool isAnswered = false;
        for (PipelineStage* stage = (pipeline.*next)(*m_stage); stage; stage = (pipeline.*next)(*stage)) {
            if (stage->queryInterfaces(otherEnd, protocol, formatId, found))
                isAnswered = true;
        }
        return isAnswered;
    };
    switch (port) {
    case UQCOMPONENTPORT_SERVICE:
        return addIfFound(pipeline.queryServiceInterface(protocol, formatId), found);
    case UQCOMPONENTPORT_SERVICE_CALLER:
        return m_stage->queryInterfaces(port, protocol, formatId, found);
    case UQCOMPONENTPORT_SOURCE:
        return queryAll(&Pipeline::sourceStageFor, UQCOMPONENTPORT_SINK);
    case UQCOMPONENTPORT_SINK:
        return queryAll(&Pipeline::sinkStageFor, UQCOMPONENTPORT_SOURCE);
    case UQCOMPONENTPORT_PIPELINE:
        return pipeline.queryPipelineInterfaces(protocol, formatId, found);
    }
    return false;
}

UQParameters* PipelineStage::PipelineStageContext::parameters()
{
    return &m_stage->m_pipeline->parameters();
}

bool Pipeline::PipelineServicesContext::queryInterfaces(
    UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found)
{
    if (port == UQCOMPONENTPORT_SERVICE)
        return addIfFound(m_pipeline->queryServiceInterface(protocol, formatId), found);
    return port == UQCOMPONENTPORT_SERVICE_CALLER && m_pipeline->queryStages(port, protocol, formatId, found);
}

}
