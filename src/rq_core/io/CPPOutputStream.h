#pragma once

#include "rq_core/io/Stream.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/String.h"

#include <string_view>

namespace qel {

struct CPPARGUMENTtag;
struct CPPINITIALIZERtag;

/// Writes the source text of one class.
///
///     CPPOutputStream source(output, "Counter");
///     source.beginUseOnce(nullptr);
///     source.beginClass();
///     source.writeMethodDecl("int", "next", CPPOutputStream::PUBLIC, nullptr, 0);
///     source.writeFieldDecl("int", "m_count", CPPOutputStream::PRIVATE);
///     source.endClass();
///     source.endUseOnce(nullptr);
///     source.close();
///
/// It lays out lines, indentation and braces. Nothing is checked: without an end call a brace is missing. Texts must not be null unless it
/// says so.
class CPPOutputStream : public OutputStream {
public:
    /// What the `modifiers` of a member are made of.
    enum Modifier : unsigned int {
        PUBLIC = 0x01,
        PROTECTED = 0x02,
        PRIVATE = 0x04,
        STATIC = 0x10,
        CONST = 0x20,
        /// A definition with it stands within the class and takes one line.
        INLINE = 0x40,
        VIRTUAL = 0x80,
        /// With INLINE: the body is an indented block.
        BLOCK_BODY = 0x100,
    };

    /// The target stays the caller's. close() flushes and closes it, the destructor doesn't.
    CPPOutputStream(OutputStream& target, char const* className)
        : m_target(&target)
        , m_className(className)
    {
    }
    CPPOutputStream(CPPOutputStream const&) = delete;
    CPPOutputStream& operator=(CPPOutputStream const&) = delete;
    ~CPPOutputStream() override;

    void close() override;
    void flush() override { m_target->flush(); }
    void write(int byte) override { m_target->write(byte); }
    void write(unsigned char const* data, int count) override { m_target->write(data, count); }

    /// Begins the include guard, such as MY_Counter_H for the prefix "MY" and Counter_H for null.
    void beginUseOnce(char const* prefix);
    void endUseOnce(char const* prefix);
    void addLocalInclude(char const* name);
    void addGlobalInclude(char const* name);
    /// Writes the includes that were added.
    void writeHeader();
    void beginNamespace(char const* name);
    void endNamespace(char const* name);

    void beginBlock();
    /// `name`, which may be null, follows the brace.
    void endBlock(char const* name, bool semicolon);

    /// What stands between "class" and its name, such as an export macro.
    void setClassPrefix(char const* prefix) { m_classPrefix = prefix; }
    /// `name` becomes a public base.
    void addSuperclass(char const* name);
    void writeSuperclasses();
    void beginClass();
    /// `declaration` is the whole first line.
    void beginClass(char const* declaration);
    void endClass();
    /// Also declares a variable of that name.
    void endClass(char const* name);
    void writeVisibility(unsigned int modifiers);
    void writeModifier(unsigned int modifiers);
    /// The next member gets its access label again.
    void resetModifier() { m_visibility = 0; }

    // Declarations. `args` may be null: the parentheses stay empty.
    void writeFieldDecl(char const* type, char const* name, unsigned int modifiers);
    /// A variable with constructor arguments or a value; both may be null. `qualified` puts the class name before its name.
    void writeField(char const* type, char const* name, unsigned int modifiers, char const* ctorArgs, char const* value, bool qualified);
    /// Here and below, the return type may be null.
    void writeMethodDecl(char const* returnType, char const* name, unsigned int modifiers, CPPARGUMENTtag const* args, int count);
    void writeConstructorDecl(unsigned int modifiers, CPPARGUMENTtag const* args, int count);
    void writeDestructorDecl(unsigned int modifiers);

    // A field with a list of values: begin, add each value, end.
    void beginField(char const* type, char const* name, unsigned int modifiers, bool qualified);
    void beginArrayField(char const* type, char const* name, int modifiers, bool qualified);
    void addFieldValue(char const* value);
    void addArrayFieldValue(char const* value) { addFieldValue(value); }
    void endField();
    void endArrayField() { endField(); }

    // Definitions.
    void beginMethod(char const* returnType, char const* name, unsigned int modifiers, CPPARGUMENTtag const* args, int count);
    void endMethod();
    void beginFunction(char const* returnType, char const* name, unsigned int modifiers, CPPARGUMENTtag const* args, int count);
    void endFunction() { endMethod(); }
    // Constructors and destructors are defined outside the class. INLINE only leaves out the line of hyphens above them.
    void beginConstructor(unsigned int modifiers, CPPARGUMENTtag const* args, int count, CPPINITIALIZERtag const* inits, int initCount);
    void endConstructor() { endBody(); }
    void beginDestructor(unsigned int modifiers);
    void endDestructor() { endBody(); }
    void writeStatement(char const* text);
    void writeIndentedStatement(char const* text);
    /// `extra` tabs deeper than the block.
    void writeIndentedStatement(char const* text, int extra);
    void writeIndent(int count);
    void writeIndent();

    // Comments of one line, or of a block when they are long. A null text gives none.
    void writeComment(char const* text);
    void writeSlashComment(char const* text);
    void beginDoxygenComment();
    /// Adds a line such as "\param  count"; `tag` or `text` may be null.
    void writeDoxygenField(char const* tag, char const* text);
    void endDoxygenComment();

private:
    void put(std::string_view text);
    void put(char const* text) { put(std::string_view(text)); }
    void put(String const& text) { put(text.value()); }
    /// Several texts in a row.
    template<typename... Texts>
    void print(Texts const&... texts)
    {
        (put(texts), ...);
    }
    void writeGuard(char const* prefix);
    void writeArguments(CPPARGUMENTtag const* args, int count);
    void writeFieldName(char const* type, char const* name, unsigned int modifiers, bool qualified);
    // `scope` is null for what needs no qualification.
    void writeSignature(
        char const* returnType, char const* scope, char const* name, unsigned int modifiers, CPPARGUMENTtag const* args, int count);
    void beginDefinition(
        char const* returnType, char const* scope, char const* name, unsigned int modifiers, CPPARGUMENTtag const* args, int count);
    void endBody();
    void writeComment(char const* text, char const* opening, char const* linePrefix, char const* closing);

    OutputStream* m_target;
    /// The next indentation must begin with a line break.
    bool m_newlineDue = false;
    bool m_inClass = false;
    /// The open body stands on one line with its signature.
    bool m_inlineBody = false;
    int m_level = 0;
    unsigned int m_visibility = 0;
    String m_className;
    String m_classPrefix;
    OwningList<String> m_includes;
    OwningList<String> m_superclasses;
    unsigned int m_fieldValues = 0;
    String m_documentation;
};

/// A parameter of a method or function.
struct CPPARGUMENTtag {
    char const* type;
    char const* name;
};

/// An entry of a constructor's initialiser list.
struct CPPINITIALIZERtag {
    char const* member;
    char const* value;
};

}
