#pragma once

#include "rq_core/iface/SharedRecords.h"
#include "rq_core/util/WString.h"

#include <memory>

namespace qel {

/// What a component or a library is called: a uid for programs and four texts for people.
class Identifier {
public:
    // Any text may be null, which counts as empty when identifiers are compared.
    virtual char const* uid() const = 0;
    virtual unsigned short const* name() const = 0;
    virtual unsigned short const* description() const = 0;
    virtual unsigned short const* version() const = 0;
    virtual unsigned short const* company() const = 0;
    virtual bool equals(Identifier const& other) const = 0;
    /// Whether all five texts fit the five of `pattern`, which may hold "*" and "?" (see matchesWildcards). A null text fits nothing.
    virtual bool matches(Identifier const& pattern) const = 0;
    /// Appends the uid to `out` and returns it.
    virtual WString& toString(WString& out) = 0;
    virtual ~Identifier() = default;
};

/// An identifier with its own copies of the texts, none of them null. It never changes: any number of threads may read it.
class StaticIdentifier : public Identifier {
public:
    // Null gives an empty text; 8-bit names are widened byte by byte.
    StaticIdentifier(char const* uid, char const* name, char const* description, char const* version, char const* company);
    StaticIdentifier(char const* uid, unsigned short const* name, unsigned short const* description, unsigned short const* version,
        unsigned short const* company);
    StaticIdentifier(String const& uid, String const& name, String const& description, String const& version, String const& company)
        : StaticIdentifier(uid.value(), name.value(), description.value(), version.value(), company.value())
    {
    }
    StaticIdentifier(String const& uid, WString const& name, WString const& description, WString const& version, WString const& company)
        : StaticIdentifier(uid.value(), name.value(), description.value(), version.value(), company.value())
    {
    }
    explicit StaticIdentifier(UQIDENTIFIERtag const& record)
        : StaticIdentifier(record.uid, record.name, record.description, record.version, record.company)
    {
    }
    explicit StaticIdentifier(Identifier const& other)
        : StaticIdentifier(other.uid(), other.name(), other.description(), other.version(), other.company())
    {
    }
    StaticIdentifier(StaticIdentifier const& other)
        : StaticIdentifier(static_cast<Identifier const&>(other))
    {
    }
    StaticIdentifier& operator=(StaticIdentifier const&) = delete;

    char const* uid() const override { return m_uid.get(); }
    unsigned short const* name() const override { return m_name.get(); }
    unsigned short const* description() const override { return m_description; }
    unsigned short const* version() const override { return m_version; }
    unsigned short const* company() const override { return m_company; }
    bool equals(Identifier const& other) const override;
    bool matches(Identifier const& pattern) const override;
    WString& toString(WString& out) override { return out.append(uid()); }

private:
    template<typename Char>
    void copyTexts(char const* uid, Char const* const (&texts)[4]);

    std::unique_ptr<char[]> m_uid;
    // One block holds the name and, behind it, the other three.
    std::unique_ptr<unsigned short[]> m_name;
    unsigned short const* m_description;
    unsigned short const* m_version;
    unsigned short const* m_company;
};

}
