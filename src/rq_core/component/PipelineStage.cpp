#include "rq_core/component/PipelineStage.h"

namespace qel {

PipelineStage::PipelineStage(Pipeline& pipeline, ComponentLog& log)
    : m_pipeline(&pipeline)
    , m_context(std::make_unique<PipelineStageContext>(*this, log))
{
}

PipelineStage::~PipelineStage()
{
    release();
}

ComponentContext& PipelineStage::context()
{
    return *m_context;
}

}
