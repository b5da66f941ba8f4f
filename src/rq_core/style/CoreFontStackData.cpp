#include "rq_core/style/CoreFontStackData.h"

#include "rq_core/util/Utf16Literal.h"

#include <array>

namespace qel {

template<Utf16Literal... NAMES>
static consteval std::array<unsigned short const*, sizeof...(NAMES) + 1> stackOf()
{
    return {utf16<NAMES>..., nullptr};
}

#define STACK(NUMBER, KEY, ...) constinit std::array CFS_STACK_##NUMBER##_##KEY = stackOf<__VA_ARGS__>();
#include "rq_core/style/names/FontStacks.inc"

#define ALIAS(NUMBER, NAME, POSTSCRIPT_NAME) constinit std::array CFS_ALIAS_##NUMBER{utf16<NAME>, utf16<POSTSCRIPT_NAME>};
#include "rq_core/style/names/FontAliases.inc"

constinit unsigned short const** CFS_STACKS[] = {
#define STACK(NUMBER, KEY, ...) CFS_STACK_##NUMBER##_##KEY.data(),
#include "rq_core/style/names/FontStacks.inc"
    nullptr};

constinit unsigned short const** CFS_ALIASMAP[] = {
#define ALIAS(NUMBER, NAME, POSTSCRIPT_NAME) CFS_ALIAS_##NUMBER.data(),
#include "rq_core/style/names/FontAliases.inc"
    nullptr};

}
