/*
 * Holds the process-wide block and lets hosts read and write its fields by slot number. A constant
 * table maps each number to an offset, a size and a kind of access; the getter and the setter both
 * look a slot up there and then act on its kind. Neither takes a lock.
 */
#include "rq_core/win32v/rqcore/global_data.h"

#include "rq_core/util/utf16_text.h"
#include "rq_core/win32v/rqcore/logger.h"

#include <cstring>
#include <iterator>

// Constant initialization makes the block and the two pointers into it usable by constructors of
// static objects that run before main().
constinit GlobalBlock gGlobalBlock{};
constinit HandlePool* const gWin32VCommonHandlePool = &gGlobalBlock.handlePool;
constinit CriticalSection** const gWin32VPoolCritSect = &gGlobalBlock.poolLock;

namespace {

enum class Access {
    NONE,
    ADDRESS, ///< handed out as the slot's address, stored by copying
    READ_ONLY,
    VALUE,   ///< handed out as the word in the slot
    POINTER, ///< the same, but what is stored is the argument itself
    TEXT,
};

struct Slot {
    Access access = Access::NONE;
    std::size_t offset = 0;
    std::size_t size = 0;
};

#define PLACE(field) offsetof(GlobalBlock, field), sizeof(GlobalBlock::field)

/// By slot number.
constexpr Slot SLOTS[] = {
    {Access::ADDRESS, 0, sizeof(GlobalBlock)},
    {Access::ADDRESS, PLACE(useCount)},
    {Access::READ_ONLY, PLACE(isInitialized)},
    {Access::ADDRESS, PLACE(outputLibraries)},
    {Access::ADDRESS, PLACE(outputSolutions)},
    {Access::ADDRESS, PLACE(hostPointer5)},
    {Access::ADDRESS, PLACE(handlePool)},
    {Access::ADDRESS, PLACE(handleLock)},
    {Access::ADDRESS, PLACE(poolLock)},
    {Access::ADDRESS, PLACE(hostPointer9)},
    {Access::POINTER, PLACE(hostPointer10)},
    {Access::TEXT, PLACE(hostText11)},
    {},
    {Access::TEXT, PLACE(hostText13)},
    {Access::ADDRESS, PLACE(hostNumber14)},
    {},
    {},
    {Access::ADDRESS, PLACE(hostPointer17)},
    {Access::ADDRESS, PLACE(libraryLock)},
    {Access::ADDRESS, PLACE(outputLock)},
    {Access::VALUE, PLACE(loggers)},
    {Access::VALUE, PLACE(emulLibrary)},
    {Access::VALUE, PLACE(dumperLibrary)},
    {Access::VALUE, PLACE(memchkLibrary)},
    {Access::ADDRESS, PLACE(threads)},
    {Access::ADDRESS, PLACE(threadLock)},
    {Access::ADDRESS, PLACE(threading)},
    {},
    {},
    {Access::ADDRESS, PLACE(threadModel)},
    {Access::READ_ONLY, PLACE(helperUseCount)},
};
// An entry's position is its slot number, so an unused number needs an empty entry. Dropping one
// would shift all slots after it.
static_assert(std::size(SLOTS) == 31);

#undef PLACE

Slot slotAt(unsigned int number)
{
    // A number past the end gets the same empty slot as an unused one, so callers test only for
    // Access::NONE.
    return number < std::size(SLOTS) ? SLOTS[number] : Slot{};
}

void* addressOf(Slot const& slot)
{
    return reinterpret_cast<unsigned char*>(&gGlobalBlock) + slot.offset;
}

}

void SYSGetGlobalData(unsigned int number, void* out)
{
    Slot const slot = slotAt(number);
    void* word = slot.access == Access::NONE ? nullptr : addressOf(slot);
    // For these kinds the address in `word` is replaced by what is stored there.
    if (slot.access == Access::VALUE || slot.access == Access::POINTER)
        std::memcpy(&word, word, sizeof word);
    std::memcpy(out, &word, sizeof word);
}

void SYSSetGlobalData(unsigned int number, void const* in)
{
    Slot const slot = slotAt(number);
    switch (slot.access) {
    case Access::NONE:
    case Access::READ_ONLY:
        break;
    case Access::ADDRESS:
    case Access::VALUE:
        // `in` may point into the block itself, for example when slot 0 is stored from its own
        // address, so the ranges can overlap.
        std::memmove(addressOf(slot), in, slot.size);
        break;
    case Access::POINTER:
        std::memcpy(addressOf(slot), &in, sizeof in);
        break;
    case Access::TEXT: {
        // The text is emptied first, so that appending amounts to copying. The limit counts 16-bit
        // units, not bytes: the 64 bytes of slot 11 give 32.
        auto* const text = static_cast<unsigned short*>(addressOf(slot));
        *text = 0;
        SPStringConcatFixedLen(text, static_cast<unsigned short const*>(in), static_cast<unsigned int>(slot.size / sizeof *text));
        break;
    }
    }
}

void SYSResetGlobalData()
{
    // This clears the pointers to chunks, locks and tables without releasing them. Whatever must
    // be freed through the block has to be freed before.
    std::memset(&gGlobalBlock, 0, sizeof gGlobalBlock);
}

void GlobalDataDeinit()
{
    SPLoggerDeInit();
}
