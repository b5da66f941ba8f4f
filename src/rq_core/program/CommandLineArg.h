#pragma once

#include "rq_core/io/IntegerTrie.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/String.h"

#include <memory>

namespace qel {

class File;

/// The flag of an argument, without the "-": one letter or several. With 0, null or "" the argument has no flag and takes a word that
/// stands alone. Pass a letter or a text where a CommandLineFlag is wanted.
class CommandLineFlag {
public:
    CommandLineFlag(char letter)
        : m_text(String::valueOf(letter))
    {
    }
    CommandLineFlag(char const* letters)
        : m_text(letters)
    {
    }

    String const& text() const { return m_text; }

private:
    String m_text;
};

/// An argument of a program. See CommandLine, which sets its value.
class CommandLineArg {
public:
    CommandLineArg& operator=(CommandLineArg const&) = delete;
    virtual ~CommandLineArg();

    /// False for a switch.
    virtual bool acceptsValue() const { return true; }
    /// Whether it takes any number of values. Without a flag it takes all further words, and arguments behind it get none.
    virtual bool acceptsMultiple() const { return false; }
    /// Takes the value from a word. Returns false when the word is no valid value; `reason`, unless null, then says why.
    virtual bool setValue(char const* text, String* reason) = 0;
    /// Forgets the value that was given. A default comes back.
    virtual void resetValue() = 0;

    /// Whether a value was given.
    bool isSet() const { return m_isSet; }
    /// The name of the value in the usage text.
    String const& name() const { return m_name; }
    String const& description() const { return m_description; }
    bool isRequired() const { return m_required; }
    String const& flag() const { return m_flag; }
    /// Throws when the flag has other characters than letters from A to Z.
    void validateFlagStr() const;

protected:
    CommandLineArg(CommandLineFlag const& flag, char const* name, char const* description, bool required);
    CommandLineArg(CommandLineArg const&) = default;

    bool m_isSet = false;

private:
    String m_name;
    String m_description;
    bool m_required;
    String m_flag;
};

/// A switch: on when its flag was given.
class BooleanArg : public CommandLineArg {
public:
    BooleanArg(CommandLineFlag const& flag, char const* name, char const* description)
        : CommandLineArg(flag, name, description, false)
    {
    }

    bool acceptsValue() const override { return false; }
    bool setValue(char const* text, String* reason) override;
    void resetValue() override;

    bool value() const { return m_value; }

private:
    bool m_value = false;
};

/// A number: use IntegerArg or FloatArg. It must be from `min` to `max`, if these are given. The point is a "." in every locale. Users
/// can't give negative numbers, since no value on a command line can begin with "-", nor ranges: "3-5" is taken for 3.
template<typename Number>
class BasicNumberArg : public CommandLineArg {
public:
    BasicNumberArg(CommandLineFlag const& flag, char const* name, char const* description, bool required)
        : CommandLineArg(flag, name, description, required)
    {
    }
    BasicNumberArg(char const* name, char const* description, bool required)
        : BasicNumberArg(nullptr, name, description, required)
    {
    }
    BasicNumberArg(CommandLineFlag const& flag, char const* name, char const* description, Number min, Number max, bool required)
        : CommandLineArg(flag, name, description, required)
        , m_value(min)
        , m_hasRange(true)
        , m_minValue(min)
        , m_maxValue(max)
    {
    }
    BasicNumberArg(char const* name, char const* description, Number min, Number max, bool required)
        : BasicNumberArg(nullptr, name, description, min, max, required)
    {
    }

    bool setValue(char const* text, String* reason) override;
    void resetValue() override;

    /// `min` or 0 until a number is given. A number that was refused because it is out of range is also found here.
    Number value() const { return m_value; }

private:
    Number m_value = 0;
    bool m_hasRange = false;
    Number m_minValue = 0;
    Number m_maxValue = 0;
};

extern template class BasicNumberArg<int>;
extern template class BasicNumberArg<double>;

using IntegerArg = BasicNumberArg<int>;
using FloatArg = BasicNumberArg<double>;

/// A word. Any is allowed until mapValue() is called; then only those given to it.
class StringArg : public CommandLineArg {
public:
    StringArg(CommandLineFlag const& flag, char const* name, char const* description, char const* defaultValue, bool required);
    StringArg(char const* name, char const* description, char const* defaultValue, bool required)
        : StringArg(nullptr, name, description, defaultValue, required)
    {
    }
    /// The copy has no default and allows every word.
    StringArg(StringArg const& other);

    bool setValue(char const* text, String* reason) override;
    void resetValue() override;

    String const& value() const { return m_value; }
    /// The number that mapValue() gave to this value, or -1.
    int mappedValue() const { return m_mappedValue; }
    /// Allows a word and gives it a number; -1 forbids it again. Returns mappedValue().
    int mapValue(char const* word, int number);

private:
    int m_mappedValue = -1;
    String m_value;
    String m_defaultValue;
    IntegerTrie m_allowedValues;
};

/// All words that are given for this argument.
class StringListArg : public CommandLineArg {
public:
    /// Unless it is `caseSensitive`, allowed words can be given in upper or lower case, as far as their letters are A to Z.
    StringListArg(CommandLineFlag const& flag, char const* name, char const* description, bool required, bool caseSensitive);
    StringListArg(char const* name, char const* description, bool required, bool caseSensitive)
        : StringListArg(nullptr, name, description, required, caseSensitive)
    {
    }
    /// The copy allows every word.
    StringListArg(StringListArg const& other);

    bool acceptsMultiple() const override { return true; }
    bool setValue(char const* text, String* reason) override;
    void resetValue() override;

    ArrayList<String*> const& values() const { return m_values; }
    /// The numbers of the values; empty when every word is allowed.
    ArrayList<int> const& mappedValues() const { return m_mappedValues; }
    /// Allows a word and gives it a number; -1 forbids it again. Returns the number that it had.
    int mapValue(char const* word, int number) { return m_allowedValues.put(word, number); }

private:
    ArrayList<int> m_mappedValues;
    OwningList<String> m_values;
    IntegerTrie m_allowedValues;
};

/// What must be at the path that is given. Other numbers mean UQPATH_ANY.
enum UQPathDispositiontag : int {
    UQPATH_ANY = 0,
    UQPATH_FILE = 1,      ///< a file or nothing
    UQPATH_DIRECTORY = 2, ///< a directory or nothing
    UQPATH_EXISTING = 10,
    UQPATH_EXISTING_FILE = 11,
    UQPATH_EXISTING_DIRECTORY = 12,
    UQPATH_NEW_FILE = 21,
    UQPATH_NEW_DIRECTORY = 22,
};

/// The path of a file or directory.
class PathArg : public CommandLineArg {
public:
    /// If `defaultPath` fits `disposition`, isSet() is true from the beginning.
    PathArg(CommandLineFlag const& flag, char const* name, char const* description, char const* defaultPath, bool required,
        UQPathDispositiontag disposition);
    PathArg(char const* name, char const* description, char const* defaultPath, bool required, UQPathDispositiontag disposition)
        : PathArg(nullptr, name, description, defaultPath, required, disposition)
    {
    }
    /// The copy has no default.
    PathArg(PathArg const& other);
    ~PathArg() override;

    bool setValue(char const* text, String* reason) override;
    void resetValue() override;

    /// Null when no path was given, or when the last one was refused.
    File const* path() const { return m_path.get(); }

private:
    String m_defaultPath;
    std::unique_ptr<File> m_path;
    UQPathDispositiontag m_disposition;
};

/// All paths that are given for this argument.
class PathListArg : public CommandLineArg {
public:
    PathListArg(CommandLineFlag const& flag, char const* name, char const* description, bool required, UQPathDispositiontag disposition);
    PathListArg(char const* name, char const* description, bool required, UQPathDispositiontag disposition)
        : PathListArg(nullptr, name, description, required, disposition)
    {
    }
    PathListArg(PathListArg const& other);
    ~PathListArg() override;

    bool acceptsMultiple() const override { return true; }
    bool setValue(char const* text, String* reason) override;
    void resetValue() override;

    ArrayList<File*> const& paths() const { return m_paths; }

private:
    OwningList<File> m_paths;
    UQPathDispositiontag m_disposition;
};

/// A file with further arguments. The command line reads it as soon as it is given.
class ScriptArg : public PathArg {
public:
    ScriptArg(CommandLineFlag const& flag, char const* name, char const* description)
        : PathArg(flag, name, description, nullptr, false, UQPATH_EXISTING_FILE)
    {
    }
    ScriptArg(char const* name, char const* description)
        : ScriptArg(nullptr, name, description)
    {
    }
};

}
