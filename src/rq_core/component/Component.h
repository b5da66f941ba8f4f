#pragma once

#include "rq_core/iface/SharedEnums.h"

namespace qel {

template<typename T>
class ArrayList;
class ComponentContext;
class ComponentInfo;
class ComponentLog;
class UQParameters;

/// A part of a conversion, such as a reader or a writer. To write one, derive from ComponentImpl.
///
/// A component is created and attached, begins and ends each step of the work, and is detached and destroyed. Calls that return a code
/// return 0 when they succeed. The ComponentInfo that made the component deletes it.
class Component {
public:
    virtual ComponentInfo& componentInfo() = 0;
    virtual ComponentContext& context() = 0;
    /// Publishes the interfaces of the component.
    virtual unsigned int create() = 0;
    /// Finds the interfaces of other components: by now all have published theirs.
    virtual unsigned int attach() = 0;
    /// A declared parameter has a new value. Before create() this is called for every declared option, whether it has a value or not.
    virtual unsigned int parameterChanged(unsigned int id) = 0;
    virtual unsigned int beginExecute(bool isFirstStep) = 0;
    /// A code from here is only logged, and the step counts as done. To report that it has failed, throw an Exception, for instance
    /// when a file can't be flushed.
    virtual unsigned int endExecute() = 0;
    /// The work ends here, finished or not.
    virtual void abort() = 0;
    virtual void detach() = 0;
    virtual void destroy() = 0;
    /// Appends the component's own interface that matches all three, and returns whether there is one.
    virtual bool queryInterfaces(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found) = 0;

protected:
    ~Component() = default;
};

/// What a component can reach of the pipeline that it works in. The context outlives the component.
class ComponentContext {
public:
    virtual ComponentLog& log() = 0;
    /// Appends the matching interfaces of the other components, and except on SOURCE and SINK also the component's own. Each is a pointer
    /// to the class that `formatId` stands for.
    virtual bool queryInterfaces(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found) = 0;
    virtual UQParameters* parameters() = 0;
    virtual ~ComponentContext() = default;
};

}
