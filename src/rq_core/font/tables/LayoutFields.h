#pragma once

#include "rq_core/font/tables/TTFTableBytes.h"

#include <limits>
#include <memory>
#include <new>
#include <utility>
#include <variant>

// A table says once what it consists of, in the order of the file, and everything that reads or writes goes by that:
//
//     struct Measures {
//         short ascender = 0;
//         short descender = 0;
//
//         void describe(auto& fields) { fields(ascender, descender); }
//     };
//
// The OpenType tables GDEF, GPOS and GSUB are trees of small tables, which name each other by offsets:
//
//     struct LigatureCaretList {
//         TableAt<CoverageTable> coverage;
//         std::vector<TableAt<LigatureGlyph>> glyphs;
//
//         void describe(auto& fields)
//         {
//             fields(coverage);
//             fields.list(glyphs);
//         }
//     };
//
// A table that can't be read without a value from the one around it gets that as a further argument, its context.

/// A table that another one names by its offset, which counts from the start of that other one.
template<typename Table, typename Offset = unsigned short>
struct TableAt {
    TableAt() = default;
    TableAt(TableAt&&) = default;
    TableAt(TableAt const& other)
        : offset(other.offset)
        , table(other.table ? std::make_unique<Table>(*other.table) : nullptr)
    {
    }
    TableAt& operator=(TableAt other)
    {
        std::swap(offset, other.offset);
        std::swap(table, other.table);
        return *this;
    }

    Offset offset = 0;
    std::unique_ptr<Table> table; ///< null for the offset 0, and when not all of it lies in the font's table
};

/// What a description can say. Each `Visitor` below it does something else with numbers, arrays and tables.
template<typename Visitor>
class LayoutFields {
public:
    /// Numbers, structures that lie right here, and tables elsewhere.
    template<typename... Fields>
    void operator()(Fields&... fields)
    {
        (with(fields), ...);
    }
    template<typename Field, typename... Context>
    void with(Field& field, Context... context)
    {
        if constexpr (std::is_arithmetic_v<Field>)
            visitor().number(field);
        else
            field.describe(visitor(), context...);
    }
    template<typename Table, typename Offset, typename... Context>
    void with(TableAt<Table, Offset>& place, Context... context)
    {
        visitor().number(place.offset);
        visitor().table(place, context...);
    }
    /// An array behind its count.
    template<typename Element, typename... Context>
    void list(std::vector<Element>& elements, Context... context)
    {
        auto count = static_cast<unsigned short>(elements.size());
        visitor().number(count);
        visitor().array(elements, count, context...);
    }
    /// All elements take the same number of bytes. If that is none, the array stays empty.
    template<typename Element, typename... Context>
    void array(std::vector<Element>& elements, long long /*count*/, Context... context)
    {
        for (Element& element : elements)
            with(element, context...);
    }

    template<typename Value>
    void number(Value&)
    {
    }
    /// Only the table; the description has named its offset before.
    template<typename Table, typename Offset, typename... Context>
    void table(TableAt<Table, Offset>&, Context...)
    {
    }
    /// What follows is the alternative with this index.
    template<typename... Alternatives>
    void choose(std::variant<Alternatives...>&, std::size_t)
    {
    }

private:
    Visitor& visitor() { return static_cast<Visitor&>(*this); }
};

/// Reads what lies in a table itself.
class LayoutFieldReader : public LayoutFields<LayoutFieldReader> {
public:
    explicit LayoutFieldReader(TTFTableReader const& bytes)
        : m_bytes(bytes)
    {
    }
    template<typename Value>
    void number(Value& value)
    {
        m_isWhole = m_isWhole && m_bytes.left() >= sizeof value;
        m_bytes.read(value);
    }
    /// A negative count throws, as it does when an array is made with `new`.
    template<typename Element, typename... Context>
    void array(std::vector<Element>& elements, long long count, Context... context)
    {
        elements.clear();
        if (m_isWhole && count < 0)
            throw std::bad_array_new_length();
        if (!m_isWhole || count == 0)
            return;
        std::size_t const start = m_bytes.position();
        elements.resize(1);
        with(elements[0], context...);
        std::size_t const elementSize = m_bytes.position() - start;
        m_isWhole = m_isWhole && m_bytes.has(start, elementSize * static_cast<unsigned long long>(count));
        if (!m_isWhole || elementSize == 0) {
            elements.clear();
            return;
        }
        elements.resize(static_cast<std::size_t>(count));
        m_memory += elements.size() * sizeof(Element);
        for (std::size_t i = 1; i < elements.size(); ++i)
            with(elements[i], context...);
    }
    template<typename... Alternatives>
    void choose(std::variant<Alternatives...>& variant, std::size_t index)
    {
        [&]<std::size_t... I>(std::index_sequence<I...>)
        {
            ((I == index ? static_cast<void>(variant.template emplace<I>()) : void()), ...);
        }
        (std::index_sequence_for<Alternatives...>());
    }

    /// False when the bytes ended too early.
    bool isWhole() const { return m_isWhole; }
    std::size_t size() const { return m_bytes.position(); }
    /// What the arrays take.
    std::size_t memory() const { return m_memory; }

private:
    TTFTableReader m_bytes;
    bool m_isWhole = true;
    std::size_t m_memory = 0;
};

/// Appends what lies in a table itself.
class LayoutFieldWriter : public LayoutFields<LayoutFieldWriter> {
public:
    explicit LayoutFieldWriter(std::vector<unsigned char>& bytes)
        : m_writer(bytes)
    {
    }
    explicit LayoutFieldWriter(TTFTableWriter const& writer)
        : m_writer(writer)
    {
    }
    template<typename Value>
    void number(Value value)
    {
        m_writer.write(value);
    }

private:
    TTFTableWriter m_writer;
};

// For tables that don't name others.

/// What isn't there is 0.
template<typename Table>
void readDescribed(Table& table, TTFTableReader& reader)
{
    LayoutFieldReader fields(reader);
    fields.with(table);
    reader.seek(fields.size());
}
template<typename Table>
void writeDescribed(Table const& table, TTFTableWriter& writer)
{
    LayoutFieldWriter(writer).with(const_cast<Table&>(table)); // descriptions serve readers too, but nothing is changed here
}

/// Hands the tables that a table names to a function, each with its context.
template<typename Visit>
class LayoutTableVisitor : public LayoutFields<LayoutTableVisitor<Visit>> {
public:
    explicit LayoutTableVisitor(Visit const& visit)
        : m_visit(visit)
    {
    }
    template<typename Table, typename Offset, typename... Context>
    void table(TableAt<Table, Offset>& place, Context... context)
    {
        m_visit(place, context...);
    }

private:
    Visit const& m_visit;
};

/// Where the offsets in a table count from: its own start, unless it says otherwise.
template<typename Table>
constexpr std::size_t layoutOrigin(std::size_t start, [[maybe_unused]] std::size_t parentOrigin)
{
    if constexpr (requires { Table::OFFSETS_COUNT_FROM_PARENT; })
        return parentOrigin;
    else
        return start;
}

/// Reads a table with all that it refers to. Any number of offsets may lead to the same bytes, so a small file can stand for any amount of
/// tables: nothing more is read after 64 times the bytes that there are, or 256 times as much memory. Sound fonts stay far below.
class LayoutReader {
public:
    explicit LayoutReader(TTFTableReader const& bytes)
        : m_bytes(bytes)
        , m_allowance(64 * std::max<std::size_t>(bytes.size(), 256))
    {
    }

    /// False when the table isn't wholly there; what has been read of it is useless then. `parentOrigin` is where the offsets in the table
    /// around it count from.
    template<typename Table, typename... Context>
    bool read(Table& table, std::size_t start, std::size_t parentOrigin, Context... context)
    {
        LayoutFieldReader fields(m_bytes.part(start));
        fields.with(table, context...);
        m_allowance -= std::min(m_allowance, std::max(fields.size(), (fields.memory() + sizeof(Table)) / 4));
        if (!fields.isWhole() || fields.size() == 0)
            return false;
        std::size_t const origin = layoutOrigin<Table>(start, parentOrigin);
        LayoutTableVisitor([&](auto& place, auto... placeContext) { readPlace(place, origin, placeContext...); }).with(table, context...);
        return true;
    }
    template<typename Table, typename Offset, typename... Context>
    void readPlace(TableAt<Table, Offset>& place, std::size_t origin, Context... context)
    {
        place.table.reset();
        if (place.offset == 0 || m_allowance == 0)
            return;
        auto table = std::make_unique<Table>();
        if (read(*table, origin + place.offset, origin, context...))
            place.table = std::move(table);
    }

private:
    TTFTableReader m_bytes;
    std::size_t m_allowance; ///< in bytes of the file
};

/// Writes a table, and what it refers to where its offsets say. A table that isn't wholly inside the buffer is left out.
class LayoutWriter {
public:
    LayoutWriter(unsigned char* buffer, std::size_t size)
        : m_buffer(buffer)
        , m_size(size)
    {
    }

    /// Returns the size of the table itself.
    template<typename Table, typename... Context>
    unsigned int write(Table const& constTable, std::size_t start, std::size_t parentOrigin, Context... context)
    {
        auto& table = const_cast<Table&>(constTable); // descriptions serve readers too, but nothing is changed here
        m_fields.clear();
        LayoutFieldWriter(m_fields).with(table, context...);
        std::size_t const size = m_fields.size();
        if (start > m_size || size > m_size - start)
            return 0;
        std::copy(m_fields.begin(), m_fields.end(), m_buffer + start);
        std::size_t const origin = layoutOrigin<Table>(start, parentOrigin);
        LayoutTableVisitor([&](auto& place, auto... placeContext) { writePlace(place, origin, placeContext...); }).with(table, context...);
        return static_cast<unsigned int>(size);
    }
    template<typename Table, typename Offset, typename... Context>
    void writePlace(TableAt<Table, Offset> const& place, std::size_t origin, Context... context)
    {
        if (place.table)
            write(*place.table, origin + place.offset, origin, context...);
    }

private:
    unsigned char* m_buffer;
    std::size_t m_size;
    std::vector<unsigned char> m_fields;
};

/// Appends a table and what it refers to, one behind the other, and sets the offsets accordingly. A table too far away for its offset is
/// left out, and the offset is 0.
template<typename Table>
void packLayoutTable(Table& table, std::vector<unsigned char>& bytes)
{
    std::size_t const start = bytes.size();
    LayoutFieldWriter(bytes).with(table);
    LayoutTableVisitor([&]<typename Other, typename Offset>(TableAt<Other, Offset>& place) {
        std::size_t const offset = bytes.size() - start;
        bool const fits = place.table && offset <= std::numeric_limits<Offset>::max();
        place.offset = fits ? static_cast<Offset>(offset) : 0;
        if (fits)
            packLayoutTable(*place.table, bytes);
    }).with(table);
    // Now that the offsets are known.
    std::vector<unsigned char> fields;
    LayoutFieldWriter(fields).with(table);
    std::copy(fields.begin(), fields.end(), bytes.begin() + static_cast<std::ptrdiff_t>(start));
}
