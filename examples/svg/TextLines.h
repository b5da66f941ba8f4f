#pragma once

#include "rq_core/util/CharTypes.h"
#include "rq_core/util/utf16_text.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <span>
#include <string_view>
#include <vector>

/// Breaks a text into lines: behind blanks and hyphens, and between Chinese, Japanese and Korean characters. A word that is wider than the
/// line breaks where the line is full.
class TextLines {
public:
    /// `widths` are those of the units. Lines are no wider than `limit`, in rounded numbers; 0 is no limit.
    TextLines(std::span<unsigned short const> text, std::span<double const> widths, int limit)
    {
        do {
            std::size_t const next = endOfLine(text, widths, limit);
            std::size_t end = next;
            // Without a limit the blanks at the end of the text count, so that another text can follow.
            while (end > 0 && qel::isWhiteSpace(text[end - 1]) && (limit > 0 || text[next - 1] == '\n'))
                --end;
            lines.push_back(text.first(end));
            width = std::max(width, std::accumulate(widths.begin(), widths.begin() + static_cast<std::ptrdiff_t>(end), 0.0));
            text = text.subspan(next);
            widths = widths.subspan(next);
        } while (!text.empty());
    }

    std::vector<std::span<unsigned short const>> lines; ///< without the blanks at their ends
    double width = 0;                                   ///< of the longest line

private:
    /// How many units the first line takes.
    static std::size_t endOfLine(std::span<unsigned short const> text, std::span<double const> widths, int limit)
    {
        std::size_t end = 0;
        double width = 0;
        for (std::size_t i = 0; i < text.size(); ++i) {
            if (text[i] == '\n')
                return i + 1;
            if (i > 0 && mayBreakBetween(text[i - 1], text[i]))
                end = i;
            width += widths[i];
            bool const mayBegin = i > 0 && !qel::isWhiteSpace(text[i]) && !qel::isLowSurrogate(text[i]);
            if (limit > 0 && std::lround(width) > limit && mayBegin)
                return end > 0 ? end : i;
        }
        return text.size();
    }
    static bool mayBreakBetween(unsigned short before, unsigned short behind)
    {
        constexpr std::u16string_view OPENING = u"「『（【《";
        constexpr std::u16string_view CLOSING = u"、。，．！？：；」』）】》";
        auto const isEastAsian = [](unsigned short c) { return (c >= 0x2E80 && c <= 0xD7A3) || (c >= 0xFF00 && c <= 0xFFEF); };
        return qel::isWhiteSpace(before) || (before == '-' && !qel::isDigit(behind))
            || (isEastAsian(before) && isEastAsian(behind) && OPENING.find(before) == OPENING.npos && CLOSING.find(behind) == CLOSING.npos);
    }
};
