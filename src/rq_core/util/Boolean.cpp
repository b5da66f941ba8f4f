#include "rq_core/util/Boolean.h"

#include "rq_core/util/StaticOrder.h"

namespace qel {

namespace {

[[gnu::init_priority(RQ_INIT_NUMBERS)]] LastingObject<Boolean> s_false(false);
[[gnu::init_priority(RQ_INIT_NUMBERS)]] LastingObject<Boolean> s_true(true);
[[gnu::init_priority(RQ_INIT_NUMBERS)]] LastingObject<String> s_falseText("false");
[[gnu::init_priority(RQ_INIT_NUMBERS)]] LastingObject<String> s_trueText("true");

}

constinit Boolean const& Boolean::False = s_false.object;
constinit Boolean const& Boolean::True = s_true.object;
constinit String const& Boolean::strFalse = s_falseText.object;
constinit String const& Boolean::strTrue = s_trueText.object;

bool Boolean::equals(Object const& other) const
{
    auto const* boolean = dynamic_cast<Boolean const*>(&other);
    return boolean && boolean->m_value == m_value;
}

}
