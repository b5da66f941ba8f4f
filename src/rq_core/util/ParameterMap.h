#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/util/ByteBuffer.h"
#include "rq_core/util/DwordHashMap.h"
#include "rq_core/util/UQParameters.h"
#include "rq_core/util/WString.h"

#include <memory>

namespace qel {

/// Keeps parameters and tells its listeners of every change. A parameter that was set once stays until the map goes.
/// Listeners run inside the call that makes the change: they may read and set parameters, and come and go. One thread at a time.
class ParameterMap : public UQParameters {
public:
    /// A value of one kind at a time. Texts, lists and blocks are copies of its own.
    class ParamValue {
    public:
        /// A null pointer.
        explicit ParamValue(unsigned int id)
            : m_id(id)
            , m_pointer(nullptr)
        {
        }
        ParamValue(ParamValue const&) = delete;
        ParamValue& operator=(ParamValue const&) = delete;
        ~ParamValue() { setType(UQOptionTypetag()); }

        unsigned int id() const { return m_id; }
        UQOptionTypetag type() const { return m_type; }
        /// Empties the value, unless it is of this kind.
        void setType(UQOptionTypetag type);

        /// Returns whether the value changed. The new value may lie in the old one's texts.
        bool set(bool value);
        bool set(long long value);
        bool set(double value);
        bool set(char const* text);
        bool set(unsigned short const* text);
        bool set(Array<char const*> const& texts);
        bool set(Array<unsigned short const*> const& texts);
        bool set(void* pointer);
        bool set(void const* block, unsigned int length);
        bool set(ParameterInteger auto value) { return set(static_cast<long long>(value)); }

        bool get(bool* value) const;
        bool get(long long* value) const;
        bool get(double* value) const;
        bool get(char const** text) const;
        bool get(unsigned short const** text) const;
        bool get(ArrayList<char const*>& texts) const;
        bool get(ArrayList<unsigned short const*>& texts) const;
        bool get(void** pointer) const;
        bool get(void* block, unsigned int length) const;

    private:
        unsigned int m_id;
        UQOptionTypetag m_type = UQOPTIONTYPE_POINTER;
        union {
            bool m_boolean;
            long long m_integer;
            double m_double;
            String* m_string;
            WString* m_wideString;
            void* m_pointer;
            ByteBuffer* m_structure;
            OwningList<String>* m_strings;
            OwningList<WString>* m_wideStrings;
        };
    };
    static_assert(sizeof(ParamValue) == 16);

    ParameterMap() = default;
    ParameterMap(ParameterMap const&) = delete;
    ParameterMap& operator=(ParameterMap const&) = delete;

    using UQParameters::set;
    unsigned int set(unsigned int id, bool value) override { return change(id, value); }
    unsigned int set(unsigned int id, long long value) override { return change(id, value); }
    unsigned int set(unsigned int id, double value) override { return change(id, value); }
    unsigned int set(unsigned int id, char const* text) override { return change(id, text); }
    unsigned int set(unsigned int id, unsigned short const* text) override { return change(id, text); }
    unsigned int set(unsigned int id, Array<char const*> const& texts) override { return change(id, texts); }
    unsigned int set(unsigned int id, Array<unsigned short const*> const& texts) override { return change(id, texts); }
    unsigned int set(unsigned int id, void* pointer) override { return change(id, pointer); }
    unsigned int set(unsigned int id, void* block, unsigned int length) override { return change(id, block, length); }

    bool get(unsigned int id, bool* value) const override { return read(id, value); }
    bool get(unsigned int id, long long* value) const override { return read(id, value); }
    bool get(unsigned int id, double* value) const override { return read(id, value); }
    bool get(unsigned int id, char const** text) const override { return read(id, text); }
    bool get(unsigned int id, unsigned short const** text) const override { return read(id, text); }
    bool get(unsigned int id, ArrayList<char const*>& texts) const override { return read(id, texts); }
    bool get(unsigned int id, ArrayList<unsigned short const*>& texts) const override { return read(id, texts); }
    bool get(unsigned int id, void** pointer) const override { return read(id, pointer); }
    bool get(unsigned int id, void* block, unsigned int length) const override { return read(id, block, length); }

    ~ParameterMap() override;

    /// The listener must stay until it is removed; added twice, it is told twice. With `replay` it first hears of every parameter
    /// that is there.
    void addListener(ParametersListener& listener, bool replay = false);
    void removeListener(ParametersListener& listener);
    /// Tells all listeners, also after one of them objected, and returns the first objection or 0.
    unsigned int notifyListeners(ParamValue& parameter);

    /// Appends all ids and returns their number.
    int enumerateParameters(ArrayList<unsigned int>& ids) const;
    /// Null when the id was never set.
    ParamValue* findParameter(unsigned int id) { return m_parameters.get(id); }
    ParamValue const* findParameter(unsigned int id) const { return m_parameters.get(id); }
    ParamValue* findOrCreateParameter(unsigned int id);

private:
    template<typename... Value>
    unsigned int change(unsigned int id, Value const&... value);
    template<typename... Target>
    bool read(unsigned int id, Target&... target) const
    {
        ParamValue const* const parameter = findParameter(id);
        return parameter && parameter->get(target...);
    }
    ParamValue* add(std::unique_ptr<ParamValue> parameter);

    DwordHashMap<ParamValue*> m_parameters;
    // Null where one was removed; the next one to come takes the place.
    ArrayList<ParametersListener*> m_listeners;
};

template<typename... Value>
unsigned int ParameterMap::change(unsigned int id, Value const&... value)
{
    ParamValue* parameter = findParameter(id);
    bool changed;
    if (parameter) {
        changed = parameter->set(value...);
    } else {
        // It joins the map only with its value.
        auto added = std::make_unique<ParamValue>(id);
        changed = added->set(value...);
        parameter = add(std::move(added));
    }
    return changed ? notifyListeners(*parameter) : 0;
}

}
