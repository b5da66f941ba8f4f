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
constexpr unsigned int ERR_END_OF_OUTPUT = 452; ///< a component has no more to give: how a conversion ends well
constexpr unsigned int ERR_MISSING_INTERFACE = 464;
constexpr unsigned int ERR_MISSING_PARAMETER = 465;
constexpr unsigned int ERR_UNDECLARED_INTERFACE = 466;
constexpr unsigned int ERR_UNDECLARED_PARAMETER = 467;
constexpr unsigned int ERR_NO_INSTANCE = 469;      ///< a description can't make its component
constexpr unsigned int ERR_CRASH = 960;            ///< SIGABRT and SIGILL; for this and the next three see Win32VSetUnixSignalHandlers()
constexpr unsigned int ERR_INVALID_ADDRESS = 961;  ///< SIGSEGV
constexpr unsigned int ERR_BUS_FAULT = 963;        ///< SIGBUS
constexpr unsigned int ERR_ARITHMETIC_FAULT = 969; ///< SIGFPE
constexpr unsigned int ERR_DAMAGED_DATA = 1029;
constexpr unsigned int ERR_WRONG_PARAMETER_TYPE = 1576;

/// Components also answer 451, 452 and 460, after which the work goes on or ends well.
constexpr bool isFailure(unsigned int code)
{
    return code != 0 && code != 451 && code != ERR_END_OF_OUTPUT && code != 460;
}

}
