#pragma once

#include <algorithm>
#include <bit>
#include <vector>

/// A set of glyph ids or characters. It takes one bit for every number up to the highest.
class NumberSet {
public:
    void add(unsigned int number)
    {
        if (has(number))
            return;
        if (number >= m_isIn.size())
            m_isIn.resize(std::bit_ceil(number + 1));
        bool const isLast = m_numbers.empty() || m_numbers.back() < number;
        m_numbers.push_back(number);
        m_isSorted = m_isSorted && isLast;
        m_isIn[number] = true; // last, since push_back() may run out of memory
    }
    bool has(unsigned int number) const { return number < m_isIn.size() && m_isIn[number]; }
    std::vector<unsigned int> const& sorted() const
    {
        if (!m_isSorted)
            std::sort(m_numbers.begin(), m_numbers.end());
        m_isSorted = true;
        return m_numbers;
    }
    bool isEmpty() const { return m_numbers.empty(); }

private:
    std::vector<bool> m_isIn;
    mutable std::vector<unsigned int> m_numbers;
    mutable bool m_isSorted = true;
};
