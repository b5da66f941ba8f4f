#include "rq_core/io/CPPOutputStream.h"

#include "rq_core/io/Closing.h"
#include "rq_core/io/comment_text.h"

#include <algorithm>
#include <string_view>

namespace qel {

namespace {

constexpr unsigned int VISIBILITY = CPPOutputStream::PUBLIC | CPPOutputStream::PROTECTED | CPPOutputStream::PRIVATE;
constexpr std::string_view TABS = "\t\t\t\t\t\t\t\t";
constexpr char const* RULE = "//-------------------------------------------------------------------------\n";
/// Comments up to this length take one line. In longer ones, lines end at the first blank behind this many characters.
constexpr int COMMENT_WIDTH = 75;

/// What to write behind a line of a "//" comment. After a backslash, with or without blanks, the next line would belong to the comment.
/// Before C++17 "??/" is a backslash, too.
char const* afterLine(std::string_view line)
{
    line = line.substr(0, line.find_last_not_of(" \t\v\f") + 1);
    return line.ends_with('\\') || line.ends_with("?\?/") ? "." : "";
}

}

CPPOutputStream::~CPPOutputStream() = default;

void CPPOutputStream::close()
{
    auto const finish = [this] {
        m_target->write('\n');
        m_target->flush();
    };
    closeAfter(finish, *m_target);
}

void CPPOutputStream::put(std::string_view text)
{
    write(reinterpret_cast<unsigned char const*>(text.data()), static_cast<int>(text.size()));
}

void CPPOutputStream::writeGuard(char const* prefix)
{
    if (prefix)
        print(prefix, "_");
    print(m_className, "_H");
}

void CPPOutputStream::beginUseOnce(char const* prefix)
{
    for (char const* const directive : {"#ifndef ", "#define "}) {
        put(directive);
        writeGuard(prefix);
        put("\n");
    }
}

void CPPOutputStream::endUseOnce(char const* prefix)
{
    put("#endif /* ");
    writeGuard(prefix);
    put(" */\n");
}

void CPPOutputStream::addLocalInclude(char const* name)
{
    auto include = std::make_unique<String>("\"");
    include->append(name).append('"');
    addOwned(m_includes, std::move(include));
}

void CPPOutputStream::addGlobalInclude(char const* name)
{
    auto include = std::make_unique<String>("<");
    include->append(name).append('>');
    addOwned(m_includes, std::move(include));
}

void CPPOutputStream::writeHeader()
{
    if (m_includes.size() == 0)
        return;
    put("\n");
    for (String const* include : m_includes)
        print("#include ", *include, "\n");
    put("\n\n");
}

void CPPOutputStream::beginNamespace(char const* name)
{
    print("namespace ", name, " {\n");
}

void CPPOutputStream::endNamespace(char const* name)
{
    print("}; /* namespace ", name, " */\n");
}

void CPPOutputStream::beginBlock()
{
    // The braces are indented like what they enclose.
    ++m_level;
    writeIndent();
    put("{\n");
}

void CPPOutputStream::endBlock(char const* name, bool semicolon)
{
    writeIndent();
    put("}");
    if (name)
        print(" ", name);
    put(semicolon ? ";\n" : "\n");
    --m_level;
}

void CPPOutputStream::addSuperclass(char const* name)
{
    addOwned(m_superclasses, std::make_unique<String>(name));
}

void CPPOutputStream::writeSuperclasses()
{
    char const* separator = " : ";
    for (String const* superclass : m_superclasses) {
        print(separator, "public ", *superclass);
        separator = ", ";
    }
}

void CPPOutputStream::beginClass()
{
    writeIndent();
    put("class ");
    if (m_classPrefix.length() > 0)
        print(m_classPrefix, " ");
    put(m_className);
    writeSuperclasses();
    put("\n");
    beginBlock();
    m_inClass = true;
    m_visibility = 0;
}

void CPPOutputStream::beginClass(char const* declaration)
{
    writeIndent();
    print(declaration, "\n");
    beginBlock();
    m_inClass = true;
}

void CPPOutputStream::endClass()
{
    endClass(nullptr);
}

void CPPOutputStream::endClass(char const* name)
{
    m_inClass = false;
    endBlock(name, true);
}

void CPPOutputStream::writeVisibility(unsigned int modifiers)
{
    writeIndent(m_level);
    if (modifiers & PUBLIC)
        put("public:\n");
    else if (modifiers & PROTECTED)
        put("protected:\n");
    else if (modifiers & PRIVATE)
        put("private:\n");
    m_visibility = modifiers & VISIBILITY;
}

void CPPOutputStream::writeModifier(unsigned int modifiers)
{
    if ((modifiers & VISIBILITY) != m_visibility)
        writeVisibility(modifiers);
    writeIndent();
    if (modifiers & INLINE)
        put("inline ");
    if (modifiers & STATIC)
        put("static ");
    if (modifiers & VIRTUAL)
        put("virtual ");
    if (modifiers & CONST)
        put("const ");
}

void CPPOutputStream::writeArguments(CPPARGUMENTtag const* args, int count)
{
    put("(");
    if (args) {
        for (int i = 0; i < count; ++i)
            print(i > 0 ? ", " : " ", args[i].type, " ", args[i].name);
        put(" ");
    }
    put(")");
}

void CPPOutputStream::writeFieldName(char const* type, char const* name, unsigned int modifiers, bool qualified)
{
    writeModifier(modifiers);
    print(type, " ");
    if (qualified)
        print(m_className, "::");
    put(name);
}

void CPPOutputStream::writeFieldDecl(char const* type, char const* name, unsigned int modifiers)
{
    writeField(type, name, modifiers, nullptr, nullptr, false);
}

void CPPOutputStream::writeField(
    char const* type, char const* name, unsigned int modifiers, char const* ctorArgs, char const* value, bool qualified)
{
    writeFieldName(type, name, modifiers, qualified);
    if (ctorArgs)
        print("( ", ctorArgs, " )");
    if (value)
        print(" = ", value);
    put(";\n");
}

void CPPOutputStream::writeMethodDecl(
    char const* returnType, char const* name, unsigned int modifiers, CPPARGUMENTtag const* args, int count)
{
    writeModifier(modifiers & ~CONST);
    writeSignature(returnType, nullptr, name, modifiers, args, count);
    put(";\n");
}

void CPPOutputStream::writeConstructorDecl(unsigned int modifiers, CPPARGUMENTtag const* args, int count)
{
    writeModifier(modifiers);
    put(m_className);
    writeArguments(args, count);
    put(";\n");
}

void CPPOutputStream::writeDestructorDecl(unsigned int modifiers)
{
    writeModifier(modifiers);
    print("~", m_className, "();\n");
}

void CPPOutputStream::beginField(char const* type, char const* name, unsigned int modifiers, bool qualified)
{
    writeFieldName(type, name, modifiers, qualified);
    m_fieldValues = 0;
}

void CPPOutputStream::beginArrayField(char const* type, char const* name, int modifiers, bool qualified)
{
    beginField(type, name, static_cast<unsigned int>(modifiers), qualified);
    put("[] ");
}

void CPPOutputStream::addFieldValue(char const* value)
{
    if (m_fieldValues++ == 0) {
        put(" =\n");
        beginBlock();
    } else {
        put(",\n");
    }
    writeIndent();
    put(value);
}

void CPPOutputStream::endField()
{
    if (m_fieldValues == 0)
        return put(";\n");
    put("\n");
    endBlock(nullptr, true);
}

void CPPOutputStream::writeSignature(
    char const* returnType, char const* scope, char const* name, unsigned int modifiers, CPPARGUMENTtag const* args, int count)
{
    if (returnType)
        print(returnType, " ");
    if (scope)
        print(scope, "::");
    put(name);
    writeArguments(args, count);
    if (modifiers & CONST)
        put(" const");
}

void CPPOutputStream::beginMethod(char const* returnType, char const* name, unsigned int modifiers, CPPARGUMENTtag const* args, int count)
{
    beginDefinition(returnType, modifiers & INLINE ? nullptr : m_className.value(), name, modifiers, args, count);
}

void CPPOutputStream::beginFunction(char const* returnType, char const* name, unsigned int modifiers, CPPARGUMENTtag const* args, int count)
{
    beginDefinition(returnType, nullptr, name, modifiers, args, count);
}

void CPPOutputStream::beginDefinition(
    char const* returnType, char const* scope, char const* name, unsigned int modifiers, CPPARGUMENTtag const* args, int count)
{
    if (modifiers & INLINE)
        writeModifier(modifiers & ~CONST);
    else
        print("\n", RULE);
    writeSignature(returnType, scope, name, modifiers, args, count);
    m_inlineBody = (modifiers & (INLINE | BLOCK_BODY)) == INLINE;
    if (m_inlineBody)
        return put(" { ");
    m_newlineDue = true;
    beginBlock();
}

void CPPOutputStream::endMethod()
{
    if (!m_inlineBody)
        return endBody();
    put("}\n");
    m_inlineBody = false;
}

void CPPOutputStream::beginConstructor(
    unsigned int modifiers, CPPARGUMENTtag const* args, int count, CPPINITIALIZERtag const* inits, int initCount)
{
    print("\n", modifiers & INLINE ? "" : RULE, m_className, "::", m_className);
    writeArguments(args, count);
    m_newlineDue = true;
    for (int i = 0; i < initCount; ++i)
        print(i == 0 ? "\n\t:\t" : ",\n\t\t", inits[i].member, "( ", inits[i].value, " )");
    beginBlock();
}

void CPPOutputStream::endBody()
{
    endBlock(nullptr, false);
    m_newlineDue = true;
}

void CPPOutputStream::beginDestructor(unsigned int modifiers)
{
    print("\n", modifiers & INLINE ? "" : RULE, m_className, "::~", m_className, "()");
    m_newlineDue = true;
    beginBlock();
}

void CPPOutputStream::writeStatement(char const* text)
{
    if (m_inlineBody)
        return print(text, " ");
    writeIndent();
    print(text, "\n");
}

void CPPOutputStream::writeIndentedStatement(char const* text)
{
    writeIndentedStatement(text, m_inClass ? 2 : 1);
}

void CPPOutputStream::writeIndentedStatement(char const* text, int extra)
{
    writeIndent(m_level + extra);
    print(text, "\n");
}

void CPPOutputStream::writeIndent(int count)
{
    if (m_newlineDue)
        put("\n");
    m_newlineDue = false;
    for (; count > 0; count -= static_cast<int>(TABS.size()))
        put(TABS.substr(0, static_cast<std::size_t>(count)));
}

void CPPOutputStream::writeIndent()
{
    writeIndent(m_inClass ? m_level + 1 : m_level);
}

void CPPOutputStream::writeComment(char const* text)
{
    writeComment(text, "/*", "|  ", "*/");
}

void CPPOutputStream::writeSlashComment(char const* text)
{
    writeComment(text, nullptr, "// ", nullptr);
}

void CPPOutputStream::beginDoxygenComment()
{
    m_documentation.setLength(0);
}

void CPPOutputStream::writeDoxygenField(char const* tag, char const* text)
{
    if (tag)
        m_documentation.append('\\').append(tag);
    if (tag && text)
        m_documentation.append("  ");
    m_documentation.append(text);
    if (tag || text)
        m_documentation.append('\n');
}

void CPPOutputStream::endDoxygenComment()
{
    writeComment(m_documentation.value(), "/**", "|  ", "*/");
    m_documentation.setLength(0);
}

void CPPOutputStream::writeComment(char const* text, char const* opening, char const* linePrefix, char const* closing)
{
    if (!text)
        return;
    std::string const content = closing ? commentText(text) : text;
    std::string_view rest(content);
    rest.remove_prefix(std::min(rest.find_first_not_of("\t\n\r "), rest.size()));
    rest = rest.substr(0, rest.find_last_not_of("\t\n\r ") + 1);

    if (rest.size() <= COMMENT_WIDTH && rest.find_first_of("\n\r") == std::string_view::npos) {
        writeIndent();
        opening ? print(opening, "  ") : put(linePrefix);
        put(rest);
        closing ? print("  ", closing) : put(afterLine(rest));
        return put("\n");
    }

    auto const writeLine = [this](auto const&... parts) {
        writeIndent();
        print(parts..., "\n");
    };
    if (opening)
        writeLine(opening);
    for (;;) {
        std::size_t const length = std::min({rest.find_first_of("\n\r"), rest.find(' ', COMMENT_WIDTH + 1), rest.size()});
        std::string_view const line = rest.substr(0, length);
        writeLine(linePrefix, line, closing ? "" : afterLine(line));
        if (length == rest.size())
            break;
        rest.remove_prefix(length + 1);
    }
    if (closing)
        writeLine(closing);
}

}
