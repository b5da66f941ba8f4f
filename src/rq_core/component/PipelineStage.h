#pragma once

#include "rq_core/component/CompoundComponent.h"

namespace qel {

class Pipeline;

/// The components at one place between the source and the sink of a pipeline: see Pipeline.
class PipelineStage : public CompoundComponent {
public:
    /// Both must outlive the stage.
    PipelineStage(Pipeline& pipeline, ComponentLog& log);
    ~PipelineStage() override;

    ComponentContext& context() override;

private:
    class PipelineStageContext : public ComponentContext {
    public:
        PipelineStageContext(PipelineStage& stage, ComponentLog& log)
            : m_stage(&stage)
            , m_log(&log)
        {
        }

        ComponentLog& log() override { return *m_log; }
        bool queryInterfaces(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found) override;
        UQParameters* parameters() override;

    private:
        PipelineStage* m_stage;
        ComponentLog* m_log;
    };

    Pipeline* m_pipeline;
    std::unique_ptr<PipelineStageContext> m_context;
};

}
