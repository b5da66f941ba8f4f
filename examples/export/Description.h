#pragma once

#include "rq_core/component/ComponentInfoImpl.h"

/// Describes the components of the class T and makes them. T::declare() adds the interfaces and parameters.
template<typename T>
class Description : public qel::ComponentInfoImpl {
public:
    explicit Description(char const* uid)
        : ComponentInfoImpl(uid, uid, "", "1.0", "Example")
    {
        beginSetup();
        T::declare(*this);
        endSetup();
    }

    qel::Component* createInstance(qel::ComponentContext& context) override { return new T(*this, context); }
    void deleteInstance(qel::Component& component) override { delete static_cast<T*>(&component); }
};
