#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/util/WString.h"

namespace qel {

/// A mail address: a mailbox and a domain, and perhaps a name to show.
///
///     MailAddress const address(WString("\"Sales Team\" <box@host>"));
///     address.displayName(); // Sales Team
///
/// If an address is not valid, fullForm() and address() are empty, and so are the parts that should have come out of the text.
class MailAddress {
public:
    /// Reads what stands in a mail header: `"Sales Team" <box@host>`, with escapes and (comments), which are dropped, as are words behind
    /// the address. Of a list it reads the first address, which must stand in "<" and ">". Without these, all words before the "@" make the
    /// mailbox: `Ann Lee box@host` is AnnLeebox@host. Quotes and comments that don't end throw; text without an address is not valid.
    /// Encoded names (`=?UTF-8?B?...?=`) stay as they are.
    MailAddress(WString const& text);
    MailAddress(unsigned short const* text)
        : MailAddress(WString(text))
    {
    }
    /// The given display name stands in for the one in the text.
    MailAddress(WString const& displayName, WString const& text);
    MailAddress(unsigned short const* displayName, unsigned short const* text)
        : MailAddress(WString(displayName), WString(text))
    {
    }
    /// Takes the parts as they are: an empty domain is valid, and `x>, <evil@y` adds a recipient. If the domain comes from others, let the
    /// first constructor read the address.
    MailAddress(WString const& displayName, WString const& mailbox, WString const& domain);
    MailAddress(unsigned short const* displayName, unsigned short const* mailbox, unsigned short const* domain)
        : MailAddress(WString(displayName), WString(mailbox), WString(domain))
    {
    }

    bool isValid() const { return m_mailbox.length() > 0; }
    /// Whether mailbox and domain are the same. The case of the domain doesn't matter, nor do display names.
    bool equals(MailAddress const& other) const;
    /// As equals(), but the case of the mailbox doesn't matter.
    bool equalsIgnoreCase(MailAddress const& other) const;

    /// For a mail header: `"Sales Team" <box@host>`. Like address() it never holds a line end. Send it as UTF-8, see appendDecoded() in
    /// outgoing_text.h, or encode the name yourself. Don't send its toString(): that has "?" for all characters beyond Latin-1.
    WString const& fullForm() const { return m_fullForm; }
    /// `box@host`, the mailbox in quotes if it needs them.
    WString const& address() const { return m_address; }
    WString const& displayName() const { return m_displayName; }
    WString const& mailbox() const { return m_mailbox; }
    WString const& domain() const { return m_domain; }

private:
    // The steps of the constructors.
    void parseAddress(WString const& text);
    static void parseAddressAtoms(WString const& text, ArrayList<WString*>& atoms);
    static void flushAtom(WString& atom, ArrayList<WString*>& atoms);
    void constructAddress();

    WString m_fullForm;
    WString m_address;
    WString m_displayName;
    WString m_mailbox;
    WString m_domain;
};

}
