/*
 * Checks a stream that writes C++ source: include guards, classes, members, method bodies and
 * comments. Calls come in the order of the text, apart from includes and superclasses, which are
 * announced before writeHeader and beginClass. The stream gets the class name when it is made,
 * keeps track of the indentation and the current access label, and the tests compare its text
 * character by character.
 */
#include "rq_core/io/CPPOutputStream.h"

#include "io/RecordedOutput.h"

#include <gtest/gtest.h>

#include <functional>

using qel::CPPOutputStream;

namespace {

// The line of 75 characters that stands above methods and constructors defined outside their
// class.
std::string const RULE = "//" + std::string(73, '-') + "\n";

// The text is copied while the stream still exists, so whatever its destructor might add is not
// part of the result.
std::string written(std::function<void(CPPOutputStream&)> const& calls)
{
    RecordedOutput output;
    CPPOutputStream source(output, "Foo");
    calls(source);
    return output.text;
}

}

TEST(CPPOutputStream, WritesAClass)
{
    auto const calls = [](CPPOutputStream& source) {
        // The guard MY_Foo_H is made of this prefix, the name given to the constructor and "_H";
        // endUseOnce needs the same prefix for its comment.
        source.beginUseOnce("MY");
        source.addGlobalInclude("stdio.h");
        source.addLocalInclude("Bar.h");
        source.writeHeader();
        // Has to come before beginClass, which writes the list of superclasses into the head of
        // the class.
        source.addSuperclass("Bar");
        source.beginClass();
        source.writeMethodDecl("int", "get", CPPOutputStream::PUBLIC | CPPOutputStream::CONST, nullptr, 0);
        // A label is written when the access differs from that of the member before, here
        // "private:" after "public:".
        source.writeFieldDecl("int", "m_value", CPPOutputStream::PRIVATE);
        source.endClass();
        // Outside the class the name is qualified, giving Foo::get, and the rule is put above it.
        source.beginMethod("int", "get", CPPOutputStream::CONST, nullptr, 0);
        source.writeStatement("return m_value;");
        source.endMethod();
        source.endUseOnce("MY");
    };
    EXPECT_EQ(written(calls), R"(#ifndef MY_Foo_H
#define MY_Foo_H

#include <stdio.h>
#include "Bar.h"


class Foo : public Bar
	{
	public:
		int get() const;
	private:
		int m_value;
	};

)" + RULE + R"(int Foo::get() const
	{
	return m_value;
	}
#endif /* MY_Foo_H */
)");
}

TEST(CPPOutputStream, LaysOutEveryKindOfMember)
{
    using enum CPPOutputStream::Modifier;
    qel::CPPARGUMENTtag const args[] = {{"int", "a"}, {"char", "b"}};
    // Each text is paired with the calls that must produce it. The calls pass names that do not
    // always fit together, as the layout alone is compared.
    struct {
        std::string text;
        std::function<void(CPPOutputStream&)> calls;
    } const cases[] = {
        {"namespace n {\nclass API Foo : public A, public B\n\t{\n\t} foo;\n}; /* namespace n */\n",
            [](CPPOutputStream& source) {
                // Without any includes the header is empty, and the text begins with the
                // namespace.
                source.writeHeader();
                source.beginNamespace("n");
                source.setClassPrefix("API");
                source.addSuperclass("A");
                source.addSuperclass("B");
                source.beginClass();
                // The argument names a variable that is declared together with the class.
                source.endClass("foo");
                source.endNamespace("n");
            }},
        {"struct S\n\t{\n\tpublic:\n\t\tvirtual ~Foo();\n\t\tFoo( int a, char b );\n\tpublic:\n\t\tstatic const int N = 1;\n"
         "\t\t\tx = 1;\n\t};\n",
            [&](CPPOutputStream& source) {
                // Replaces the whole head of the class, while constructor and destructor still
                // take the name Foo from the stream.
                source.beginClass("struct S");
                source.writeDestructorDecl(PUBLIC | VIRTUAL);
                source.writeConstructorDecl(PUBLIC, args, 2);
                // Makes the stream forget the current label, so "public:" is written again
                // although the access stays the same.
                source.resetModifier();
                source.writeField("int", "N", PUBLIC | STATIC | CONST, nullptr, "1", false);
                source.writeIndentedStatement("x = 1;");
                source.endClass();
            }},
        {"inline int get( ) const { a; b; }\ninline int get()\n\t{\n\ta;\n\t\tb;\n\t}\n\ninline int c() { }\n",
            [&](CPPOutputStream& source) {
                // INLINE alone puts the method on one line and leaves out "Foo::" and the rule. An
                // array of arguments with the count 0 gives "( )", a null pointer "()".
                source.beginMethod("int", "get", INLINE | CONST, args, 0);
                source.writeStatement("a;");
                source.writeStatement("b;");
                source.endMethod();
                // BLOCK_BODY spreads the body over several lines, where writeIndentedStatement
                // adds one more tab.
                source.beginMethod("int", "get", INLINE | BLOCK_BODY, nullptr, 0);
                source.writeStatement("a;");
                source.writeIndentedStatement("b;");
                source.endMethod();
                source.beginFunction("int", "c", INLINE, nullptr, 0);
                source.endFunction();
            }},
        {"\n" + RULE + "Foo::Foo()\n\t:\ta( 1 ),\n\t\tb( 2 )\n\t{\n\t}\n" + "\nFoo::~Foo()\n\t{\n\t}\n",
            [](CPPOutputStream& source) {
                qel::CPPINITIALIZERtag const inits[] = {{"a", "1"}, {"b", "2"}};
                source.beginConstructor(0, nullptr, 0, inits, 2);
                source.endConstructor();
                // Compared with the constructor above, INLINE drops the rule here; the word
                // "inline" is not written, and the name stays qualified.
                source.beginDestructor(INLINE);
                source.endDestructor();
            }},
        {"int Foo::a;\nint b[]  =\n\t{\n\t1,\n\t2\n\t};\nA a( 1 );\n",
            [](CPPOutputStream& source) {
                // The last argument decides whether the name is qualified: true gives Foo::a,
                // false in the next field plain b.
                source.beginField("int", "a", 0, true);
                source.endField();
                source.beginArrayField("int", "b", 0, false);
                // The comma is put between the values, so the last one has none.
                source.addArrayFieldValue("1");
                source.addArrayFieldValue("2");
                source.endArrayField();
                // The fourth argument is written in parentheses, as a( 1 ); the fifth, used for N
                // above, follows an equals sign.
                source.writeField("A", "a", 0, "1", nullptr, false);
            }},
    };
    for (auto const& c : cases)
        EXPECT_EQ(written(c.calls), c.text);
}

TEST(CPPOutputStream, WrapsComments)
{
    // Too long to have anything behind it on its line, so the text that follows is wrapped. Words
    // are not cut, and text in front of a long word stays with it: "y " and the 76 characters
    // share a line of 78.
    std::string const word(76, 'x');
    struct {
        std::string text;
        std::string comment;
        std::string slashComment;
    } const cases[] = {
        {"Hello", "/*  Hello  */\n", "// Hello\n"},
        {" \t\r\n", "/*    */\n", "// \n"},
        {"\na\r\nb ", "/*\n|  a\n|  \n|  b\n*/\n", "// a\n// \n// b\n"},
        {word.substr(1), "/*  " + word.substr(1) + "  */\n", "// " + word.substr(1) + "\n"},
        {word + " y z", "/*\n|  " + word + "\n|  y z\n*/\n", "// " + word + "\n// y z\n"},
        {"y " + word + " z", "/*\n|  y " + word + "\n|  z\n*/\n", "// y " + word + "\n// z\n"},
        // "*/" doesn't end the comment, and a backslash doesn't take the next line into it.
        {"/home/*/a **//", "/*  /home/* /a ** //  */\n", "// /home/*/a **//\n"},
        {"C:\\a\\", "/*  C:\\a\\  */\n", "// C:\\a\\.\n"},
        {"Why?\?/", "/*  Why?\?/  */\n", "// Why?\?/.\n"}, // which C++14 reads as a backslash
        {"a\\ \n*/b", "/*\n|  a\\ \n|  * /b\n*/\n", "// a\\ .\n// */b\n"},
    };
    for (auto const& c : cases) {
        EXPECT_EQ(written([&](CPPOutputStream& source) { source.writeComment(c.text.c_str()); }), c.comment);
        EXPECT_EQ(written([&](CPPOutputStream& source) { source.writeSlashComment(c.text.c_str()); }), c.slashComment);
    }

    auto const documentation = [](CPPOutputStream& source) {
        // A null comment leaves no trace, not even an empty pair of marks.
        source.writeComment(nullptr);
        source.beginDoxygenComment();
        // Without a command just the text is written, without a text just the command, and with
        // neither no line at all.
        source.writeDoxygenField(nullptr, "Counts.");
        source.writeDoxygenField("param", "a*/");
        source.writeDoxygenField("internal", nullptr);
        source.writeDoxygenField(nullptr, nullptr);
        source.endDoxygenComment();
    };
    EXPECT_EQ(written(documentation), "/**\n|  Counts.\n|  \\param  a* /\n|  \\internal\n*/\n");
}

TEST(CPPOutputStream, EndsItsFileWithALineBreak)
{
    RecordedOutput output;
    // This stream is destroyed at the end of the statement, which leaves the output open for the
    // next one.
    CPPOutputStream(output, "Foo").write('x');
    EXPECT_EQ(output.closed, 0);
    CPPOutputStream(output, "Foo").close();
    // Both streams together have added a single line break.
    EXPECT_EQ(output.text, "x\n");
    EXPECT_EQ(output.closed, 1);
}
