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

/// Several components that act as one: each call goes to all of them, in the order in which they were added. The compound is also its own
/// description, which declares what those of its children declare. Failures are logged in the name of the child.
///
/// The stages of a pipeline are compounds. Others can be put into them:
///
///     #include "rq_core/component/Pipeline.h"
///
///     CompoundComponent writers(pipeline.sinkStage().context());
///     writers.addComponent(page); // a ComponentInfo
///     writers.addComponent(images);
///     pipeline.sinkStage().addNewComponent(writers);
///     ...
///     pipeline.destroy(); // before `writers` goes: otherwise its components are never detached
///
/// When a description makes the compound in its createInstance(), the compound must override componentInfo() and return that description.
/// Otherwise nobody deletes it.
class CompoundComponent : public Object, public Component, public ComponentInfo {
public:
    /// For subclasses that override context().
    CompoundComponent();
    /// The children get this context. It must outlive the compound.
    explicit CompoundComponent(ComponentContext& context);
    CompoundComponent(CompoundComponent const&) = delete;
    CompoundComponent& operator=(CompoundComponent const&) = delete;
    /// Subclasses that override context() must call release() in their destructors, before their context is gone.
    ~CompoundComponent() override;

    String const& toString() const override;

    /// Makes a component and adds it. Throws after create().
    virtual void addComponent(ComponentInfo& info);

    Identifier const& identifier() const override { return m_identifier; }
    /// Throws: a compound is not made by its description.
    Component* createInstance(ComponentContext& context) override;
    /// Deletes all children, whatever the argument is. If one throws, the others are deleted before the exception goes on.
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
    /// After create() it finds only what the children had published by then.
    bool queryInterfaces(UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId, ArrayList<void*>& found) override;

    /// Adds a component that is there already; its description will delete it. Call this before create(): later ones are never created.
    void addNewComponent(Component& component);
    /// Adds a compound. It stays the caller's, who may delete it before this one.
    void addNewComponent(CompoundComponent& compound);
    /// Does what endExecute() does, but only logs what goes wrong: for use after another failure.
    void endAfterFailure();
    unsigned int state() const { return m_state; }
    ArrayList<COMPONENTTRACKtag*> const& children() const { return m_children; }

    // These don't throw, even if the log does: callers go on with their cleaning up.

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
    // What the children declare, without repetitions. Made when it is asked for.
    mutable Declarations<Parameter> m_parameters;
    mutable Declarations<Interface> m_interfaces;
    mutable Declarations<Interface> m_references;
    /// What the children offered when they were created.
    DwordHashMap<ArrayList<void*>*> m_offered;
    unsigned int m_state = COMPONENTSTATE_NEW;
    mutable String m_text;
    /// Which child reads which parameter: pairs of the parameter's id and the child's place, sorted.
    std::vector<std::pair<unsigned int, int>> m_readers;
    unsigned long long m_readersChanges = 0; ///< those of all compounds, when m_readers was made
    /// The compound that this one was added to.
    CompoundComponent* m_parent = nullptr;
    /// The children whose m_parent this is.
    std::vector<CompoundComponent*> m_compounds;
};

}
