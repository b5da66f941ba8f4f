#include "rq_core/util/digits.h"

#include <algorithm>
#include <cassert>
#include <cmath>
#include <cstring>

namespace {

/// More digits of a double are not exact.
constexpr int MOST_DIGITS = 15;

#define TEN_POWERS(tens)                                                                                                                   \
    1e##tens##0, 1e##tens##1, 1e##tens##2, 1e##tens##3, 1e##tens##4, 1e##tens##5, 1e##tens##6, 1e##tens##7, 1e##tens##8, 1e##tens##9

constexpr int MOST_POWER = 308;
constexpr double POWERS[MOST_POWER + 1] = {TEN_POWERS(0), TEN_POWERS(1), TEN_POWERS(2), TEN_POWERS(3), TEN_POWERS(4), TEN_POWERS(5),
    TEN_POWERS(6), TEN_POWERS(7), TEN_POWERS(8), TEN_POWERS(9), TEN_POWERS(10), TEN_POWERS(11), TEN_POWERS(12), TEN_POWERS(13),
    TEN_POWERS(14), TEN_POWERS(15), TEN_POWERS(16), TEN_POWERS(17), TEN_POWERS(18), TEN_POWERS(19), TEN_POWERS(20), TEN_POWERS(21),
    TEN_POWERS(22), TEN_POWERS(23), TEN_POWERS(24), TEN_POWERS(25), TEN_POWERS(26), TEN_POWERS(27), TEN_POWERS(28), TEN_POWERS(29), 1e300,
    1e301, 1e302, 1e303, 1e304, 1e305, 1e306, 1e307, 1e308};

#undef TEN_POWERS

double timesPowerOfTen(double value, int power)
{
    if (power < 0)
        return value / POWERS[-power];
    if (power > MOST_POWER)
        return value * POWERS[MOST_POWER] * POWERS[power - MOST_POWER];
    return value * POWERS[power];
}

/// A positive number as an integer of 15 digits and the place of its decimal point, counted from the first of them.
struct Decimal {
    long long digits;
    int point;

    explicit Decimal(double value)
    {
        assert(value > 0 && std::isfinite(value));
        // The binary exponent gives the decimal one, or one less.
        constexpr double LOG10_2 = 0.30102999566398120;
        point = static_cast<int>(std::floor(std::ilogb(value) * LOG10_2)) + 1;
        double scaled = timesPowerOfTen(value, MOST_DIGITS - point);
        if (scaled >= POWERS[MOST_DIGITS]) {
            ++point;
            scaled = timesPowerOfTen(value, MOST_DIGITS - point);
        }
        // A whole number with a fraction below its last digit got that from earlier arithmetic: it is dropped, not rounded.
        if (point > 0 && point <= MOST_DIGITS && (value - std::floor(value)) * POWERS[MOST_DIGITS - point] < 1)
            scaled = std::floor(value) * POWERS[MOST_DIGITS - point];
        digits = static_cast<long long>(scaled + 0.5);
    }

    /// Writes `count` digits, rounded; a carry out of the first one moves the point.
    void write(char* buffer, int count)
    {
        auto const unit = static_cast<long long>(POWERS[MOST_DIGITS - count]);
        long long rest = (digits + unit / 2) / unit;
        if (rest == static_cast<long long>(POWERS[count])) {
            rest /= 10;
            ++point;
        }
        while (--count >= 0) {
            buffer[count] = static_cast<char>('0' + rest % 10);
            rest /= 10;
        }
    }
};

void writeText(char* buffer, int bufferSize, char const* text)
{
    std::memcpy(buffer, text, std::min(std::strlen(text), static_cast<std::size_t>(bufferSize)));
}

}

unsigned int SYSecvt(char* buffer, int bufferSize, int digits, int* point, int* sign, double value)
{
    *point = 0;
    *sign = 0;
    if (!buffer)
        return 0xFFFFFFFF;
    bufferSize = std::max(bufferSize, 0);
    digits = std::max(digits, 0);
    if (value == 0) {
        *point = 1;
        std::memset(buffer, '0', static_cast<std::size_t>(std::min(digits, bufferSize)));
        return 0;
    }
    if (!std::isfinite(value)) {
        *point = -1;
        writeText(buffer, bufferSize, std::isnan(value) ? "NaN" : value > 0 ? "Infinity" : "-Infinity");
        return 0;
    }

    Decimal decimal(std::fabs(value));
    int const count = std::max(std::min({digits, bufferSize - 1, MOST_DIGITS}), 0);
    if (count > 0)
        decimal.write(buffer, count);
    *point = decimal.point;
    *sign = value < 0;
    if (bufferSize > 0) {
        std::memset(buffer + count, '0', static_cast<std::size_t>(bufferSize - 1 - count));
        buffer[bufferSize - 1] = 0;
    }
    return 0;
}
