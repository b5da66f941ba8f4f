#include "rq_core/util/MailAddress.h"

#include "util/Texts.h"
#include "util/Throws.h"

using qel::MailAddress;
using qel::WString;

TEST(MailAddress, ReadsHeaders)
{
    struct {
        char16_t const* text;
        char16_t const* displayName;
        char16_t const* mailbox;
        char16_t const* domain;
    } const cases[] = {
        {u"Sales Team <box@host>", u"Sales Team", u"box", u"host"},
        {uR"("Sales \"A\" Team" <box@host>)", u"Sales \"A\" Team", u"box", u"host"}, {u"<box@host>", u"", u"box", u"host"},
        {u"first.last@a.b (Sales (A) Team)", u"", u"first.last", u"a.b"}, {uR"("two \\ words"@host)", u"", uR"(two \ words)", u"host"},
        {u"Sales: <box@host", u"Sales:", u"box", u"host"}, {u"box@host>", u"", u"", u""}, // ">" without "<"
        {u"to:box@host", u"", u"box", u"host"}, {u"Sales Team box@host", u"", u"SalesTeambox", u"host"},
        {u"box@[1.2 .3].net", u"", u"box", u"[1.2 .3].net"}, {u"<box@[IPv6:2001:db8::1]>", u"", u"box", u"[IPv6:2001:db8::1]"},
        {u"M\u00FCller \u4E2D <\u0142@\u0142>", u"M\u00FCller \u4E2D", u"\u0142", u"\u0142"},
        // Runs of white space: two blanks stay, a tab is a blank, the end of a folded line nothing.
        {u" A  B\tC  <box@host>", u"A  B C", u"box", u"host"},
        {u"Sales\r\n Team\n\t(x)\r\n <box@host>\r\n", u"Sales Team", u"box", u"host"},
        {u"\"Sales\r\n Team\" <box@host>", u"Sales Team", u"box", u"host"}, {u"box@host\r\n", u"", u"box", u"host"},
        {u"box@host   ", u"", u"box", u"host"},
        // Not valid.
        {u"", u"", u"", u""}, {u"box", u"", u"", u""}, {u"@host", u"", u"", u""}, {u"Box <box@>", u"", u"", u""}, {u"box@", u"", u"", u""},
        {u"a@host, b@host", u"", u"", u""}, {u"a@[b, c@d", u"", u"", u""},
        {uR"(x@["]>, <all@host>, <a@["])", u"", u"", u""}, // no list in brackets
        {u"box@a b", u"", u"box", u"a"},                   // the domain ends at a blank
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(WString(units(c.text)).toString().value());
        MailAddress const address(units(c.text));
        EXPECT_EQ(textOf(address.displayName()), c.displayName);
        EXPECT_EQ(textOf(address.mailbox()), c.mailbox);
        EXPECT_EQ(textOf(address.domain()), c.domain);
        EXPECT_EQ(address.isValid(), *c.mailbox != 0);
        EXPECT_EQ(address.fullForm().length() > 0, address.isValid());
    }
    expectException(15, "Address ended unexpectedly in quotes", [] { MailAddress(WString("\"Sales <box@host>")); });
    expectException(15, "Address ended unexpectedly in comment", [] { MailAddress(WString("box@host (Sales")); });
}

TEST(MailAddress, WritesHeaders)
{
    struct {
        char16_t const* displayName;
        char16_t const* mailbox;
        char16_t const* domain;
        char16_t const* address;
        char16_t const* fullForm;
    } const cases[] = {
        {u"Sales Team", u"box", u"host", u"box@host", u"\"Sales Team\" <box@host>"},
        {nullptr, u"first.last", nullptr, u"first.last@", u"<first.last@>"},
        {uR"(a"\b)", uR"(two "words")", u"host", uR"("two \"words\""@host)", uR"("a\"\\b" <"two \"words\""@host>)"},
        {u"Sales", u"", u"host", u"", u""},
        // No text begins a header line of its own.
        {u"a\r\nBcc: b", u"c\rd", u"e\nf", u"\"c d\"@e f", u"\"a  Bcc: b\" <\"c d\"@e f>"},
    };
    for (auto const& c : cases) {
        MailAddress const address(units(c.displayName), units(c.mailbox), units(c.domain));
        EXPECT_EQ(textOf(address.address()), c.address);
        EXPECT_EQ(textOf(address.fullForm()), c.fullForm);
        EXPECT_EQ(textOf(address.mailbox()), c.mailbox);
    }
    EXPECT_EQ(textOf(MailAddress(WString("Sales"), WString("Team <box@host>")).fullForm()), u"\"Sales\" <box@host>");
    EXPECT_EQ(textOf(MailAddress(WString("Sales"), WString("box")).displayName()), u"Sales");
}

TEST(MailAddress, ComparesMailboxAndDomain)
{
    MailAddress const address(WString("Sales <box@host>"));
    struct {
        char const* other;
        bool equal;
        bool equalIgnoringCase;
    } const cases[] = {
        {"Team <box@HOST>", true, true},
        {"Box@host", false, true},
        {"box@hosts", false, false},
        {"boy@host", false, false},
    };
    for (auto const& c : cases) {
        EXPECT_EQ(address.equals(WString(c.other)), c.equal) << c.other;
        EXPECT_EQ(address.equalsIgnoreCase(WString(c.other)), c.equalIgnoringCase) << c.other;
    }
}
