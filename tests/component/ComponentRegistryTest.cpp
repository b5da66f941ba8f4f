#include "rq_core/component/ComponentRegistry.h"

#include "rq_core/io/MemoryStreams.h"
#include "rq_core/io/PrintStream.h"
#include "standins/TestComponents.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

using namespace qel;

namespace {

std::string dumpOf(ComponentRegistry& registry, bool verbose)
{
    StringOutputStream text;
    PrintStream stream(text);
    registry.write(stream, verbose);
    return textOf(text.text());
}

/// A host's own description, with as little as possible.
class BareInfo : public ComponentInfo, private Identifier {
public:
    explicit BareInfo(char const* uid)
        : m_uid(uid)
    {
    }

    Identifier const& identifier() const override { return *this; }
    Component* createInstance(ComponentContext&) override { return nullptr; }
    void deleteInstance(Component&) override { }
    Array<Parameter const*> const* parameters() const override { return nullptr; }
    Array<Interface const*> const* interfaces() const override { return nullptr; }
    Array<Interface const*> const* references() const override { return nullptr; }

private:
    char const* uid() const override { return m_uid; }
    unsigned short const* name() const override { return nullptr; }
    unsigned short const* description() const override { return nullptr; }
    unsigned short const* version() const override { return nullptr; }
    unsigned short const* company() const override { return nullptr; }
    bool equals(Identifier const&) const override { return false; }
    bool matches(Identifier const&) const override { return false; }
    WString& toString(WString& out) override { return out; }

    char const* m_uid;
};

}

TEST(ComponentRegistry, FindsComponentsByTheirUids)
{
    ComponentRegistry registry;
    EXPECT_EQ(registry.getComponentInfo("a"), nullptr);
    // Some have characters that the trie doesn't take.
    char const* const uids[] = {"a", "a_b", "a.b", "a:b", "a_", "\xC3\xA4", "a,b", "\x01"};
    std::vector<std::unique_ptr<BareInfo>> infos;
    for (int round = 0; round < 2; ++round) {
        for (char const* uid : uids)
            registry.registerComponent(*infos.emplace_back(std::make_unique<BareInfo>(uid)));
    }
    for (std::size_t i = 0; i < std::size(uids); ++i)
        EXPECT_EQ(registry.getComponentInfo(uids[i]), infos[std::size(uids) + i].get()) << uids[i];
    for (char const* uid : {"", "b", "a_c", "a.", "a:"})
        EXPECT_EQ(registry.getComponentInfo(uid), nullptr) << uid;
    EXPECT_EQ(dumpOf(registry, false), "Component Registry: 0 libraries, 8 components:\na\na_b\na.b\na:b\na_\n\xC3\xA4\na,b\n\x01\n");

    for (char const* uid : {"", static_cast<char const*>(nullptr)}) {
        BareInfo info(uid);
        expectException(15, "ComponentInfo requires a valid uid", [&] { registry.registerComponent(info); });
    }
    registry.reset();
    EXPECT_EQ(dumpOf(registry, true), "Component Registry: 0 libraries, 0 components:\n");
}

TEST(ComponentRegistry, PrintsAllThatItKnows)
{
    TestComponents components;
    TestComponentInfo& reader = components.add({.uid = "test:reader",
        .offers = {iface(UQCOMPONENTPORT_SOURCE, FI_UQTEXT)},
        .needs = {iface(UQCOMPONENTPORT_SINK, FI_UQDOCUMENT, true)},
        .reads = {{4, UQOPTIONTYPE_INTEGER, true, "width"}}});
    ComponentRegistry registry;
    auto library = std::make_unique<ComponentLibrary>(File("/lib/libvq_ab.so"));
    library->createComponent(reader.toStruct());
    EXPECT_EQ(registry.addComponentLibrary(*library.release()), 1);
    BareInfo bare("bare");
    registry.registerComponent(bare);
    EXPECT_EQ(dumpOf(registry, true),
        R"(Component Registry: 1 libraries, 2 components:
	test:reader
		Name:        Test
		Description: Does what a test wants
		Version:     1.0
		Company:     Tests
		Library:     /lib/libvq_ab.so
		Parameters:
			)"
            + textOf(reader.parameters()->get(0)->toString()) + R"(
		Interfaces:
			source - iface - FI_UQTEXT
		References:
			sink - iface - FI_UQDOCUMENT (required)
	bare
		Name:        
		Description: 
		Version:     
		Company:     
		Parameters: none
		Interfaces: none
		References: none
)");
}

TEST(ComponentRegistry, TakesLibrariesWithoutAFile)
{
    TestComponents components;
    ComponentRegistry registry;
    auto library = std::make_unique<ComponentLibrary>();
    library->createComponent(components.add({.uid = "linked:in"}).toStruct());
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(registry.addComponentLibrary(*library), 1);
    library.release();

    String error("before");
    EXPECT_EQ(registry.registerComponentLibrary(File("/missing.so"), &error), 0);
    EXPECT_STREQ(error.value(), "The component library '/missing.so' is not present.");
    EXPECT_EQ(dumpOf(registry, false), "Component Registry: 1 libraries, 1 components:\nlinked:in\n");
    EXPECT_EQ(dumpOf(registry, true).find("Library:"), std::string::npos);

    StringOutputStream file;
    registry.write(file, File("/"));
    DataBufferInputStream input(file.text().bytes(), static_cast<unsigned int>(file.text().length()));
    ComponentRegistry copy;
    copy.read(input, File("/"));
    EXPECT_EQ(dumpOf(copy, false), "Component Registry: 0 libraries, 1 components:\nlinked:in\n");
}

TEST(ComponentRegistry, KnowsLibrariesByTheirNamesOnOtherSystems)
{
    struct {
        char const* path;
        char const* windowsPath;
        char const* unixPath;
    } const cases[] = {
        {"libvq_ab.so", "vmrab.dll", "libvq_ab"},
        {"libwk_xy.so", "wkxy.dll", "libwk_xy"},
        {"vmrab.dll", "vmrab.dll", "libvq_ab"},
        {"sub/libfoo.sl", "sub\\foo.dll", "sub/libfoo"},
        {"a/b\\libvq_ab.bundle", "a\\b\\vmrab.dll", "a/b\\libvq_ab"},
        {"WKxy.dll", "WKxy.dll", "libWK_xy"},
        {"VMRab.dll", "VMRab.dll", "libvq_ab"},
        {"libVQ_ab.so", "VQ_ab.dll", "libVQ_ab"}, // only Windows names match in any case
        {"LIBfoo.so", "LIBfoo.dll", "LIBfoo"},
        {"foo.so", "foo.dll", "foo"},
        {"abc.dll", "abc.dll", "libabc"},
        {"wk.dll", "wk.dll", "libwk_"},
        {"export.dll", "export.dll", "libex_port"},
        {"sub/vmrab.dll", "sub/vmrab.dll", "sub/libvq_ab"},
        {"sub\\vmrab.dll", "sub\\vmrab.dll", "sub/libvq_ab"},
        {"a.dll/foo.dll.1", "a.dll\\foo.dll.1.dll", "a.dll/libfoo"},
        {"libvq_ab.so.1", "vmrab.so.1.dll", "liblibvq_ab.so.1"},
        {".so", ".dll", ""},
        {"", ".dll", "lib"},
    };
    for (auto const& [path, windowsPath, unixPath] : cases) {
        SCOPED_TRACE(path);
        WString form(path);
        ComponentRegistry::ConvertPathToWindows(form, form);
        EXPECT_STREQ(form.toString().value(), windowsPath);
        form = WString(path);
        ComponentRegistry::ConvertPathToUnix(form, form);
        EXPECT_STREQ(form.toString().value(), unixPath);
    }
}
