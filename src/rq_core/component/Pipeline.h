#pragma once

#include "rq_core/component/PipelineLog.h"
#include "rq_core/component/PipelineStage.h"
#include "rq_core/util/ParameterMap.h"

class UQActiveComponent;

namespace qel {

/// Runs components as one conversion. Those that read the document are in the source stage, those that write it in the sink stage. Between
/// them there can be adapter stages, which turn the calls of one interface into those of another, and beside them services for all.
///
///     #include "rq_core/component/ParameterNames.h"
///     #include "rq_core/component/Pipeline.h"
///
///     Pipeline pipeline;
///     pipeline.sourceStage().addComponent(reader); // a ComponentInfo of your own or from the ComponentRegistry
///     pipeline.sinkStage().addComponent(writer);
///     pipeline.parameters().set(VMROPT_GRAPHIC_WIDTH, 640);
///     unsigned int code = pipeline.create();
///     if (code == 0)
///         code = pipeline.executeFirst();
///     while (code == 0)
///         code = pipeline.executeNext();
///     // ERR_END_OF_OUTPUT: all went well. With any other code pipeline.log().text() says why at its end.
///
/// The component that publishes a UQActiveComponent on UQCOMPONENTPORT_PIPELINE does the work, step by step. A component is made when it is
/// added. Its description must outlive the pipeline; the registry deletes its descriptions when the runtime stops.
///
/// Failures are logged. When a component throws an Exception, the pipeline returns its code; anything else goes on to the caller. What
/// endExecute() returns is only logged. One thread at a time.
///
/// A component that crashes bails out to the caller, see Win32VSetUnixSignalHandlers() in bail_out.h. After that executeFirst() can begin
/// the next document, but the crash may have left the heap locked: end the process soon. Crashes in abort(), detach() and destroy() are
/// only logged, so that all components have their turn.
class Pipeline : public Object2, public ParametersListener {
public:
    Pipeline();
    Pipeline(Pipeline const&) = delete;
    Pipeline& operator=(Pipeline const&) = delete;
    ~Pipeline() override;

    /// Lists the stages.
    String const& toString() const override;

    /// Throws after create(), as adding a component to a stage does.
    virtual void addServiceComponent(ComponentInfo& info);
    /// Tells the components that declare the parameter. parameters() calls this when a value is set.
    unsigned int parameterChanged(unsigned int id, UQParameters& parameters) override;

    PipelineStage& sourceStage() { return *m_sourceStage; }
    /// The stages from 0 to 100 are made when they are asked for, each with those before it. Don't ask for a new one after create(): every
    /// later step then fails with code 147.
    PipelineStage& adapterStageAt(int n);
    PipelineStage& sinkStage() { return *m_sinkStage; }
    ParameterMap& parameters() { return *m_parameters; }
    /// Listeners must outlive the pipeline, since components may log until they are deleted. What a listener throws ends the document: a
    /// TextLog throws when the disk is full. Failures are logged in 8 bits, which a TextLog or an OutputStreamLog doesn't write: listen
    /// with a SimpleLog, and give them its text.
    PipelineLog& log() { return m_log; }

    /// Chooses the component that does the work, when several could. `info` must stay until create() has run.
    void setActiveComponent(ComponentInfo& info) { m_activeComponentUID = info.identifier().uid(); }

    /// Can be called only once, even if it fails. Throws when there is no component to do the work.
    unsigned int create();
    /// Does the first step. Called again, it starts the work anew.
    unsigned int executeFirst();
    /// Does the next step. Returns ERR_END_OF_OUTPUT when there is none.
    unsigned int executeNext();
    /// Stops the work on the document. Make a new pipeline for the next document.
    void abort();
    /// Tells the component that does the work that the file it reads is gone.
    void abortFileHandle();
    void destroy();

    // How components find each other. When several stages have an answer, the one closest to the sink comes first.

    /// The next stage towards the source, or null.
    PipelineStage* sourceStageFor(PipelineStage const& stage) const { return neighbour(stage, -1); }
    /// The next stage towards the sink, or null.
    PipelineStage* sinkStageFor(PipelineStage const& stage) const { return neighbour(stage, 1); }
    /// An interface that a component of any stage has published on UQCOMPONENTPORT_PIPELINE, or null.
    void* queryPipelineInterface(UQProtocoltag protocol, unsigned int formatId);
    bool queryPipelineInterfaces(UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found);
    /// An interface that a service has published, or null.
    void* queryServiceInterface(UQProtocoltag protocol, unsigned int formatId);
    /// Null when no component of the stage has this uid.
    Component* queryComponent(PipelineStage& stage, char const* uid);
    /// Looks in all stages, but not among the services.
    Component* queryComponent(char const* uid);

    // create(), executeFirst() and executeNext() call these.

    /// Tells the components of all options that they declare, set or not.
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
    /// Published by components.
    ArrayList<void*> m_logListeners;
    bool m_isCreated = false;
    bool m_isStarted = false;
    bool m_isFinished = false;
};

}
