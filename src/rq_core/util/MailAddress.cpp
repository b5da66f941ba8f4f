/*
 * Takes mail addresses apart and puts them together again. The constructors that read a text have
 * it cut into atoms, look for the first "@", and gather the mailbox backwards and the domain
 * forwards from there. All constructors end in constructAddress(), which writes the two finished
 * forms from the parts, with quotes and escapes where needed. A text without a usable address
 * leaves the mailbox empty, and that alone marks the address as not valid.
 */
#include "rq_core/util/MailAddress.h"

#include "rq_core/util/CharTypes.h"
#include "rq_core/util/Exception.h"
#include "rq_core/util/Trimmed.h"
#include "rq_core/util/utf16_text.h"

namespace qel {

namespace {

// The text is cut into atoms: words, the contents of quotes, single special characters, and separators for blanks and comments.
constexpr char const* SEPARATOR = " ";

bool isLineEnd(unsigned short unit)
{
    return unit == '\r' || unit == '\n';
}

// The dot passes whatever its type, since it joins the words of mailboxes and domains. This
// decides both whether a mailbox needs quotes and whether a domain is valid.
bool isPlain(unsigned short unit)
{
    return unit == '.' || !hasCharType(unit, CHARTYPE_CONTROL | CHARTYPE_SPECIAL | CHARTYPE_WHITE_SPACE);
}

bool isPlain(WString const& text)
{
    return std::all_of(text.value(), text.value() + text.length(), [](unsigned short unit) { return isPlain(unit); });
}

/// Long header lines go on behind a line end and a blank. That line end is no part of the text.
WString unfolded(WString const& text)
{
    WString line;
    for (unsigned short const *c = text.value(), *end = c + text.length(); c != end; ++c) {
        // 2 for CR LF, 1 for a single CR or LF, else 0. Only the line end is skipped and the blank
        // behind it stays: "a", CR, LF, " b" becomes "a b".
        int const lineEnd = c[0] == '\r' && c[1] == '\n' ? 2 : isLineEnd(*c);
        if (lineEnd > 0 && (c[lineEnd] == ' ' || c[lineEnd] == '\t'))
            c += lineEnd;
        line.append(*c);
    }
    return line;
}

/// In a mail header a line end would begin another header.
WString onOneLine(WString text)
{
    // Works on a copy, so mailbox(), domain() and displayName() still give the parts with their
    // line ends. CR LF becomes two blanks.
    std::replace_if(text.value(), text.value() + text.length(), isLineEnd, ' ');
    return text;
}

template<typename Predicate>
void appendQuoted(WString& out, WString const& text, Predicate needsEscape)
{
    out.append('"');
    for (unsigned short const* c = text.value(); *c; ++c) {
        if (needsEscape(*c))
            out.append('\\');
        out.append(*c);
    }
    out.append('"');
}

/// The first place of the atom, or -1.
int placeOf(ArrayList<WString*> const& atoms, char const* text)
{
    // Whole atoms are compared: the "@" within a quoted "a@b" is not found.
    auto const* const place = std::find_if(atoms.begin(), atoms.end(), [=](WString const* atom) { return atom->equals(text); });
    return place == atoms.end() ? -1 : static_cast<int>(place - atoms.begin());
}

// Goes back from the "@" to the nearest "<", or to the ":" that ends the name of a group, as in
// "Team: box@host". Separators are left out. Trimming is still needed, because a second blank
// begins the next atom: two blanks before "box@host" give the atom " box".
WString mailboxBefore(int at, ArrayList<WString*> const& atoms)
{
    int begin = at;
    while (begin > 0 && !atoms.get(begin - 1)->equals("<") && !atoms.get(begin - 1)->equals(":"))
        --begin;
    WString mailbox;
    for (int i = begin; i < at; ++i) {
        if (!atoms.get(i)->equals(SEPARATOR))
            mailbox.append(*atoms.get(i));
    }
    return trimmed(mailbox);
}

/// Whether the text can stand in the brackets of a domain: "[1.2.3.4]", "[IPv6:::1]".
bool isInternetAddress(WString const& text)
{
    return std::all_of(
        text.value(), text.value() + text.length(), [](unsigned short unit) { return isPlain(unit) || unit == ':' || unit == ' '; });
}

/// Empty when it is not valid.
WString domainBehind(int at, ArrayList<WString*> const& atoms, bool inBrackets)
{
    // Joins atoms up to a separator or, in brackets, the closing ">". Between "[" and "]" the
    // wider rule of isInternetAddress() holds, so that colons may stand there. A "[" that is never
    // closed makes the domain empty.
    WString domain;
    bool inLiteral = false;
    for (int i = at + 1; i < atoms.size(); ++i) {
        WString const& atom = *atoms.get(i);
        if (inLiteral) {
            // Asked before the contents are checked, so that the "]" itself is not taken for a
            // part of them.
            inLiteral = !atom.equals("]");
            if (inLiteral && !isInternetAddress(atom))
                return WString();
        } else if (atom.equals(SEPARATOR) || (inBrackets && atom.equals(">"))) {
            break;
        } else if (atom.equals("[")) {
            inLiteral = true;
        } else if (!isPlain(atom)) {
            return WString();
        }
        domain.append(atom);
    }
    return inLiteral ? WString() : trimmed(domain);
}

}

MailAddress::MailAddress(WString const& text)
{
    parseAddress(text);
    constructAddress();
}

MailAddress::MailAddress(WString const& displayName, WString const& text)
{
    // Must come before the name is set, since parsing may store the name from the text.
    parseAddress(text);
    m_displayName = displayName;
    constructAddress();
}

MailAddress::MailAddress(WString const& displayName, WString const& mailbox, WString const& domain)
    : m_displayName(displayName)
    , m_mailbox(mailbox)
    , m_domain(domain)
{
    constructAddress();
}

bool MailAddress::equals(MailAddress const& other) const
{
    return m_mailbox.equals(other.m_mailbox) && m_domain.equalsIgnoreCase(other.m_domain);
}

bool MailAddress::equalsIgnoreCase(MailAddress const& other) const
{
    return m_mailbox.equalsIgnoreCase(other.m_mailbox) && m_domain.equalsIgnoreCase(other.m_domain);
}

void MailAddress::parseAddress(WString const& text)
{
    OwningList<WString> atoms;
    parseAddressAtoms(text, atoms);
    int const at = placeOf(atoms, "@");
    if (at < 0)
        return;
    // Only a "<" before the "@" encloses the address; one further back is ignored.
    int const bracket = placeOf(atoms, "<");
    bool const inBrackets = bracket >= 0 && bracket < at;
    WString mailbox = mailboxBefore(at, atoms);
    WString domain = domainBehind(at, atoms, inBrackets);
    if (mailbox.length() == 0 || domain.length() == 0)
        return;
    // Nothing is stored until both parts are there, because isValid() asks for the mailbox alone.
    m_mailbox = std::move(mailbox);
    m_domain = std::move(domain);
    if (!inBrackets)
        return;
    // Here the separators are kept, unlike in the mailbox: the atoms "Sales", " ", "Team", " "
    // give "Sales Team".
    WString displayName;
    for (int i = 0; i < bracket; ++i)
        displayName.append(*atoms.get(i));
    m_displayName = trimmed(displayName);
}

// Goes through the text once, with flags for escapes, quotes, blanks and nested comments. `"Sales
// Team" <box@host>` becomes the atoms "Sales Team", " ", "<", "box", "@", "host", ">". The quotes
// themselves are dropped, so later steps see only their contents.
void MailAddress::parseAddressAtoms(WString const& text, ArrayList<WString*>& atoms)
{
    WString const line = unfolded(text);
    WString atom;
    bool escaped = false;
    bool inQuotes = false;
    bool afterWhiteSpace = false;
    int commentDepth = 0;
    auto const add = [&](WString const& whole) { addOwned(atoms, std::make_unique<WString>(whole)); };
    for (unsigned short const* c = line.value(); *c; ++c) {
        // Tested before anything else, so that an escaped quote becomes text and doesn't end the
        // quotes.
        if (escaped) {
            atom.append(*c);
            escaped = false;
        } else if (*c == '\\') {
            escaped = true;
        } else if (inQuotes) {
            inQuotes = *c != '"';
            if (inQuotes)
                atom.append(*c);
            else
                flushAtom(atom, atoms);
        } else if (commentDepth > 0) {
            // Comments may be nested: "(a (b) c)" counts 1, 2, 1, 0, and only the last bracket
            // ends it. The whole comment leaves one separator.
            commentDepth += (*c == '(') - (*c == ')');
            if (commentDepth == 0)
                add(SEPARATOR);
        } else if (isWhiteSpace(*c)) {
            // Of several blanks the first separates; the others begin the next atom, so that a display name keeps them.
            if (!afterWhiteSpace)
                flushAtom(atom, atoms);
            else if (!isLineEnd(*c))
                atom.append(*c);
            afterWhiteSpace = true;
        } else {
            // The separator waits until something other than a blank follows, so blanks at the end
            // add none.
            if (afterWhiteSpace)
                add(SEPARATOR);
            afterWhiteSpace = false;
            if (!hasCharType(*c, CHARTYPE_SPECIAL)) {
                atom.append(*c);
                continue;
            }
            // A special character ends the word before it: at the "@" of "box@host", "box" is
            // stored first.
            flushAtom(atom, atoms);
            if (*c == '"')
                inQuotes = true;
            else if (*c == '(')
                commentDepth = 1;
            else
                add(WString::valueOf(*c));
        }
    }
    // Blanks at the end are no atom.
    if (!afterWhiteSpace || trimmed(atom).length() > 0)
        flushAtom(atom, atoms);
    if (inQuotes)
        throw Exception(ERR_INVALID_ARGUMENT, "Address ended unexpectedly in quotes");
    if (commentDepth > 0)
        throw Exception(ERR_INVALID_ARGUMENT, "Address ended unexpectedly in comment");
}

// Callers build the next atom in the same variable, so this relies on a WString being empty after
// its text was moved out. Empty atoms are not stored; two special characters in a row have nothing
// between them.
void MailAddress::flushAtom(WString& atom, ArrayList<WString*>& atoms)
{
    if (atom.length() > 0)
        addOwned(atoms, std::make_unique<WString>(std::move(atom)));
}

// Appends to empty members, so it may run only once per object. The address comes first because
// the full form contains it.
void MailAddress::constructAddress()
{
    if (!isValid())
        return;
    WString const mailbox = onOneLine(m_mailbox);
    // A mailbox with a blank goes into quotes: "ann lee" at "host" becomes `"ann lee"@host`.
    // Blanks need no escape there, other characters that aren't plain get one.
    if (isPlain(mailbox))
        m_address = mailbox;
    else
        appendQuoted(m_address, mailbox, [](unsigned short unit) { return unit != ' ' && !isPlain(unit); });
    m_address.append('@').append(onOneLine(m_domain));
    if (m_displayName.length() > 0) {
        // The name is always quoted, so just the quote and the backslash need an escape: `Al "Bo"`
        // becomes `"Al \"Bo\""`.
        appendQuoted(m_fullForm, onOneLine(m_displayName), [](unsigned short unit) { return unit == '"' || unit == '\\'; });
        m_fullForm.append(' ');
    }
    m_fullForm.append('<').append(m_address).append('>');
}

}
