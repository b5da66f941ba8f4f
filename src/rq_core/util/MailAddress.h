#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/util/WString.h"

namespace qel {

/// A mail address: a mailbox and a domain, perhaps with the name of whoever reads it. When it is not valid, all its texts are empty
/// but those that were given one by one.
class MailAddress {
public:
    /// Reads what stands in a mail header: `"Sales Team" <box@host>`, with escapes and (comments), which are dropped. Quotes and
    /// comments that don't end throw; other text, a list of addresses too, is not valid.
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
    /// Takes the parts as they are.
    MailAddress(WString const& displayName, WString const& mailbox, WString const& domain);
    MailAddress(unsigned short const* displayName, unsigned short const* mailbox, unsigned short const* domain)
        : MailAddress(WString(displayName), WString(mailbox), WString(domain))
    {
    }

    bool isValid() const { return m_mailbox.length() > 0; }
    /// The same mailbox in the same domain, whose case doesn't matter; nor do the display names.
    bool equals(MailAddress const& other) const;
    /// The case of the mailbox doesn't matter either.
    bool equalsIgnoreCase(MailAddress const& other) const;

    /// For a mail header: `"Sales Team" <box@host>`. Like address(), always one line, if it is encoded properly: the low bytes that
    /// toString() gives can be line ends again, that of U+010D for one.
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
