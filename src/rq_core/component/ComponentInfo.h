#pragma once

namespace qel {

template<typename T>
class Array;
class Component;
class ComponentContext;
class Identifier;
class Interface;
class Parameter;

/// Describes a kind of component and makes components of it, which it must outlive. To write one, use ComponentInfoImpl.
class ComponentInfo {
public:
    virtual Identifier const& identifier() const = 0;
    /// Returns null when no component can be made. Delete the component with deleteInstance().
    virtual Component* createInstance(ComponentContext& context) = 0;
    virtual void deleteInstance(Component& component) = 0;

    // What components of this kind declare. A list can be null: then there is nothing in it.

    /// The parameters that they read.
    virtual Array<Parameter const*> const* parameters() const = 0;
    /// The interfaces that they offer.
    virtual Array<Interface const*> const* interfaces() const = 0;
    /// The interfaces of other components that they use.
    virtual Array<Interface const*> const* references() const = 0;

protected:
    ~ComponentInfo() = default;
};

}
