// Prints src/rq_core/io/NameTries.cpp. To be run after a change of the lists in src/rq_core/io/names.

#include "io/RebuiltNameTries.h"

#include <cstdio>

namespace {

constexpr std::size_t LINE_LENGTH = 140;

// Prints decimal numbers, each with its comma, and starts a new line before LINE_LENGTH would be
// passed. The byte 255 takes four characters, so 35 of them fill a line.
void printBytes(std::string const& bytes)
{
    std::string line;
    for (char const c : bytes) {
        // Without the cast, a byte from 128 on would come out negative where char is signed.
        std::string const number = std::to_string(static_cast<unsigned char>(c)) + ",";
        if (line.size() + number.size() > LINE_LENGTH) {
            std::puts(line.c_str());
            line.clear();
        }
        line += number;
    }
    std::puts(line.c_str());
}

}

int main()
{
    auto const tries = rebuiltNameTries();
    std::puts("// Printed by print_name_tries.\n"
              "// clang-format off\n\n"
              "#include \"rq_core/io/NameTries.h\"\n\n"
              "namespace qel {\n\n"
              "namespace {\n");
    for (auto const& trie : tries) {
        std::printf("constexpr unsigned char %s_BLOCK[] = {\n", trie.name);
        printBytes(trie.bytes);
        std::puts("};\n");
    }
    std::puts("}\n");
    // The blocks belong to the unnamed namespace and the tries don't, hence a second loop after
    // its end.
    for (auto const& trie : tries)
        std::printf("constinit NameTrie const %s = {%s_BLOCK, sizeof %s_BLOCK};\n", trie.name, trie.name, trie.name);
    std::puts("\n}");
}
