#include "rq_core/component/ComponentImpl.h"
#include "rq_core/component/ComponentInfoImpl.h"
#include "rq_core/component/InterfaceNames.h"
#include "rq_core/iface/UQActiveComponent.h"
// Not used here: these headers must compile without run-time types, too.
#include "rq_core/io/CSSWriter.h"
#include "rq_core/io/StreamAdapters.h"

// A component library that is compiled without run-time types. Its component works alone and is done at once.

namespace {

class Worker : public qel::ComponentImpl, public UQActiveComponent {
public:
    using ComponentImpl::ComponentImpl;

    unsigned int create() override
    {
        return publishInterface<UQActiveComponent>(UQCOMPONENTPORT_PIPELINE, UQPROTOCOL_IFACE, FI_UQACTIVECOMPONENT, this);
    }
    unsigned int executeFirst() override { return qel::ERR_END_OF_OUTPUT; }
    unsigned int executeNext() override { return qel::ERR_END_OF_OUTPUT; }
    unsigned int abortFileHandle() override { return 0; }
};

class WorkerInfo : public qel::ComponentInfoImpl {
public:
    WorkerInfo()
        : ComponentInfoImpl("untyped", "", "", "1", "Tests")
    {
        beginSetup();
        addInterface(UQCOMPONENTPORT_PIPELINE, UQPROTOCOL_IFACE, FI_UQACTIVECOMPONENT);
        endSetup();
    }
    qel::Component* createInstance(qel::ComponentContext& context) override { return new Worker(*this, context); }
    void deleteInstance(qel::Component& component) override { delete static_cast<Worker*>(&component); }
};

}

UQCOMPONENTINFOtag const* UQGetComponentInfo(unsigned int index)
{
    static WorkerInfo s_worker;
    return index == 0 ? &s_worker.toStruct() : nullptr;
}
