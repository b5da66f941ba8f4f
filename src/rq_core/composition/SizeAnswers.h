#pragma once

#include <vector>

namespace qel {

/// What a layout has answered when it was asked for its preferred width, or height. The layouts around it ask for the same sizes again and
/// again, and it would measure all that lies in it each time.
///
/// Answers are kept until the outermost question or layout of the thread ends. After that glyphs may change without notice.
class SizeAnswers {
public:
    /// Exists while a layout is asked or arranges its glyphs.
    class Session {
    public:
        Session();
        Session(Session const&) = delete;
        Session& operator=(Session const&) = delete;
        ~Session();

        /// The same for all that happens within the outermost question or layout, and for nothing else.
        static unsigned long long number();

    private:
        bool m_isOutermost;
    };

    /// Exists while a layout of another library arranges its glyphs: it may change them between its questions, so each is a session of its
    /// own.
    class Pause {
    public:
        Pause();
        Pause(Pause const&) = delete;
        Pause& operator=(Pause const&) = delete;
        ~Pause();

    private:
        unsigned long long m_number;
    };

    /// Measures if the answer isn't known. Question 0 is about the present size, so its answer is never kept.
    template<typename Measure>
    int find(int question, Measure measure)
    {
        Session const session;
        if (question == 0)
            return measure();
        if (m_session != Session::number())
            m_answers.clear();
        m_session = Session::number();
        for (auto const& [known, size] : m_answers) {
            if (known == question)
                return size;
        }
        int const size = measure();
        m_answers.push_back({question, size});
        return size;
    }
    void forget() { m_answers.clear(); }

private:
    struct Answer {
        int question;
        int size;
    };

    std::vector<Answer> m_answers;
    unsigned long long m_session = 0;
};

}
