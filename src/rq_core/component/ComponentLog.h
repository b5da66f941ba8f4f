#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/util/Log.h"

namespace qel {

class Component;

/// The log of a pipeline. Messages can name the component that they come from, and some functions report where a component doesn't do what
/// its description declares.
class ComponentLog : public Log {
public:
    using Log::logError;
    using Log::logInfo;
    using Log::logWarning;

    virtual void logInfo(Component& component, char const* text) = 0;
    virtual void logInfo(Component& component, unsigned short const* text) = 0;
    virtual void logWarning(Component& component, char const* text) = 0;
    virtual void logWarning(Component& component, unsigned short const* text) = 0;
    virtual void logError(Component& component, char const* text) = 0;
    virtual void logError(Component& component, unsigned short const* text) = 0;
    virtual void logError(Component& component, Exception& exception) = 0;

    /// No other component offers an interface that this one requires.
    virtual void logMissingInterface(Component& component, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId) = 0;
    /// The component publishes an interface that its description doesn't declare.
    virtual void logUndeclaredInterface(Component& component, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId) = 0;
    /// The component looks for an interface that its description doesn't declare.
    virtual void logUndeclaredReference(Component& component, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId) = 0;
    virtual void logMissingParameter(Component& component, unsigned int id) = 0;
    virtual void logUndeclaredParameter(Component& component, unsigned int id) = 0;
    virtual void logInvalidParameter(Component& component, unsigned int id, char const* reason) = 0;

protected:
    ~ComponentLog() = default;
};

}
