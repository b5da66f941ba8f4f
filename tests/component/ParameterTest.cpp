/*
 * Checks how a Parameter describes itself and how parameter numbers are turned into names. The
 * description takes its name from the number, while name() returns the text given to the
 * constructor, so the two are tested separately.
 */
#include "rq_core/component/Parameter.h"

#include "rq_core/component/ParameterNames.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

using namespace qel;

TEST(Parameter, PrintsWhatItExpects)
{
    // The single byte E9 in the narrow name must come out as the character U+00E9, in the copy as
    // well.
    Parameter const width(VMROPT_GRAPHIC_WIDTH, UQOPTIONTYPE_INTEGER, true, "w\xE9");
    EXPECT_EQ(textOf(width.toString()), "integer VMROPT_GRAPHIC_WIDTH (required)");
    EXPECT_EQ(textOf(width.name()), u"w\u00E9");
    Parameter const copy(width);
    EXPECT_EQ(textOf(copy.toString()), textOf(width.toString()));
    EXPECT_EQ(textOf(copy.name()), u"w\u00E9");
    EXPECT_FALSE(copy.equals(width));

    // A null name is allowed and becomes an empty one.
    Parameter const unnamed(11, UQOPTIONTYPE_STRING_LIST, false, static_cast<char const*>(nullptr));
    EXPECT_EQ(textOf(unnamed.toString()), "string-list (Unrecognized Parameter) (optional)");
    EXPECT_EQ(unnamed.name().length(), 0);
    EXPECT_EQ(textOf(Parameter().toString()), "unknown (Unrecognized Parameter) (optional)");
}

TEST(Parameter, NamesItsNumbers)
{
    EXPECT_STREQ(Parameter::paramIdToString(1), "VMROPT_EX_OUTPUTCHARACTERSET");
    EXPECT_STREQ(Parameter::paramIdToString(286145), "VMROPT_URLPATH_RESOURCES");
    EXPECT_STREQ(Parameter::paramIdToString(0x1C020060), "VMRPARAM_SMARTARTTOVECT_SUPPRESSTRANSFORMS");
    // Numbers in gaps and just past a named one count as unknown: 0x1C020060 has a name,
    // 0x1C020061 has none. They get a text, never null.
    for (unsigned int const unnamed : {0u, 11u, 46u, 129u, 0x1C010012u, 0x1C020061u, ~0u})
        EXPECT_STREQ(Parameter::paramIdToString(unnamed), "(Unrecognized Parameter)") << unnamed;
}
