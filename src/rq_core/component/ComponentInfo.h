#pragma once

namespace qel {

template<typename T>
class Array;
class Component;
class ComponentContext;
class Identifier;
class Interface;
class Parameter;

/// What is known of a kind of component before there is one: who it is, what it reads, offers and needs, and how it is made. It must
/// outlive its components. Never delete through it.
class ComponentInfo {
public:
    virtual Identifier const& identifier() const = 0;
    /// The component goes back through deleteInstance(). Null when there can't be one.
    virtual Component* createInstance(ComponentContext& context) = 0;
    virtual void deleteInstance(Component& component) = 0;

    // Null is none.

    virtual Array<Parameter const*> const* parameters() const = 0;
    /// What it offers.
    virtual Array<Interface const*> const* interfaces() const = 0;
    /// What it needs of others.
    virtual Array<Interface const*> const* references() const = 0;

protected:
    ~ComponentInfo() = default;
};

}
