#include "rq_core/composition/SizeAnswers.h"

#include "rq_core/win32v/rqcore/bail_out.h"

#include <atomic>
#include <utility>

namespace qel {

namespace {

constinit std::atomic<unsigned long long> s_lastNumber = 0;
/// Of the session that lasts, else 0.
constinit thread_local unsigned long long s_number = 0;
constinit thread_local unsigned int s_bailOutsBefore = 0;

}

SizeAnswers::Session::Session()
    // After a crash the session that lasted then may never have ended.
    : m_isOutermost(s_number == 0 || s_bailOutsBefore != bailOutCount())
{
    if (!m_isOutermost)
        return;
    s_number = ++s_lastNumber;
    s_bailOutsBefore = bailOutCount();
}

SizeAnswers::Session::~Session()
{
    if (m_isOutermost)
        s_number = 0;
}

unsigned long long SizeAnswers::Session::number()
{
    return s_number;
}

SizeAnswers::Pause::Pause()
    : m_number(std::exchange(s_number, 0))
{
}

SizeAnswers::Pause::~Pause()
{
    s_number = m_number;
}

}
