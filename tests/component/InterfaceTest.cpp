/*
 * Checks the texts that Interface makes of a port, a protocol, a format number and the required
 * flag. Tables pair each combination with the description or class name expected, including
 * numbers without a name, which must give a fallback text or null rather than fail.
 */
#include "rq_core/component/Interface.h"

#include "rq_core/component/InterfaceNames.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

using namespace qel;

TEST(Interface, PrintsWhatItConnects)
{
    struct {
        Interface interface;
        std::string text;
    } const cases[] = {
        {Interface(UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, FI_UQVECT, true), "sink - iface - FI_UQVECT (required)"},
        {Interface(UQCOMPONENTPORT_SERVICE, UQPROTOCOL_ANY, 6012, false), "service - any - Unknown FI (6012) (optional)"},
        {Interface(), "unknown - unknown - Unknown FI (1999) (optional)"},
    };
    for (auto const& c : cases) {
        EXPECT_EQ(textOf(c.interface.toString()), c.text);
        // toString(false) leaves out the last bracket. The search runs from the end because an
        // unknown format has a bracket of its own: "service - any - Unknown FI (6012) (optional)"
        // must keep "(6012)".
        EXPECT_EQ(textOf(c.interface.toString(false)), c.text.substr(0, c.text.rfind(" (")));
        EXPECT_EQ(textOf(Interface(c.interface).toString()), c.text);
        // equals() is expected to deny even a copy that prints the same text.
        EXPECT_FALSE(Interface(c.interface).equals(c.interface));
    }
}

TEST(Interface, KnowsItsClass)
{
    // With the iface protocol the format decides, and a format may have a name but no class, as
    // FI_UQRICHTEXT shows. The stream, chunker and tree protocols give a handle type with format
    // 0.
    struct {
        UQProtocoltag protocol;
        unsigned int formatId;
        char const* className;
    } const cases[] = {
        {UQPROTOCOL_IFACE, FI_UQACTIVECOMPONENT, "iface/UQActiveComponent.h"},
        {UQPROTOCOL_IFACE, FI_UQEMAILHEADERSECTION, "iface/UQChunkerSection.h"},
        {UQPROTOCOL_IFACE, FI_UQRICHTEXT, nullptr},
        {UQPROTOCOL_IFACE, 5999, nullptr},
        {UQPROTOCOL_IFACE, 6012, nullptr},
        {UQPROTOCOL_IFACE, 6050, nullptr},
        {UQPROTOCOL_STREAMOUTPUT, 0, "HIOFILE"},
        {UQPROTOCOL_CHUNKER, 0, "HCHUNKER"},
        {UQPROTOCOL_CHUNKERSO, 0, "HPROC"},
        {UQPROTOCOL_XTREECONSUMER, 0, "HXDOCUMENT"},
        {UQPROTOCOL_DUSMAVELBINARY, FI_UQVECT, nullptr},
        {UQProtocoltag(0), FI_UQVECT, nullptr},
    };
    for (auto const& c : cases)
        EXPECT_STREQ(Interface(UQCOMPONENTPORT_SOURCE, c.protocol, c.formatId, false).interfaceClassName(), c.className) << c.formatId;
}

TEST(Interface, NamesFormats)
{
    EXPECT_STREQ(Interface::formatIdToString(FI_UQRICHTEXT), "FI_UQRICHTEXT");
    for (unsigned int const unnamed : {0u, 5999u, 6012u, 6050u, ~0u})
        EXPECT_EQ(Interface::formatIdToString(unnamed), nullptr) << unnamed;
}
