/*
 * Checks how a component description is filled, guarded and handed on as a plain record. A
 * ComponentInfoImpl takes declarations only between beginSetup and endSetup and shows its lists
 * only afterwards; the helpers run through that order or turn the finished lists into text. Other
 * tests rebuild a description from its record, follow it to the procedures that make and delete
 * components, and pin the order of the virtual operations.
 */
#include "rq_core/component/ComponentInfoImpl.h"

#include "rq_core/component/Component.h"
#include "rq_core/component/Interface.h"
#include "rq_core/component/InterfaceNames.h"
#include "rq_core/component/Parameter.h"
#include "util/Slots.h"
#include "util/Texts.h"
#include "util/Throws.h"

using namespace qel;

namespace {

// Answers a declaration or endSetup that comes before beginSetup; the next text answers those
// calls, and beginSetup too, once endSetup has run.
constexpr char const* NOT_BEGUN = "beginSetup has not been called";
constexpr char const* SET_UP = "ComponentInfoImpl has already been set up";

/// All declarations, a line each.
std::string declarationsOf(ComponentInfo const& info)
{
    // Parameters come first, then offers, then references, whatever the order of the add calls, so
    // an expected text must be sorted that way.
    std::string text;
    for (Parameter const* parameter : *info.parameters())
        text += textOf(Parameter(*parameter).toString()) + " '" + textOf(parameter->name().toString()) + "'\n";
    for (auto const* list : {info.interfaces(), info.references()}) {
        for (Interface const* interface : *list)
            text += textOf(Interface(*interface).toString()) + "\n";
    }
    return text;
}

// One interface is the least that endSetup demands, so this alone makes a description complete.
void addOneInterface(ComponentInfoImpl& info)
{
    info.addInterface(UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, FI_UQDOCUMENT);
}

void setUp(ComponentInfoImpl& info)
{
    info.beginSetup();
    addOneInterface(info);
    info.endSetup();
}

/// What the procedures of a description were given.
struct Calls {
    std::string made;
    std::string deleted;
    // The address that make returned last, for remove to compare.
    void* component = nullptr;

    // The description calls its procedures as plain functions, so this one is static and finds its
    // Calls object through userData.
    static void* make(char const* uid, void* userData, void* context)
    {
        auto* const calls = static_cast<Calls*>(userData);
        // Appended and not assigned, so that a second call for one creation would show as
        // "uiduid".
        calls->made += uid;
        calls->component = context; // any address will do
        return calls->component;
    }
    static void remove(void* component, char const* uid, void* userData)
    {
        auto* const calls = static_cast<Calls*>(userData);
        EXPECT_EQ(component, calls->component);
        calls->deleted += uid;
    }
};

}

TEST(ComponentInfoImpl, KeepsWhatIsDeclared)
{
    // The entries differ in the last flag alone. Both are kept and both print as optional, so the
    // flag of the first is dropped.
    Interface const interfaces[] = {
        {UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, FI_UQVECT, true}, // offers are never required
        {UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, FI_UQVECT, false},
    };
    Interface const references[] = {
        {UQCOMPONENTPORT_SOURCE, UQPROTOCOL_IFACE, FI_UQDOCUMENT, true},
        {UQCOMPONENTPORT_SERVICE, UQPROTOCOL_ANY, 0, false},
    };
    Parameter const parameters[] = {{1, UQOPTIONTYPE_STRING, true, "a"}, {2, UQOPTIONTYPE_BOOLEAN, false, "b"}};

    // Besides small letters and digits, this uid holds a colon, a capital, a hyphen and an
    // underscore, all of which endSetup accepts.
    ComponentInfoImpl info("test:Aa-0_9", "name", "description", "1.0", "company");
    info.beginSetup();
    info.addInterfaces(interfaces, 2);
    // A count of 0 adds nothing, and neither does the negative count below, where the list is
    // null.
    info.addInterfaces(interfaces, 0);
    info.addInterfaces(nullptr, -1);
    info.addReferences(references, 2);
    // One reference may be declared as required and again as optional. Duplicates are not merged;
    // the same goes for the two parameters with id 3.
    info.addRequiredReference(UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, FI_UQTEXT);
    info.addOptionalReference(UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, FI_UQTEXT);
    info.addParameters(parameters, 2);
    info.addRequiredParameter(3, UQOPTIONTYPE_INTEGER, "c");
    info.addOptionalParameter(3, UQOPTIONTYPE_INTEGER, units(u"d"));
    info.endSetup();

    // Known ids print by name, such as 2 as VMROPT_FALLBACKFORMAT, while format 0 has none and
    // prints with its number.
    EXPECT_EQ(declarationsOf(info),
        "string VMROPT_EX_OUTPUTCHARACTERSET (required) 'a'\n"
        "boolean VMROPT_FALLBACKFORMAT (optional) 'b'\n"
        "integer VMROPT_EX_TEMPLATE (required) 'c'\n"
        "integer VMROPT_EX_TEMPLATE (optional) 'd'\n"
        "sink - iface - FI_UQVECT (optional)\n"
        "sink - iface - FI_UQVECT (optional)\n"
        "source - iface - FI_UQDOCUMENT (required)\n"
        "service - any - Unknown FI (0) (optional)\n"
        "sink - iface - FI_UQTEXT (required)\n"
        "sink - iface - FI_UQTEXT (optional)\n");

    // What a host makes of the record is the same again.
    ComponentInfoImpl const copy(info.toStruct());
    EXPECT_TRUE(copy.identifier().equals(info.identifier()));
    EXPECT_EQ(declarationsOf(copy), declarationsOf(info));
}

// A description passes through three states without a way back: untouched, open for declarations,
// and set up. Code 18 marks each call that does not fit the current state.
TEST(ComponentInfoImpl, RefusesCallsOutOfOrder)
{
    ComponentInfoImpl info("uid", "", "", "1", "c");
    expectException(18, NOT_BEGUN, [&] { addOneInterface(info); });
    expectException(18, NOT_BEGUN, [&] { info.endSetup(); });
    info.beginSetup();
    expectException(18, "beginSetup has already been called", [&] { info.beginSetup(); });
    expectException(18, "ComponentInfoImpl must be set up before parameters() is called", [&] { info.parameters(); });
    expectException(18, "ComponentInfoImpl must be set up before interfaces() is called", [&] { info.interfaces(); });
    expectException(18, "ComponentInfoImpl must be set up before references() is called", [&] { info.references(); });
    // The message names parameters() because toStruct asks for that list first, and the refusal
    // comes from there.
    expectException(18, "ComponentInfoImpl must be set up before parameters() is called", [&] { info.toStruct(); });
    addOneInterface(info);
    info.endSetup();
    expectException(18, SET_UP, [&] { info.beginSetup(); });
    expectException(18, SET_UP, [&] { info.addOptionalParameter(1, UQOPTIONTYPE_STRING, ""); });
    expectException(18, SET_UP, [&] { info.endSetup(); });
}

TEST(ComponentInfoImpl, ChecksWhatPeopleNeed)
{
    // The message tells which check fails first. The order is uid, its characters, version,
    // company, interface: the first case lacks everything and hears only about the uid.
    struct {
        char const* uid;
        char const* version;
        char const* company;
        bool hasInterface;
        char const* message;
    } const cases[] = {
        {"", "", "", false, "ComponentInfo requires a valid uid"},
        {"a.b", "", "", false, "ComponentInfo uid must consist only of characters a..z and 0..9"},
        {"a b", "1", "c", true, "ComponentInfo uid must consist only of characters a..z and 0..9"},
        {"\xE9", "1", "c", true, "ComponentInfo uid must consist only of characters a..z and 0..9"},
        {"a", "", "", false, "ComponentInfo requires a valid version string"},
        {"a", "1", "", false, "ComponentInfo requires a valid company string"},
        {"a", "1", "c", false, "ComponentInfo requires at least one interface"},
    };
    for (auto const& c : cases) {
        ComponentInfoImpl info(c.uid, "", "", c.version, c.company);
        info.beginSetup();
        // A reference does not stand in for an interface: the last case has this one and is still
        // refused.
        info.addRequiredReference(UQCOMPONENTPORT_SOURCE, UQPROTOCOL_IFACE, FI_UQDOCUMENT);
        if (c.hasInterface)
            addOneInterface(info);
        expectException(15, c.message, [&] { info.endSetup(); });
        // The declarations stand in spite of that.
        EXPECT_EQ(info.references()->length(), 1);
        // A refused endSetup closes the description all the same, so it can neither be mended nor
        // tried again.
        expectException(18, SET_UP, [&] { info.endSetup(); });
    }
}

TEST(ComponentInfoImpl, MakesComponentsThroughItsProcedures)
{
    struct NoContext : ComponentContext {
        // The function must return a reference and there is no log to refer to, so it throws. The
        // procedures of Calls use nothing but the address of the context.
        ComponentLog& log() override { throw 1; }
        bool queryInterfaces(UQComponentPorttag, UQProtocoltag, unsigned int, ArrayList<void*>&) override { return false; }
        UQParameters* parameters() override { return nullptr; }
    } context;
    Calls calls;
    ComponentInfoImpl info("uid", "", "", "1", "c", Calls::make, Calls::remove, &calls);
    setUp(info);

    // A record leads back to the description that made it.
    ComponentInfoImpl copy(info.toStruct());
    // Two records away from the original, this description must still reach Calls::make with the
    // same uid and user data.
    ComponentInfoImpl copyOfCopy(copy.toStruct());
    for (ComponentInfo* each : {static_cast<ComponentInfo*>(&info), static_cast<ComponentInfo*>(&copyOfCopy)}) {
        // Both texts grow with each call, so they start empty for each description.
        calls.made = calls.deleted = "";
        Component* const component = each->createInstance(context);
        EXPECT_EQ(component, calls.component);
        EXPECT_EQ(calls.made, "uid");
        each->deleteInstance(*component);
        EXPECT_EQ(calls.deleted, "uid");
    }

    // Built without arguments, a description is a base for subclasses: what was neither passed in
    // nor overridden throws 18 and names both remedies.
    ComponentInfoImpl bare;
    expectException(
        18, "ComponentInfoImpl subclasses must pass in an identifier or override the identifier() method", [&] { bare.identifier(); });
    expectException(18,
        "ComponentInfoImpl instances must pass in a CREATECOMPONENTINSTANCEPROC or override the createInstance() method in a subclass",
        [&] { bare.createInstance(context); });
    // deleteInstance takes a reference, so info has to make a component first. Calls::make
    // allocates nothing, so nothing is left to free when bare refuses.
    expectException(18,
        "ComponentInfoImpl instances must pass in a DELETECOMPONENTINSTANCEPROC or override the deleteInstance() method in a subclass",
        [&] { bare.deleteInstance(*info.createInstance(context)); });
}

TEST(ComponentInfoImpl, MakesOneRecord)
{
    ComponentInfoImpl info("uid", "", "", "1", "c");
    setUp(info);
    UQCOMPONENTINFOtag const& record = info.toStruct();
    // The record is made once; a reference to it stays good over later calls.
    EXPECT_EQ(&info.toStruct(), &record);
    // An empty list is a null pointer with a count of 0, so readers must go by the count.
    EXPECT_EQ(record.parameters, nullptr);
    EXPECT_EQ(record.parameterCount, 0u);
    EXPECT_EQ(record.interfaceCount, 1u);
    EXPECT_EQ(record.interfaces[0].isRequired, 0);
}

TEST(ComponentInfoImpl, KeepsTheOrderOfItsOperations)
{
    // The six operations fill slots 0 to 5 without a gap. Callers compiled elsewhere rely on these
    // positions, so a new operation must not come between them.
    EXPECT_EQ(slotOf(&ComponentInfoImpl::identifier), 0u);
    EXPECT_EQ(slotOf(&ComponentInfoImpl::createInstance), 1u);
    EXPECT_EQ(slotOf(&ComponentInfoImpl::deleteInstance), 2u);
    EXPECT_EQ(slotOf(&ComponentInfoImpl::parameters), 3u);
    EXPECT_EQ(slotOf(&ComponentInfoImpl::interfaces), 4u);
    EXPECT_EQ(slotOf(&ComponentInfoImpl::references), 5u);
}
