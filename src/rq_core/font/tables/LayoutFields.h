#pragma once

#include "rq_core/font/tables/TTFTableBytes.h"

#include <limits>
#include <memory>
#include <new>
#include <utility>
#include <variant>

// A table describes its fields once, in the order in which the file has them. The classes below read and write tables by these
// descriptions:
//
//     struct Measures {
//         short ascender = 0;
//         short descender = 0;
//
//         void describe(auto& fields) { fields(ascender, descender); }
//     };
//
// The OpenType tables GDEF, GPOS and GSUB are trees of small tables, which refer to each other by offsets:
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
// Some tables can only be read with a value from the table around them. describe() gets that as a further argument, the context.

/// A reference to another table. The offset counts from the start of the table that has the reference.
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
    std::unique_ptr<Table> table; ///< null for the offset 0, and for a table that is cut off
};

/// What a description can call. A derived class, the `Visitor`, overrides what it wants to do with numbers, arrays and tables.
template<typename Visitor>
class LayoutFields {
public:
    /// Takes numbers, structures that stand right here, and references to other tables.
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
    /// An array with its count in front of it.
    template<typename Element, typename... Context>
    void list(std::vector<Element>& elements, Context... context)
    {
        auto count = static_cast<unsigned short>(elements.size());
        visitor().number(count);
        visitor().array(elements, count, context...);
    }
    /// An array whose count stands elsewhere. All elements must have the same size in the file. If that is 0, the array stays empty.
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
    /// A table whose offset the description has named before.
    template<typename Table, typename Offset, typename... Context>
    void table(TableAt<Table, Offset>&, Context...)
    {
    }
    /// The variant becomes the alternative with this index, whose fields follow.
    template<typename... Alternatives>
    void choose(std::variant<Alternatives...>&, std::size_t)
    {
    }

private:
    Visitor& visitor() { return static_cast<Visitor&>(*this); }
};

/// Reads the fields of a table, but not the tables that it refers to.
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
    /// Throws std::bad_array_new_length for a negative count.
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
        [&]<std::size_t... I>(std::index_sequence<I...>) {
            ((I == index ? static_cast<void>(variant.template emplace<I>()) : void()), ...);
        }(std::index_sequence_for<Alternatives...>());
    }

    /// False when the bytes ended too early.
    bool isWhole() const { return m_isWhole; }
    std::size_t size() const { return m_bytes.position(); }
    /// The bytes of memory that the arrays take.
    std::size_t memory() const { return m_memory; }

private:
    TTFTableReader m_bytes;
    bool m_isWhole = true;
    std::size_t m_memory = 0;
};

/// Appends the fields of a table, but not the tables that it refers to.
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

// For tables that don't refer to others

/// Fields behind the end of the bytes become 0.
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

/// Calls a function for each reference to another table, with its context.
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

/// Where the offsets in a table count from. That is its own start, unless it has OFFSETS_COUNT_FROM_PARENT.
template<typename Table>
constexpr std::size_t layoutOrigin(std::size_t start, [[maybe_unused]] std::size_t parentOrigin)
{
    if constexpr (requires { Table::OFFSETS_COUNT_FROM_PARENT; })
        return parentOrigin;
    else
        return start;
}

/// Reads a table with all tables that it refers to. In a damaged font thousands of offsets may lead to the same bytes. So reading stops
/// after 64 times the bytes of the font's table, or when the tables take 256 times as much memory. Sound fonts need far less.
class LayoutReader {
public:
    explicit LayoutReader(TTFTableReader const& bytes)
        : m_bytes(bytes)
        , m_allowance(64 * std::max<std::size_t>(bytes.size(), 256))
    {
    }

    /// Returns false when the table is cut off: don't use it then. `parentOrigin` is where the offsets in the table around it count from.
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
    std::size_t m_allowance; ///< how many bytes of the file may still be read
};

/// Writes a table, and the tables that it refers to at the places that the offsets say. A table that doesn't fit into the buffer is left
/// out.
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

/// Appends a table and the tables that it refers to, one behind the other, and sets the offsets. When a table would be too far away for an
/// offset of 16 bits, it is left out and the offset becomes 0.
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
    // Write the fields again, now that the offsets are known.
    std::vector<unsigned char> fields;
    LayoutFieldWriter(fields).with(table);
    std::copy(fields.begin(), fields.end(), bytes.begin() + static_cast<std::ptrdiff_t>(start));
}
