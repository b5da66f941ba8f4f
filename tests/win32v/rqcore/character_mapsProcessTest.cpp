#include "win32v/rqcore/FailingAllocation.h"
#include "win32v/rqcore/MapFile.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

TEST(CharacterMaps, DontRememberAFailure)
{
    // The first of the file's maps is built out of the second, only the third has the character for what can't be mapped, and the last is
    // better than the one built in.
    MapFile file({
        {0x20300100, {4, 0x20, 0x31, 1, 0, 5, 1, 6, 0, 0xC0, 1}},
        {0x20310100, {5, 2, 6, 0, 0xC1, 1}},
        {0x20320100, {5, 3, 6, 0x22, 0x60, 1}},
        {0x201A0100, {5, 4, 6, 0, 0xC2, 1}},
    });
    CharMapHost const host = MapFile::host();
    CharMapRequest const request{0, 0x2260, 3, 0, 0, CHARSET_UNICODE, {0x20300100, 0x20320100, 0x201A0100}};
    struct {
        unsigned int character;
        CharMapResult result;
    } const cases[] = {{0xC0, {0, 1}}, {0xC1, {0, 2}}, {0xC2, {2, 4}}, {0xC3, {1, 3}}};

    for (int* const callsToFailure : {&file.callsToFailure, &allocationsToFailure}) {
        int call = 0;
        for (; *callsToFailure < 0; ++call) {
            SCOPED_TRACE(call);
            Runtime const runtime(THREADMODEL_PTHREADS);
            ASSERT_EQ(Win32VCharMapInit(&host), 0u);
            *callsToFailure = call;
            CharMapState state;
            CharMapResult result;
            Win32VCreateMap(&state, &request);
            Win32VMapCharRtn(&state, 0xC0, &result);

            // From here on nothing fails.
            if (!state.map)
                Win32VCreateMap(&state, &request);
            for (auto const& c : cases) {
                Win32VMapCharRtn(&state, c.character, &result);
                EXPECT_EQ(result.target, c.result.target) << c.character;
                EXPECT_EQ(result.code, c.result.code) << c.character;
            }
            Win32VCharMapDeInit();
        }
        EXPECT_GT(call, 10);
        *callsToFailure = -1;
    }
}
