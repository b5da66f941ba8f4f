#pragma once

#include "rq_core/iface/SharedEnums.h"

namespace qel {

template<typename T>
class ArrayList;
class ComponentInfo;
class ComponentLog;
class UQParameters;

/// How a component reaches the log, the parameters and the other components. It outlives the component.
class ComponentContext {
public:
    virtual ComponentLog& log() = 0;
    /// Appends the interfaces of others that match all three. Each is exactly a pointer to the class that `formatId` names.
    virtual bool queryInterfaces(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found) = 0;
    virtual UQParameters* parameters() = 0;
    virtual ~ComponentContext() = default;
};

/// A part of a conversion. Its life: create(), where it publishes what it offers; attach(), where it binds what others offer; for each
/// step beginExecute() and endExecute(); detach() and destroy(). Calls return 0 or a code. Its ComponentInfo deletes it.
class Component {
public:
    virtual ComponentInfo& componentInfo() = 0;
    virtual ComponentContext& context() = 0;
    virtual unsigned int create() = 0;
    virtual unsigned int attach() = 0;
    /// Also comes before create().
    virtual unsigned int parameterChanged(unsigned int id) = 0;
    virtual unsigned int beginExecute(bool isFirstStep) = 0;
    virtual unsigned int endExecute() = 0;
    /// The work ends here, finished or not.
    virtual void abort() = 0;
    virtual void detach() = 0;
    virtual void destroy() = 0;
    /// Appends its own interface that matches all three, if there is one, and says so.
    virtual bool queryInterfaces(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found) = 0;

protected:
    ~Component() = default;
};

}
