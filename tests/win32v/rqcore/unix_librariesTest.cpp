#include "rq_core/win32v/rqcore/unix_layer.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

TEST(UnixLayer, LoadsLibraries)
{
    HVLIBRARY__* const library = SNLoadLibrary(units(u"libz.so.1"));
    ASSERT_NE(library, nullptr);
    auto const version = reinterpret_cast<char const* (*)()>(SNGetProcAddress(library, "zlibVersion"));
    ASSERT_NE(version, nullptr);
    EXPECT_EQ(version()[0], '1');
    EXPECT_EQ(SNGetProcAddress(library, "missing"), nullptr);
    EXPECT_EQ(SNFreeLibrary(library), 1);
    EXPECT_EQ(SNFreeLibrary(library), 0);
    EXPECT_EQ(SNGetProcAddress(library, "zlibVersion"), nullptr);

    EXPECT_NE(SNGetProcAddress(nullptr, "getpid"), nullptr);
    EXPECT_EQ(SNLoadLibrary(units(u"libmissing.so")), nullptr);
    EXPECT_EQ(SNLoadLibrary(nullptr), nullptr);
    EXPECT_EQ(SNNativeFreeLibrary(nullptr), 0);
}
