#pragma once

#include "rq_core/component/PipelineLog.h"
#include "rq_core/component/PipelineStage.h"
#include "rq_core/util/ParameterMap.h"

class UQActiveComponent;

namespace qel {

/// A conversion: components that feed one another, from the source stage through adapter stages to the sink stage, and services that all
/// of them may use.
///
///     Pipeline pipeline;
///     pipeline.sourceStage().addComponent(reader);
///     pipeline.sinkStage().addComponent(writer);
///     pipeline.parameters().set(VMROPT_GRAPHIC_WIDTH, 640);
///     unsigned int code = pipeline.create();
///     if (code == 0)
///         code = pipeline.executeFirst();
///     while (code == 0)
///         code = pipeline.executeNext();
///     // ERR_END_OF_OUTPUT is the good end
///
/// Components are made when they are added, and their descriptions must outlive the pipeline; the registry's go when the runtime stops.
/// The component that offers a UQActiveComponent on its pipeline port does the work, step by step. Whatever fails leaves an error in the
/// log. An Exception of a component comes back as its code, and whatever else one throws goes on to the host. One thread at a time.
class Pipeline : public Object2, public ParametersListener {
public:
    Pipeline();
    Pipeline(Pipeline const&) = delete;
    Pipeline& operator=(Pipeline const&) = delete;
    ~Pipeline() override;

    /// The stages, each with its components.
    String const& toString() const override;

    /// Only before create(), as for every stage.
    virtual void addServiceComponent(ComponentInfo& info);
    /// Tells the components that read the parameter. The parameter map calls it.
    unsigned int parameterChanged(unsigned int id, UQParameters& parameters) override;

    PipelineStage& sourceStage() { return *m_sourceStage; }
    /// Made when it is asked for, together with those before it; 0 to 100. After create() ask only for those that are there: with a new
    /// stage no step begins any more.
    PipelineStage& adapterStageAt(int n);
    PipelineStage& sinkStage() { return *m_sinkStage; }
    ParameterMap& parameters() { return *m_parameters; }
    /// Its listeners must outlive the pipeline: components log to the very end. What goes wrong is told in 8 bits, which a TextLog or an
    /// OutputStreamLog doesn't write: see Log.
    PipelineLog& log() { return m_log; }

    /// Says who does the work, when several could. The uid must stay until create() has run.
    void setActiveComponent(ComponentInfo& info) { m_activeComponentUID = info.identifier().uid(); }

    /// Only once, also when it fails. Throws when nobody can do the work.
    unsigned int create();
    /// The first step, or the first again.
    unsigned int executeFirst();
    /// The next step. After the last one it returns ERR_END_OF_OUTPUT.
    unsigned int executeNext();
    void abort();
    /// Tells the active component that the file it reads has gone.
    void abortFileHandle();
    void destroy();

    // What the components of a stage find of others. The side of the sink comes first.

    /// The next stage towards the source, or null.
    PipelineStage* sourceStageFor(PipelineStage const& stage) const { return neighbour(stage, -1); }
    /// The next stage towards the sink, or null.
    PipelineStage* sinkStageFor(PipelineStage const& stage) const { return neighbour(stage, 1); }
    /// An interface that a stage offers on its pipeline port, or null.
    void* queryPipelineInterface(UQProtocoltag protocol, unsigned int formatId);
    bool queryPipelineInterfaces(UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found);
    /// An interface that a service offers, or null.
    void* queryServiceInterface(UQProtocoltag protocol, unsigned int formatId);
    Component* queryComponent(PipelineStage& stage, char const* uid);
    /// Services are not searched.
    Component* queryComponent(char const* uid);

    // What create() and the steps are made of.

    /// Tells every component of the parameters that it declares, set or not, so that it can read them.
    unsigned int notifyOptionValues();
    unsigned int notifyOptionValues(CompoundComponent& component);
    unsigned int beginExecute(bool isFirstStep);
    unsigned int endExecute();

private:
    class PipelineServicesContext : public ComponentContext {
    public:
        PipelineServicesContext(Pipeline& pipeline, ComponentLog& log)
            : m_pipeline(&pipeline)
            , m_log(&log)
        {
        }

        ComponentLog& log() override { return *m_log; }
        bool queryInterfaces(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found) override;
        UQParameters* parameters() override { return m_pipeline->m_parameters; }

    private:
        Pipeline* m_pipeline;
        ComponentLog* m_log;
    };

    enum Direction { DOWNSTREAM, UPSTREAM };

    int stageCount() const { return m_adapterStages.size() + 2; }
    PipelineStage* stageAt(int place) const;
    PipelineStage* neighbour(PipelineStage const& stage, int distance) const;
    bool queryStages(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found);

    template<typename Visit>
    unsigned int fromSource(Visit visit);
    template<typename Visit>
    void fromSink(Direction adapters, Visit visit);
    template<typename Work>
    unsigned int guarded(char const* operation, Work work);
    unsigned int createStages();
    unsigned int attachStages();
    unsigned int step(bool isFirst);
    void endAfterFailure();
    void destroyStages(Direction adapters);
    UQActiveComponent* findActiveComponent();
    void attachLogListeners();
    void removeLogListeners();

    // The stages log and read parameters while they go, so the destructor deletes them before the fields below them.
    std::unique_ptr<PipelineStage> m_sourceStage;
    ArrayList<PipelineStage*> m_adapterStages;
    std::unique_ptr<PipelineStage> m_sinkStage;
    std::unique_ptr<PipelineServicesContext> m_servicesContext;
    std::unique_ptr<CompoundComponent> m_services;
    char const* m_activeComponentUID = nullptr;
    UQActiveComponent* m_activeComponent = nullptr;
    ParameterMap m_parameterMap;
    /// The one in use.
    ParameterMap* m_parameters = &m_parameterMap;
    PipelineLog m_log;
    /// Those of components.
    ArrayList<void*> m_logListeners;
    bool m_isCreated = false;
    bool m_isStarted = false;
    bool m_isFinished = false;
};

}
