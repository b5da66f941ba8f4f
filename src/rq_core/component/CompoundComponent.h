#pragma once

#include "rq_core/component/Component.h"
#include "rq_core/component/ComponentInfo.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/DwordHashMap.h"
#include "rq_core/util/Identifier.h"

#include <memory>
#include <vector>

namespace qel {

enum ComponentState : unsigned int {
    COMPONENTSTATE_NEW = 0,
    COMPONENTSTATE_CREATED = 1,
    COMPONENTSTATE_ATTACHED = 2, ///< also between two steps
    COMPONENTSTATE_EXECUTING = 3,
    COMPONENTSTATE_ABORTED = 4,
    COMPONENTSTATE_DETACHED = 5,
    COMPONENTSTATE_DESTROYED = 6,
};

/// A child of a compound. The component's own description deletes it.
struct COMPONENTTRACKtag {
    Component* component;
    unsigned int state;
};

/// Several components that live as one: each call reaches all of them, in the order in which they were added. It is also its own
/// description: it declares and offers what its children do. What goes wrong is logged for the child that it went wrong in.
class CompoundComponent : public Object, public Component, public ComponentInfo {
public:
    /// For subclasses with a context() of their own.
    CompoundComponent();
    /// The children's context.
    explicit CompoundComponent(ComponentContext& context);
    CompoundComponent(CompoundComponent const&) = delete;
    CompoundComponent& operator=(CompoundComponent const&) = delete;
    /// Subclasses with a context() of their own call release() in their destructors, while they still have one.
    ~CompoundComponent() override;

    String const& toString() const override;

    /// Makes a component and takes it in. Only before create().
    virtual void addComponent(ComponentInfo& info);

    Identifier const& identifier() const override { return m_identifier; }
    /// Throws: there is no other compound like this one.
    Component* createInstance(ComponentContext& context) override;
    /// Deletes all children, whatever the argument is. The first exception is thrown when they are gone.
    void deleteInstance(Component& component) override;
    Array<Parameter const*> const* parameters() const override;
    Array<Interface const*> const* interfaces() const override;
    Array<Interface const*> const* references() const override;

    ComponentInfo& componentInfo() override { return *this; }
    ComponentContext& context() override;
    unsigned int create() override;
    unsigned int attach() override;
    unsigned int parameterChanged(unsigned int id) override;
    unsigned int beginExecute(bool isFirstStep) override;
    unsigned int endExecute() override;
    void abort() override;
    void detach() override;
    void destroy() override;
    /// After create() it answers with what the children offered then, without asking them again.
    bool queryInterfaces(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found) override;

    /// Takes in a component that its description deletes. One that comes after create() is never created.
    void addNewComponent(Component& component);
    /// The same for a compound, which may get more children: this one declares what they declare, too. It stays the caller's.
    void addNewComponent(CompoundComponent& compound);
    /// endExecute() where something failed already: what else goes wrong is only logged.
    void endAfterFailure();
    unsigned int state() const { return m_state; }
    ArrayList<COMPONENTTRACKtag*> const& children() const { return m_children; }

    // These never throw: a log that fails must not hide what is being logged, nor stop the cleaning up.

    void logComponentError(Component& child, unsigned int code, char const* operation);
    void logComponentException(Component& child, Exception& exception, char const* operation);
    void logComponentUnknownException(Component& child, char const* operation);

protected:
    /// Destroys and deletes the children.
    void release() noexcept;

private:
    template<typename Declaration>
    struct Declarations {
        std::unique_ptr<Array<Declaration const*>> list;
        unsigned long long changes = 0; ///< those of all compounds, when the list was made
    };

    template<typename Call, typename Undo>
    unsigned int advance(ComponentState next, char const* operation, Call call, Undo undo);
    void retreat(ComponentState next, char const* operation, void (Component::*call)());
    unsigned int endChild(COMPONENTTRACKtag& child);
    template<typename Call>
    unsigned int callChild(Component& child, char const* operation, Call call);
    void logCaught(Component& child, char const* operation);
    void collectInterfaces();
    int findReader(unsigned int id, int firstChild);
    void collectReaders();
    void forgetInterfaces();
    void forget(CompoundComponent& compound) noexcept;

    ComponentContext* m_context = nullptr;
    StaticIdentifier m_identifier;
    ArrayList<COMPONENTTRACKtag*> m_children;
    // What the children declare, each thing once; made when somebody asks.
    mutable Declarations<Parameter> m_parameters;
    mutable Declarations<Interface> m_interfaces;
    mutable Declarations<Interface> m_references;
    /// What the children offered when they were created.
    DwordHashMap<ArrayList<void*>*> m_offered;
    unsigned int m_state = COMPONENTSTATE_NEW;
    mutable String m_text;
    /// The id of every declared parameter with the place of the child that declares it, in this order. Made when one changes.
    std::vector<std::pair<unsigned int, int>> m_readers;
    unsigned long long m_readersChanges = 0;
    /// The compound that has this one as a child, and declares what it declares.
    CompoundComponent* m_parent = nullptr;
    /// The children that have this one as their parent.
    std::vector<CompoundComponent*> m_compounds;
};

}
