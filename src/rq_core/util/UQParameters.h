#pragma once

#include "rq_core/util/ArrayList.h"

#include <type_traits>

namespace qel {

/// What counts as an integer parameter.
template<typename T>
concept ParameterInteger = std::is_integral_v<T> || std::is_enum_v<T>;

/// The options of a conversion: values of nine kinds, each under a number of its own. component/ParameterNames.h has the numbers.
class UQParameters {
public:
    /// Texts, lists and blocks are copied. In lists write "" for an empty text: a null may leave the old one there. Returns 0, or the code
    /// with which a listener answered. A component that asks for a UTF-16 text doesn't get an 8-bit one: pass the kind that it declares.
    virtual unsigned int set(unsigned int id, bool value) = 0;
    virtual unsigned int set(unsigned int id, long long value) = 0;
    virtual unsigned int set(unsigned int id, double value) = 0;
    virtual unsigned int set(unsigned int id, char const* text) = 0;
    virtual unsigned int set(unsigned int id, unsigned short const* text) = 0;
    virtual unsigned int set(unsigned int id, Array<char const*> const& texts) = 0;
    virtual unsigned int set(unsigned int id, Array<unsigned short const*> const& texts) = 0;
    virtual unsigned int set(unsigned int id, void* pointer) = 0;
    virtual unsigned int set(unsigned int id, void* block, unsigned int length) = 0;
    unsigned int set(unsigned int id, ParameterInteger auto value) { return set(id, static_cast<long long>(value)); }
    unsigned int set(unsigned int id, void const* block, unsigned int length) { return set(id, const_cast<void*>(block), length); }
    /// Any other pointer would be taken for a truth value.
    unsigned int set(unsigned int id, void const* pointer) = delete;

    /// False when there is no value of this kind; then the target stays as it was. Texts belong to the parameters and hold until the
    /// same id is set again. A null text gives true and null.
    virtual bool get(unsigned int id, bool* value) const = 0;
    virtual bool get(unsigned int id, long long* value) const = 0;
    virtual bool get(unsigned int id, double* value) const = 0;
    /// 8-bit texts are also given for UTF-16 ones: Latin-1, "?" for other units.
    virtual bool get(unsigned int id, char const** text) const = 0;
    virtual bool get(unsigned int id, unsigned short const** text) const = 0;
    virtual bool get(unsigned int id, ArrayList<char const*>& texts) const = 0;
    virtual bool get(unsigned int id, ArrayList<unsigned short const*>& texts) const = 0;
    virtual bool get(unsigned int id, void** pointer) const = 0;
    /// `length` must be the block's own.
    virtual bool get(unsigned int id, void* block, unsigned int length) const = 0;

    virtual ~UQParameters() = default;
};

/// Is told of every parameter that changes.
class ParametersListener {
public:
    /// Returns 0, or a code that set() then returns to its caller. The value is set in any case.
    virtual unsigned int parameterChanged(unsigned int id, UQParameters& parameters) = 0;

protected:
    ~ParametersListener() = default;
};

}
