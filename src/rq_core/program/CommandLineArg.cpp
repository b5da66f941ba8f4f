#include "rq_core/program/CommandLineArg.h"

#include "rq_core/io/File.h"
#include "rq_core/util/CharTypes.h"
#include "rq_core/util/UnixSystemException.h"

#include <charconv>

namespace qel {

namespace {

bool refuse(String* reason, char const* text)
{
    if (reason)
        *reason = text;
    return false;
}

/// Returns false for texts with other characters than digits, one "-" and, for fractions, one ".", and for numbers that are too large. Only
/// the characters are checked, not their order: "12-3" passes as 12.
template<typename Number>
bool readNumber(char const* text, Number& value)
{
    char const* const end = text + AbstractString<char>::lengthOf(text);
    auto const digits = std::count_if(text, end, [](unsigned char c) { return hasCharType(c, CHARTYPE_DIGIT); });
    auto const signs = std::count(text, end, '-');
    auto const points = std::is_floating_point_v<Number> ? std::count(text, end, '.') : 0;
    if (digits == 0 || signs > 1 || points > 1 || digits + signs + points != end - text)
        return false;
    Number number = 0;
    if (std::from_chars(text, end, number).ec == std::errc::result_out_of_range)
        return false;
    value = number;
    return true;
}

constexpr char NOT_ALLOWED[] = "Must be one of the defined values for this argument";
constexpr char NO_FILE[] = "Must refer to a file";
constexpr char NO_DIRECTORY[] = "Must refer to a directory";
constexpr char NOT_ABSOLUTE[] = "Must be an absolute path, since the current directory was deleted or its path is too long";

/// Null when the path is relative and getCurrentDirectory() fails.
std::unique_ptr<File> fileAt(char const* path)
{
    try {
        return std::make_unique<File>(path);
    } catch (UnixSystemException const&) {
        return nullptr;
    }
}

/// Null when the path fits. For lists the messages about missing files are shorter.
char const* faultOf(File const& path, UQPathDispositiontag disposition, bool inList)
{
    switch (disposition) {
    case UQPATH_FILE:
        return path.exists() && !path.isFile() ? NO_FILE : nullptr;
    case UQPATH_DIRECTORY:
        return path.exists() && !path.isDirectory() ? NO_DIRECTORY : nullptr;
    case UQPATH_EXISTING:
        return path.isFile() || path.isDirectory() ? nullptr : "Must refer to an existing file or directory";
    case UQPATH_EXISTING_FILE:
        return path.isFile() ? nullptr : inList ? NO_FILE : "Must refer to an existing file";
    case UQPATH_EXISTING_DIRECTORY:
        return path.isDirectory() ? nullptr : inList ? NO_DIRECTORY : "Must refer to an existing directory";
    case UQPATH_NEW_FILE:
    case UQPATH_NEW_DIRECTORY:
        if (!path.exists())
            return nullptr;
        return path.isFile() ? "Must not refer to an existing file" : "Must not refer to an existing directory";
    default:
        return nullptr;
    }
}

}

CommandLineArg::CommandLineArg(CommandLineFlag const& flag, char const* name, char const* description, bool required)
    : m_name(name)
    , m_description(description)
    , m_required(required)
    , m_flag(flag.text())
{
    validateFlagStr();
}

CommandLineArg::~CommandLineArg() = default;

void CommandLineArg::validateFlagStr() const
{
    for (char const* c = m_flag.value(); *c; ++c) {
        if (!hasCharType(static_cast<unsigned char>(*c), CHARTYPE_LETTER))
            throw Exception(ERR_INVALID_ARGUMENT, "Flag characters must be uppercase or lowercase letters");
    }
}

bool BooleanArg::setValue(char const*, String*)
{
    m_value = true;
    m_isSet = true;
    return true;
}

void BooleanArg::resetValue()
{
    m_value = false;
    m_isSet = false;
}

template<typename Number>
bool BasicNumberArg<Number>::setValue(char const* text, String* reason)
{
    if (!readNumber(text, m_value))
        return refuse(reason, std::is_integral_v<Number> ? "Must be a valid integer number" : "Must be a valid floating point number");
    if (m_hasRange && (m_value < m_minValue || m_value > m_maxValue)) {
        if (reason)
            reason->append("Must be in the range {")
                .append(String::valueOf(m_minValue))
                .append("..")
                .append(String::valueOf(m_maxValue))
                .append('}');
        return false;
    }
    m_isSet = true;
    return true;
}

template<typename Number>
void BasicNumberArg<Number>::resetValue()
{
    m_value = m_minValue;
    m_isSet = false;
}

template class BasicNumberArg<int>;
template class BasicNumberArg<double>;

StringArg::StringArg(CommandLineFlag const& flag, char const* name, char const* description, char const* defaultValue, bool required)
    : CommandLineArg(flag, name, description, required)
    , m_value(defaultValue)
    , m_defaultValue(defaultValue)
    , m_allowedValues(-1, KeyStringMap::defaultMap, nullptr)
{
}

StringArg::StringArg(StringArg const& other)
    : CommandLineArg(other)
    , m_value(other.m_value)
    , m_allowedValues(-1, KeyStringMap::defaultMap, nullptr)
{
}

bool StringArg::setValue(char const* text, String* reason)
{
    if (m_allowedValues.keyCount() > 0) {
        m_mappedValue = m_allowedValues.get(text);
        if (m_mappedValue == -1)
            return refuse(reason, NOT_ALLOWED);
    }
    m_value = text;
    m_isSet = true;
    return true;
}

void StringArg::resetValue()
{
    m_value = m_defaultValue;
    if (m_allowedValues.keyCount() > 0)
        m_mappedValue = m_allowedValues.get(m_value.value());
    m_isSet = false;
}

int StringArg::mapValue(char const* word, int number)
{
    m_allowedValues.put(word, number);
    return m_mappedValue = m_allowedValues.get(m_value.value());
}

StringListArg::StringListArg(CommandLineFlag const& flag, char const* name, char const* description, bool required, bool caseSensitive)
    : CommandLineArg(flag, name, description, required)
    , m_allowedValues(-1, caseSensitive ? KeyStringMap::defaultMap : KeyStringMap::caseInsensitive, nullptr)
{
}

StringListArg::StringListArg(StringListArg const& other)
    : CommandLineArg(other)
    , m_allowedValues(-1, KeyStringMap::defaultMap, nullptr)
{
    for (String const* value : other.m_values)
        addOwned(m_values, std::make_unique<String>(*value));
}

bool StringListArg::setValue(char const* text, String* reason)
{
    if (m_allowedValues.keyCount() > 0) {
        int const number = m_allowedValues.get(text);
        if (number == -1)
            return refuse(reason, NOT_ALLOWED);
        m_mappedValues.add(number);
    }
    addOwned(m_values, std::make_unique<String>(text));
    m_isSet = true;
    return true;
}

void StringListArg::resetValue()
{
    deleteArrayListContents(m_values);
    m_mappedValues.clear();
    m_isSet = false;
}

PathArg::PathArg(CommandLineFlag const& flag, char const* name, char const* description, char const* defaultPath, bool required,
    UQPathDispositiontag disposition)
    : CommandLineArg(flag, name, description, required)
    , m_defaultPath(defaultPath)
    , m_disposition(disposition)
{
    PathArg::setValue(defaultPath, nullptr);
}

PathArg::PathArg(PathArg const& other)
    : CommandLineArg(other)
    , m_path(other.m_path ? std::make_unique<File>(*other.m_path) : nullptr)
    , m_disposition(other.m_disposition)
{
}

PathArg::~PathArg() = default;

bool PathArg::setValue(char const* text, String* reason)
{
    if (!text || !*text) {
        m_path.reset();
        m_isSet = false;
        return true;
    }
    // `text` may belong to the old path, which goes only when the new one is complete.
    auto path = fileAt(text);
    char const* const fault = path ? faultOf(*path, m_disposition, false) : NOT_ABSOLUTE;
    m_path = fault ? nullptr : std::move(path);
    if (fault)
        return refuse(reason, fault);
    m_isSet = true;
    return true;
}

void PathArg::resetValue()
{
    // A default that is refused leaves no path.
    if (!setValue(m_defaultPath.value(), nullptr))
        m_isSet = false;
}

PathListArg::PathListArg(
    CommandLineFlag const& flag, char const* name, char const* description, bool required, UQPathDispositiontag disposition)
    : CommandLineArg(flag, name, description, required)
    , m_disposition(disposition)
{
}

PathListArg::PathListArg(PathListArg const& other)
    : CommandLineArg(other)
    , m_disposition(other.m_disposition)
{
    for (File const* path : other.m_paths)
        addOwned(m_paths, std::make_unique<File>(*path));
}

PathListArg::~PathListArg() = default;

bool PathListArg::setValue(char const* text, String* reason)
{
    if (!text || !*text)
        return true;
    auto path = fileAt(text);
    if (char const* const fault = path ? faultOf(*path, m_disposition, true) : NOT_ABSOLUTE)
        return refuse(reason, fault);
    addOwned(m_paths, std::move(path));
    m_isSet = true;
    return true;
}

void PathListArg::resetValue()
{
    deleteArrayListContents(m_paths);
    m_isSet = false;
}

}
