#include "rq_core/io/File.h"
#include "util/ScratchDirectory.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

namespace {

/// Reads the records by their offsets, like a program that was compiled without the headers of this library.
constexpr char READER[] = R"(
import ctypes, struct, sys

def read(layout, address):
    return struct.unpack('<' + layout, ctypes.string_at(address, struct.calcsize('<' + layout)))

def wide(address):
    text = b''
    while (unit := ctypes.string_at(address, 2)) != b'\0\0':
        text, address = text + unit, address + 2
    return text.decode('utf-16-le')

get = ctypes.CDLL(sys.argv[1]).UQGetComponentInfo
get.argtypes, get.restype = [ctypes.c_uint32], ctypes.c_void_p
index = 0
while record := get(index):
    (uid, *texts, zero, parameters, parameterCount, interfaces, interfaceCount, references, referenceCount, create, delete, data
        ) = read('5Q I4x Q I4x Q I4x Q I4x 3Q', record)
    print(ctypes.string_at(uid).decode(), *map(wide, texts), zero, bool(create and delete and data), sep=', ')
    for i in range(parameterCount):
        *numbers, name = read('IIH6xQ', parameters + 24 * i)
        print('reads', *numbers, wide(name))
    for title, rows, count in ('offers', interfaces, interfaceCount), ('needs', references, referenceCount):
        for i in range(count):
            print(title, *read('IIIH2x', rows + 16 * i))
    index += 1
)";

constexpr char EXPECTED[] = R"(urn:x-qel:c:test-source, Test, Does what a test wants, 1.0, Tests, 0, True
reads 4 2 1 width
reads 469827633 5 0 output
offers 12 61504 6000 0
offers 10 61504 6005 0
needs 11 61504 6001 1
needs 1 61504 6029 0
urn:x-qel:c:test-sink, Test, Does what a test wants, 1.0, Tests, 0, True
offers 11 61504 6001 0
)";

}

TEST(ComponentRecords, AreReadByTheirOffsets)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "python3 can't load a library with the sanitiser in it";
#endif
    ScratchDirectory const scratch;
    std::string const library = textOf(qel::File(*qel::File::getTechnologyDirectory(), "libvq_test.so").toString());
    std::string const output = scratch / "output";
    ASSERT_EQ(std::system(("python3 " + scratch.write("reader.py", READER) + " '" + library + "' >" + output).c_str()), 0);
    EXPECT_EQ(readFile(output), EXPECTED);
}
