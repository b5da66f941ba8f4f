/*
 * Checks how arguments of each kind turn a text into a value, and what they report when they
 * refuse it. A text goes in through setValue(), which answers whether it was accepted and, if
 * asked, why not; isSet() and the value are then compared, and resetValue() leads back to the
 * default. The path tests work on real files in scratch directories, and one of them changes the
 * current directory of the process for a while.
 */
#include "rq_core/program/CommandLineArg.h"

#include "rq_core/io/File.h"
#include "util/ScratchDirectory.h"
#include "util/Texts.h"
#include "util/Throws.h"

using namespace qel;

namespace {

// An empty reason means that the text is accepted. The value is compared in both cases, so for a
// refused text it tells what the argument holds afterwards.
struct NumberCase {
    char const* text;
    double value;
    char const* reason;
};

// The argument is reused for the whole table, hence the reset before each case. Taking the table
// as an array reference lets the braced lists at the calls give COUNT.
template<typename Argument, std::size_t COUNT>
void expectNumbers(Argument&& argument, NumberCase const (&cases)[COUNT])
{
    for (NumberCase const& c : cases) {
        SCOPED_TRACE(c.text ? c.text : "(null)");
        bool const accepted = !*c.reason;
        argument.resetValue();
        String reason;
        EXPECT_EQ(argument.setValue(c.text, &reason), accepted);
        EXPECT_STREQ(reason.value(), c.reason);
        EXPECT_EQ(argument.value(), c.value);
        EXPECT_EQ(argument.isSet(), accepted);
        // The answer must be the same when the caller wants no reason and passes null.
        EXPECT_EQ(argument.setValue(c.text, nullptr), accepted);
    }
}

}

TEST(CommandLineArg, HasAFlagOfLetters)
{
    EXPECT_STREQ(BooleanArg('v', "", "").flag().value(), "v");
    EXPECT_STREQ(BooleanArg("Verbose", "", "").flag().value(), "Verbose");
    // A null character, an empty text and a null pointer all mean that there is no flag, which is
    // how positional arguments are made.
    for (CommandLineFlag const& none : {CommandLineFlag('\0'), CommandLineFlag(""), CommandLineFlag(nullptr)})
        EXPECT_EQ(BooleanArg(none, "", "").flag().length(), 0);
    // A digit, a hyphen, a byte beyond ASCII and a space are each refused by the constructor, so a
    // bad flag shows up before any command line is read.
    for (char const* const flag : {"o1", "-o", "\xE9", " "})
        expectException(15, "Flag characters must be uppercase or lowercase letters", [=] { BooleanArg(flag, "", ""); });
}

TEST(IntegerArg, ReadsWholeNumbers)
{
    char const* const invalid = "Must be a valid integer number";
    // Reading stops at a minus behind a digit, so 5-3 gives 5. 2147483648 is one more than an int
    // can hold, and 4294967297 would become 1 if it wrapped round at 32 bits; both must be
    // refused.
    expectNumbers(IntegerArg("n", "", false),
        {{"7", 7, ""}, {"-12", -12, ""}, {"007", 7, ""}, {"5-3", 5, ""}, {"5-", 5, ""}, {"-2147483648", INT_MIN, ""}, {"", 0, invalid},
            {nullptr, 0, invalid}, {"-", 0, invalid}, {"--5", 0, invalid}, {"+5", 0, invalid}, {" 5", 0, invalid}, {"1.5", 0, invalid},
            {"2147483648", 0, invalid}, {"4294967297", 0, invalid}});
    // A number outside the range is refused but stays readable: 42 leaves value() at 42 with
    // isSet() false. A text that is no number leaves the value of the reset, here 1, which equals
    // the lower bound.
    expectNumbers(IntegerArg('n', "n", "", 1, 10, false),
        {{"1", 1, ""}, {"10", 10, ""}, {"0", 0, "Must be in the range {1..10}"}, {"42", 42, "Must be in the range {1..10}"},
            {"x", 1, invalid}});
}

TEST(FloatArg, ReadsDecimalNumbers)
{
    char const* const invalid = "Must be a valid floating point number";
    // 400 nines exceed the largest double, which is about 1.8e308, so the text looks like a number
    // but has no finite value.
    std::string const huge(400, '9');
    // A point needs no digits on one of its sides, but a point alone is refused, as are exponents,
    // a comma and nan. As with integers, a later minus ends the number: 1.5-2 gives 1.5.
    expectNumbers(FloatArg("x", "", false),
        {{"1.5", 1.5, ""}, {"0.1", 0.1, ""}, {".5", 0.5, ""}, {"5.", 5, ""}, {"-0.25", -0.25, ""}, {"1.5-2", 1.5, ""}, {".-5", 0, ""},
            {"", 0, invalid}, {".", 0, invalid}, {"1e5", 0, invalid}, {"1.2.3", 0, invalid}, {"--1", 0, invalid}, {"1,5", 0, invalid},
            {"nan", 0, invalid}, {huge.c_str(), 0, invalid}});
    expectNumbers(FloatArg("x", "", 0, 1.5, false), {{"1.5", 1.5, ""}, {"2", 2, "Must be in the range {0..1.5}"}});
}

TEST(StringArg, TakesAllowedWords)
{
    StringArg format('f', "format", "", "pdf", false);
    // A default fills the value without making the argument count as given.
    EXPECT_FALSE(format.isSet());
    // Until a word is mapped, every text is accepted and has the mapped value -1.
    EXPECT_TRUE(format.setValue("any", nullptr));
    EXPECT_EQ(format.mappedValue(), -1);
    format.resetValue();
    EXPECT_FALSE(format.isSet());

    // The value is the default pdf at this point: mapping html answers -1, and mapping pdf answers
    // its number 3.
    EXPECT_EQ(format.mapValue("html", 5), -1);
    EXPECT_EQ(format.mapValue("pdf", 3), 3);
    EXPECT_TRUE(format.setValue("html", nullptr));
    EXPECT_EQ(format.mappedValue(), 5);
    EXPECT_STREQ(StringArg(format).value().value(), "html");
    EXPECT_TRUE(StringArg(format).setValue("doc", nullptr)); // a copy takes every word

    String reason("old");
    // Case matters here. The refusal keeps the earlier text html but takes away its number, so
    // value() and mappedValue() no longer belong together until the next reset.
    EXPECT_FALSE(format.setValue("HTML", &reason));
    EXPECT_STREQ(reason.value(), "Must be one of the defined values for this argument");
    EXPECT_STREQ(format.value().value(), "html");
    EXPECT_EQ(format.mappedValue(), -1);
    format.resetValue();
    EXPECT_STREQ(format.value().value(), "pdf");
    EXPECT_EQ(format.mappedValue(), 3);
}

TEST(StringListArg, TakesAllowedWords)
{
    StringListArg words("words", "", false, false);
    EXPECT_TRUE(words.setValue("any", nullptr));
    // An empty text is a word like others and becomes an entry of the list.
    EXPECT_TRUE(words.setValue("", nullptr));
    EXPECT_EQ(textsOf(words.values()), (std::vector<std::string>{"any", ""}));
    EXPECT_EQ(textsOf(StringListArg(words).values()), textsOf(words.values()));
    EXPECT_EQ(words.mappedValues().size(), 0);
    words.resetValue();
    EXPECT_EQ(words.values().size(), 0);

    EXPECT_EQ(words.mapValue("pdf", 3), -1);
    // Mapping a word again replaces its number and answers the old one, 3.
    EXPECT_EQ(words.mapValue("pdf", 4), 3);
    // The last constructor argument decides whether case matters. With false, PDF finds pdf and
    // its number 4, yet the list keeps the spelling that was given.
    EXPECT_TRUE(words.setValue("PDF", nullptr));
    EXPECT_FALSE(words.setValue("doc", nullptr));
    EXPECT_EQ(textsOf(words.values()), std::vector<std::string>{"PDF"});
    EXPECT_EQ(words.mappedValues().last(), 4);

    StringListArg exact('w', "words", "", false, true);
    exact.mapValue("pdf", 3);
    EXPECT_FALSE(exact.setValue("PDF", nullptr));
}

TEST(PathArg, LeadsWhereItMust)
{
    ScratchDirectory const directory;
    std::string const missing = directory / "missing";
    std::string const file = directory.write("file");
    char const* const existing = "Must refer to an existing file or directory";
    char const* const notFile = "Must not refer to an existing file";
    char const* const notDirectory = "Must not refer to an existing directory";
    // Each row holds the reasons for a path that doesn't exist, a file and a directory, where an
    // empty reason means acceptance. The dispositions given as plain numbers, 5 and 20, restrict
    // nothing.
    struct {
        int disposition;
        // The reasons for refusing each of them.
        char const* missing;
        char const* file;
        char const* directory;
        // The same in a list, where it differs.
        char const* missingInList = nullptr;
        char const* fileInList = nullptr;
        char const* directoryInList = nullptr;
    } const cases[] = {
        {UQPATH_ANY, "", "", ""},
        {UQPATH_FILE, "", "", "Must refer to a file"},
        {UQPATH_DIRECTORY, "", "Must refer to a directory", ""},
        {5, "", "", ""},
        {UQPATH_EXISTING, existing, "", ""},
        {UQPATH_EXISTING_FILE, "Must refer to an existing file", "", "Must refer to an existing file", "Must refer to a file", "",
            "Must refer to a file"},
        {UQPATH_EXISTING_DIRECTORY, "Must refer to an existing directory", "Must refer to an existing directory", "",
            "Must refer to a directory", "Must refer to a directory", ""},
        {20, "", "", ""},
        {UQPATH_NEW_FILE, "", notFile, notDirectory},
        {UQPATH_NEW_DIRECTORY, "", notFile, notDirectory},
    };
    for (auto const& c : cases) {
        auto const disposition = static_cast<UQPathDispositiontag>(c.disposition);
        // Both kinds of argument are built anew for each path, so nothing carries over from an
        // earlier one.
        auto const expect = [&](std::string const& path, char const* reason, char const* reasonInList) {
            SCOPED_TRACE(std::to_string(c.disposition) + path);
            PathArg one("path", "", nullptr, false, disposition);
            String given;
            EXPECT_EQ(one.setValue(path.c_str(), &given), !*reason);
            EXPECT_STREQ(given.value(), reason);
            EXPECT_EQ(one.isSet(), !*reason);
            EXPECT_EQ(one.path() ? textOf(one.path()->toString()) : "", *reason ? "" : path);

            PathListArg list("path", "", false, disposition);
            // Without this, a reason left by the single argument could pass for one given by the
            // list.
            given = "";
            EXPECT_EQ(list.setValue(path.c_str(), &given), !*reason);
            EXPECT_STREQ(given.value(), reasonInList ? reasonInList : reason);
            EXPECT_EQ(list.isSet(), !*reason);
            // The comparison turns acceptance into a count: one path when accepted, none when
            // refused.
            EXPECT_EQ(list.paths().size(), !*reason);
        };
        expect(missing, c.missing, c.missingInList);
        expect(file, c.file, c.fileInList);
        expect(directory.path(), c.directory, c.directoryInList);
    }
}

TEST(PathArg, RefusesRelativePathsInADeletedDirectory)
{
    // The current directory belongs to the whole process, so it is kept here and restored at the
    // end; otherwise later tests would start in a directory that is gone.
    std::filesystem::path const before = std::filesystem::current_path();
    {
        ScratchDirectory const directory;
        std::filesystem::current_path(directory.path());
    }
    // Even a relative default must not make the constructor throw here, though it can't be
    // resolved.
    PathArg path("path", "", "default", false, UQPATH_ANY);
    PathListArg list("path", "", false, UQPATH_ANY);
    for (CommandLineArg* const argument : std::initializer_list<CommandLineArg*>{&path, &list}) {
        String reason;
        EXPECT_FALSE(argument->setValue("file", &reason));
        EXPECT_STREQ(reason.value(), "Must be an absolute path, since the current directory was deleted or its path is too long");
        EXPECT_FALSE(argument->isSet());
        // An absolute path doesn't depend on the current directory and is still accepted.
        EXPECT_TRUE(argument->setValue("/file", nullptr));
    }
    std::filesystem::current_path(before);
}

TEST(PathArg, GoesBackToItsDefault)
{
    ScratchDirectory const directory;
    std::string const file = directory.write("file");
    std::string const other = directory.write("other");
    PathArg path('p', "path", "", file.c_str(), true, UQPATH_EXISTING_FILE);
    // Unlike the default of a StringArg, a default path that fits its disposition makes the
    // argument count as given.
    EXPECT_TRUE(path.isSet());
    EXPECT_TRUE(path.setValue(other.c_str(), nullptr));
    EXPECT_TRUE(path.setValue(path.path()->toString().value(), nullptr)); // its own text
    EXPECT_STREQ(path.path()->toString().value(), other.c_str());
    EXPECT_TRUE(PathArg(path).path()->equals(*path.path()));

    // A refused path leaves none, but the argument counts as given.
    EXPECT_FALSE(path.setValue(directory.path().c_str(), nullptr));
    EXPECT_EQ(path.path(), nullptr);
    EXPECT_TRUE(path.isSet());
    path.resetValue();
    EXPECT_STREQ(path.path()->toString().value(), file.c_str());

    // The default is tested again on the reset: once its file is gone, there is no path and the
    // argument no longer counts as given.
    std::filesystem::remove(file);
    path.resetValue();
    EXPECT_EQ(path.path(), nullptr);
    EXPECT_FALSE(path.isSet());
    EXPECT_TRUE(path.setValue(other.c_str(), nullptr));
    // An empty text is accepted but takes the path away, which is how a given path can be
    // withdrawn.
    EXPECT_TRUE(path.setValue("", nullptr));
    EXPECT_FALSE(path.isSet());
}

TEST(PathListArg, KeepsEveryPath)
{
    PathListArg paths('p', "paths", "", false, UQPATH_ANY);
    EXPECT_TRUE(paths.setValue("/a", nullptr));
    EXPECT_TRUE(paths.setValue("/b", nullptr));
    EXPECT_TRUE(paths.setValue("", nullptr)); // no path
    EXPECT_EQ(paths.paths().size(), 2);
    // The copy needs a list of its own, since the original is emptied next.
    PathListArg const copy(paths);
    paths.resetValue();
    EXPECT_EQ(paths.paths().size(), 0);
    EXPECT_FALSE(paths.isSet());
    EXPECT_STREQ(copy.paths().last()->toString().value(), "/b");
}
