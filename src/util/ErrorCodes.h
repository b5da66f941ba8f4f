#pragma once

namespace qel {

// The codes of exceptions, which plain functions return too. The host has a text for each: see Throwable::setLoadErrorMessageProc().

constexpr unsigned int ERR_FILE_NOT_FOUND = 7;
constexpr unsigned int ERR_READ_OR_WRITE = 9; ///< a stream failed, or holds something else than expected
constexpr unsigned int ERR_INVALID_ARGUMENT = 15;
constexpr unsigned int ERR_NOT_SUPPORTED = 17;
constexpr unsigned int ERR_FAILED = 18; ///< for whatever has no code of its own
constexpr unsigned int ERR_NOT_FOUND = 25;
constexpr unsigned int ERR_OUT_OF_MEMORY = 30;
constexpr unsigned int ERR_END_OF_FILE = 31;
constexpr unsigned int ERR_OUT_OF_RANGE = 137; ///< an index or a length
constexpr unsigned int ERR_STILL_ACTIVE = 144;
constexpr unsigned int ERR_ILLEGAL_STATE = 147;  ///< called too early or too late
constexpr unsigned int ERR_INVALID_HANDLE = 257; ///< also a file that is closed
constexpr unsigned int ERR_NULL_ARGUMENT = 261;
constexpr unsigned int ERR_SEEK_FAILED = 328;
constexpr unsigned int ERR_DAMAGED_DATA = 1029;

}
