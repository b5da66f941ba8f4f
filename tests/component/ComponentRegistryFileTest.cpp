#include "rq_core/component/ComponentRegistry.h"

#include "component/TestContext.h"
#include "io/RecordedOutput.h"
#include "io/WriteText.h"
#include "rq_core/io/BinaryInputStream.h"
#include "rq_core/io/BinaryOutputStream.h"
#include "rq_core/io/MemoryStreams.h"
#include "rq_core/io/PrintStream.h"
#include "rq_core/util/ByteOrder.h"
#include "rq_core/util/Checksum.h"
#include "rq_core/util/Utf16Literal.h"
#include "standins/TestComponents.h"
#include "util/ScratchDirectory.h"
#include "util/Texts.h"
#include "util/Throws.h"

using namespace qel;

namespace {

File const DIRECTORY("/product/lib");

std::string fileOf(ComponentRegistry& registry)
{
    RecordedOutput output;
    registry.write(output, DIRECTORY);
    EXPECT_EQ(output.blocks.size(), 1u);
    return output.text;
}

void readFile(ComponentRegistry& registry, std::string const& file)
{
    DataBufferInputStream input(reinterpret_cast<unsigned char const*>(file.data()), static_cast<unsigned int>(file.size()));
    registry.read(input, DIRECTORY);
}

std::string dumpOf(ComponentRegistry& registry)
{
    StringOutputStream text;
    PrintStream stream(text);
    registry.write(stream, true);
    return textOf(text.text());
}

/// Two libraries, neither of them there, with a component each, and one component alone.
class RegistryFileTest : public testing::Test {
protected:
    RegistryFileTest()
    {
        addLibrary("/product/lib/sub/libvq_ab.so", m_reader);
        m_registry.registerComponent(m_alone);
        addLibrary("/other/libvq_cd.so.1", m_writer);
    }

    ComponentRegistry m_registry;

private:
    void addLibrary(char const* path, TestComponentInfo& info)
    {
        auto library = std::make_unique<ComponentLibrary>(File(path));
        library->createComponent(info.toStruct());
        m_registry.addComponentLibrary(*library.release());
    }

    TestComponents m_components;
    TestComponentInfo& m_reader = m_components.add({.uid = "test:reader",
        .offers = {iface(UQCOMPONENTPORT_PIPELINE, FI_UQACTIVECOMPONENT), iface(UQCOMPONENTPORT_SOURCE, FI_UQTEXT)},
        .needs = {iface(UQCOMPONENTPORT_SINK, FI_UQDOCUMENT, true), iface(UQCOMPONENTPORT_SERVICE, FI_UQFONTMAP)},
        .reads = {{4, UQOPTIONTYPE_INTEGER, true, "width"}, {0x1C010031, UQOPTIONTYPE_WIDE_STRING, false, units(u"größe €")}}});
    TestComponentInfo& m_alone = m_components.add({.uid = "test_alone"});
    TestComponentInfo& m_writer = m_components.add({.uid = "test:writer"});
};

/// Reads the file without the help of this library.
constexpr char READER[] = R"(
import struct, sys, zlib

FIELDS = {b'REGS': 'Bt', b'COML': 'tttt', b'COMS': 'tttttIi', b'COMP': 'IiBt', b'COMI': 'iiI', b'COMR': 'iiIB', b'REGE': ''}

def take(layout):
    global at
    value, = struct.unpack_from('>' + layout, data, at)
    at += struct.calcsize('>' + layout)
    return value

def text():
    count = take('I')
    key = (count + 171) % 239
    return bytes(byte ^ (key + 83 * i) % 256 for i, byte in enumerate(take(f'{count}s'))).decode()

data = open(sys.argv[1], 'rb').read()
assert data[:32] == b'\x92Tessaludra Component Registry\x0A\x1A'
at = 32
while at < len(data):
    length, kind = take('I'), take('4s')
    end = at + length
    assert zlib.crc32(data[at - 4:end]) == struct.unpack_from('>I', data, end)[0]
    if kind in FIELDS:
        print(kind.decode(), *(text() if field == 't' else take(field) for field in FIELDS[kind]), sep=', ')
        assert at == end
    at = end + 4
)";

// These make files without the help of this library.

std::string number(unsigned int value)
{
    std::string bytes(4, 0);
    storeValue(reinterpret_cast<unsigned char*>(bytes.data()), value, std::endian::big);
    return bytes;
}

std::string text(std::string const& bytes)
{
    return number(static_cast<unsigned int>(bytes.size())) + bytes;
}

std::string checksumOf(std::string const& typeAndPayload)
{
    CRC32Checksum checksum;
    checksum.update(reinterpret_cast<unsigned char const*>(typeAndPayload.data()), static_cast<int>(typeAndPayload.size()));
    return number(checksum.value32());
}

std::string record(std::string const& type, std::string const& payload = "")
{
    return number(static_cast<unsigned int>(payload.size())) + type + payload + checksumOf(type + payload);
}

std::string const SIGNATURE = "\x92Tessaludra Component Registry\n\x1A";
std::string const HEAD = SIGNATURE + record("REGS", std::string(1, 0) + text("1.0"));
std::string const END = record("REGE");

/// A library index of -1 is none.
std::string component(std::string const& uid, int library)
{
    return record(
        "COMS", text(uid) + text("Name") + text("") + text("2") + text("Others") + number(0) + number(static_cast<unsigned>(library)));
}

std::string const OFFER = record("COMI", number(11) + number(0xF040) + number(6001));

std::string library(std::string const& path)
{
    return record("COML", text("") + text(path) + text("") + text(""));
}

/// The bytes of the first record of a type.
std::string recordOf(std::string const& file, std::string const& type)
{
    std::size_t const start = file.find(type) - 4;
    auto const length = loadValue<unsigned int>(reinterpret_cast<unsigned char const*>(file.data()) + start, std::endian::big);
    return file.substr(start, length + 12);
}

constexpr char EXPECTED[] = R"(REGS, 1, 1.0
COML, sub\vmrab.dll, sub/libvq_ab.so, sub/libvq_ab.sl, sub/libvq_ab.bundle
COML, \other\vmrcd.so.1.dll, /other/libvq_cd.so.1, /other/liblibvq_cd.so.1.sl, /other/liblibvq_cd.so.1.bundle
COMS, test:reader, Test, Does what a test wants, 1.0, Tests, 0, 0
COMP, 4, 2, 1, width
COMP, 469827633, 5, 0, größe €
COMI, 12, 61504, 6000
COMI, 10, 61504, 6005
COMR, 11, 61504, 6001, 1
COMR, 1, 61504, 6029, 0
COMS, test_alone, Test, Does what a test wants, 1.0, Tests, 0, -1
COMI, 1, 61504, 0
COMS, test:writer, Test, Does what a test wants, 1.0, Tests, 0, 1
COMI, 1, 61504, 0
REGE
)";

}

TEST_F(RegistryFileTest, IsReadByItsTables)
{
    ScratchDirectory const scratch;
    std::string const output = scratch / "output";
    std::string const file = scratch.write("compreg.bin", fileOf(m_registry));
    ASSERT_EQ(
        std::system(("PYTHONIOENCODING=utf-8 python3 " + scratch.write("reader.py", READER) + " " + file + " >" + output).c_str()), 0);
    EXPECT_EQ(::readFile(output), EXPECTED);
}

TEST_F(RegistryFileTest, GivesTheSameComponentsBack)
{
    ComponentRegistry copy;
    readFile(copy, fileOf(m_registry));
    EXPECT_EQ(dumpOf(copy), dumpOf(m_registry));
    EXPECT_EQ(fileOf(copy), fileOf(m_registry));
    for (char const* uid : {"test:reader", "test_alone", "test:writer"})
        EXPECT_STREQ(copy.getComponentInfo(uid)->identifier().uid(), uid);
}

TEST_F(RegistryFileTest, MayComeFromOtherHands)
{
    std::string const uids = recordOf(fileOf(m_registry), "COMT"); // test:reader is 0, test:writer 2
    ComponentRegistry registry;
    readFile(registry,
        HEAD + uids + library("a.so") + component("test:writer", 0) + OFFER + component("test:reader", 1) + OFFER + record("NEWS", "!")
            + library("/b.so") + component("test:more", 1) + OFFER + END + "more");
    EXPECT_EQ(dumpOf(registry).substr(0, 50), "Component Registry: 2 libraries, 3 components:\n\tte");
    EXPECT_STREQ(registry.getComponentInfo("test:reader")->identifier().uid(), "test:reader");
    EXPECT_STREQ(registry.getComponentInfo("test:writer")->identifier().uid(), "test:writer");
    EXPECT_STREQ(registry.getComponentInfo("test:more")->identifier().uid(), "test:more"); // the file's trie doesn't know it

    TestContext context;
    EXPECT_EQ(registry.getComponentInfo("test:reader")->createInstance(context), nullptr); // it came before its library
    expectException(469,
        "Component library for 'test:writer' could not be loaded. The component library '/product/lib/a.so' is not present.",
        [&] { registry.getComponentInfo("test:writer")->createInstance(context); });
}

TEST_F(RegistryFileTest, AddsNothingOlder)
{
    std::string const file = fileOf(m_registry);
    ComponentRegistry registry;
    TestComponents components;
    auto library = std::make_unique<ComponentLibrary>(File("/other/libvq_cd.so.1"));
    library->createComponent(components.add({.uid = "test:new-writer"}).toStruct());
    registry.addComponentLibrary(*library.release());
    TestComponentInfo& alone = components.add({.uid = "test_alone"});
    registry.registerComponent(alone);
    readFile(registry, file);
    EXPECT_NE(registry.getComponentInfo("test:reader"), nullptr);
    EXPECT_EQ(registry.getComponentInfo("test_alone"), &alone);
    EXPECT_EQ(registry.getComponentInfo("test:writer"), nullptr); // its library has another one now

    ComponentRegistry copy;
    readFile(copy, fileOf(registry));
    EXPECT_EQ(dumpOf(copy).substr(0, 48), "Component Registry: 2 libraries, 3 components:\n\t");
}

TEST_F(RegistryFileTest, MustBeWhole)
{
    std::string const uids = recordOf(fileOf(m_registry), "COMT");
    std::string const start = HEAD + uids;
    std::string const open = start + component("c", -1);
    struct {
        std::string file;
        unsigned int code;
        char const* message;
    } const cases[] = {
        {SIGNATURE.substr(0, 31), 9, "Component registry signature not present"},
        {std::string(32, ' '), 9, "Component registry signature not present"},
        {SIGNATURE + uids, 9, "Expected record not found"},
        {SIGNATURE + record("REGS"), 9, "Corrupt REGS record"},
        {SIGNATURE + record("REGS", std::string(1, 2) + text("1.0")), 9, "Corrupt REGS record"},
        {SIGNATURE + record("REGS", std::string(1, 0) + text("1.1")), 9, "Incompatible component registry file version"},
        {HEAD + END, 9, "Expected record not found"},
        {HEAD + record("COMT"), 1029, "Invalid IntegerTrie data in stream"},
        {start, 9, "Stream appears to be truncated"},
        {start + record("COMP"), 9, "Unexpected COMP record"},
        {start + record("COMI"), 9, "Unexpected COMI record"},
        {open + OFFER + library("a.so") + record("COMR"), 9, "Unexpected COMR record"},
        {start + record("COMS", text("c") + text("") + text("") + text("2") + text("Others") + number(0)), 9, "Corrupt COMS record"},
        {open + record("COMP", number(1) + number(1)), 9, "Corrupt COMP record"},
        {open + record("COMP", number(1) + number(1) + "!"), 9, "Component registry string is corrupt"},
        {open + record("COMI", number(1) + number(1)), 9, "Corrupt COMI record"},
        {open + record("COMR", number(1) + number(1) + number(1)), 9, "Corrupt COMR record"},
        {start + record("COML", number(16'385) + std::string(20'000, 'a')), 9, "Component registry string is corrupt"},
        {start + record("COML", number(4) + "abc"), 9, "Component registry string is corrupt"},
        {open + END, 15, "ComponentInfo requires at least one interface"},
    };
    for (auto const& [file, code, message] : cases) {
        ComponentRegistry registry;
        expectException(code, message, [&] { readFile(registry, file); });
    }
}

TEST_F(RegistryFileTest, CanHaveAnyDamage)
{
    std::string const file = fileOf(m_registry);
    int refused = 0;
    for (std::size_t i = 0; i < file.size(); ++i) {
        for (int const change : {0x01, 0x80, 0xFF}) {
            std::string damaged = file;
            damaged[i] = static_cast<char>(damaged[i] ^ change);
            // Corrects the checksums, so that the damage is only seen behind them.
            for (std::size_t start = SIGNATURE.size(); start + 12 <= damaged.size();) {
                auto const length
                    = loadValue<unsigned int>(reinterpret_cast<unsigned char const*>(damaged.data()) + start, std::endian::big);
                if (length > damaged.size() - start - 12)
                    break;
                damaged.replace(start + 8 + length, 4, checksumOf(damaged.substr(start + 4, length + 4)));
                start += length + 12;
            }
            ComponentRegistry registry;
            try {
                readFile(registry, damaged);
                registry.getComponentInfo("test:reader");
                dumpOf(registry);
            } catch (Exception const&) {
                ++refused;
            }
        }
    }
    EXPECT_GT(refused, 100);
}

TEST_F(RegistryFileTest, IsOnlyWrittenWhenItCanBeRead)
{
    /// A description that a host has registered without a check().
    class HostInfo : public ComponentInfoImpl {
    public:
        HostInfo(char const* version, std::string const& name)
            : ComponentInfoImpl("test:host", name.c_str(), "", version, "Tests")
        {
            beginSetup();
            addInterface(UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, FI_UQDOCUMENT);
            try {
                endSetup();
            } catch (IllegalArgumentException const&) {
            }
        }
    };
    struct {
        HostInfo info;
        char const* message;
    } cases[] = {
        {{"", "Name"}, "Component 'test:host' can't be stored: ComponentInfo requires a valid version string"},
        {{"1", std::string(8'193, '\xFC')}, "Component 'test:host' can't be stored: A text has more than 16384 bytes"},
    };
    for (auto& [info, message] : cases) {
        m_registry.registerComponent(info);
        RecordedOutput output;
        expectException(15, message, [&] { m_registry.write(output, DIRECTORY); });
        EXPECT_TRUE(output.blocks.empty());
    }
    HostInfo longest("1", std::string(8'192, '\xFC'));
    m_registry.registerComponent(longest);
    ComponentRegistry copy;
    readFile(copy, fileOf(m_registry));
    EXPECT_EQ(textOf(copy.getComponentInfo("test:host")->identifier().name()), std::u16string(8'192, u'\xFC'));
}

TEST(ComponentRegistry, WritesAndReadsTexts)
{
    for (int const mode : {0, 1, 2}) {
        SCOPED_TRACE(mode);
        StringOutputStream bytes;
        BinaryOutputStream output(bytes);
        ComponentRegistry::writeOString(output, mode, "abc", 2);
        ComponentRegistry::writeOString(output, mode, static_cast<char const*>(nullptr), -1);
        ComponentRegistry::writeOString(output, mode, std::string("a\0b", 3).data(), 3);
        ComponentRegistry::writeOString(output, mode, units(u"é€"), -1);
        DataBufferInputStream stored(bytes.text().bytes(), static_cast<unsigned int>(bytes.text().length()));
        BinaryInputStream input(stored);
        String text("before");
        WString wide("before");
        if (mode == 2) {
            ComponentRegistry::readOString(input, mode, text);
            EXPECT_EQ(textOf(text), "before");
            EXPECT_EQ(bytes.text().length(), 0);
            continue;
        }
        for (std::string const& expected : {std::string("ab"), std::string(), mode == 0 ? std::string("a\0b", 3) : std::string("ab")}) {
            ComponentRegistry::readOString(input, mode, text);
            EXPECT_EQ(textOf(text), expected);
        }
        ComponentRegistry::readOString(input, mode, wide);
        EXPECT_EQ(textOf(wide), u"é€");
        expectException(9, "Component registry string is corrupt", [&] { ComponentRegistry::readOString(input, mode, wide); });
        EXPECT_EQ(textOf(wide), u"é€");
    }
}
