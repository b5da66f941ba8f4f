#pragma once

#include "rq_core/io/Stream.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/String.h"

#include <string_view>

namespace qel {

/// A parameter.
struct CPPARGUMENTtag {
    char const* type;
    char const* name;
};

/// An entry of a constructor's initialiser list.
struct CPPINITIALIZERtag {
    char const* member;
    char const* value;
};

/// Writes the source text of one class: the include guard, the declaration, definitions and comments. It lays out lines, indentation
/// and braces, and checks nothing: unbalanced calls give unbalanced text. Unless said otherwise texts must not be null.
class CPPOutputStream : public OutputStream {
public:
    /// What the `modifiers` of a member are made of.
    enum Modifier : unsigned int {
        PUBLIC = 0x01,
        PROTECTED = 0x02,
        PRIVATE = 0x04,
        STATIC = 0x10,
        CONST = 0x20,
        /// In definitions: within the class, in one line.
        INLINE = 0x40,
        VIRTUAL = 0x80,
        /// With INLINE: an indented block all the same.
        BLOCK_BODY = 0x100,
    };

    /// The target stays with the caller. Only close() flushes and closes it.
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

    /// The include guard is the class name between `prefix`, unless that is null, and "H".
    void beginUseOnce(char const* prefix);
    void endUseOnce(char const* prefix);
    void addLocalInclude(char const* name);
    void addGlobalInclude(char const* name);
    /// The includes that were added.
    void writeHeader();
    void beginNamespace(char const* name);
    void endNamespace(char const* name);

    void beginBlock();
    /// `name`, which may be null, follows the brace.
    void endBlock(char const* name, bool semicolon);

    /// What stands between "class" and its name, such as an export macro.
    void setClassPrefix(char const* prefix) { m_classPrefix = prefix; }
    void addSuperclass(char const* name);
    void writeSuperclasses();
    void beginClass();
    /// With a first line of one's own.
    void beginClass(char const* declaration);
    void endClass();
    /// Declares a variable of the class too.
    void endClass(char const* name);
    void writeVisibility(unsigned int modifiers);
    void writeModifier(unsigned int modifiers);
    /// The next member gets its access label again.
    void resetModifier() { m_visibility = 0; }

    // Declarations. Without `args`, which may be null, the parentheses stay empty.
    void writeFieldDecl(char const* type, char const* name, unsigned int modifiers);
    /// A variable with constructor arguments or a value; both may be null. `qualified` puts the class name before its name.
    void writeField(char const* type, char const* name, unsigned int modifiers, char const* ctorArgs, char const* value, bool qualified);
    /// Here and below, the return type may be null.
    void writeMethodDecl(char const* returnType, char const* name, unsigned int modifiers, CPPARGUMENTtag const* args, int count);
    void writeConstructorDecl(unsigned int modifiers, CPPARGUMENTtag const* args, int count);
    void writeDestructorDecl(unsigned int modifiers);

    // A field with a list of values.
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
    /// Either may be null.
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
    /// The next indentation begins with a line break.
    bool m_newlineDue = false;
    bool m_inClass = false;
    /// The statements of the open body go on its signature's line.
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

}
