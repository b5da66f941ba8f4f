#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/util/ByteBuffer.h"
#include "rq_core/util/DwordHashMap.h"
#include "rq_core/util/UQParameters.h"
#include "rq_core/util/WString.h"

#include <memory>

namespace qel {

/// Keeps parameters and tells its listeners of every change.
///
///     ParameterMap options;
///     options.set(1, 640);
///     long long width = 0;
///     options.get(1, &width); // true
///
/// A parameter can be changed but not removed. Listeners are called before set() returns. They may read and set parameters, and add and
/// remove listeners. One thread at a time.
class ParameterMap : public UQParameters {
public:
    /// The value of a parameter, of one kind at a time. It keeps copies of texts, lists and blocks.
    class ParamValue {
    public:
        /// Begins as a null pointer.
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

        /// Returns whether the value changed. This tells no listener: for that call the map's notifyListeners().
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

    /// The listener must live until it is removed. If it is added twice, it is told twice. With `replay` it is told at once of every
    /// parameter that is there.
    void addListener(ParametersListener& listener, bool replay = false);
    void removeListener(ParametersListener& listener);
    /// Tells all listeners and returns the first answer that isn't 0, or 0.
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
    // Null where a listener was removed; the next one that is added takes the place.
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
        // It joins the map once it has its value, since making that may fail.
        auto added = std::make_unique<ParamValue>(id);
        changed = added->set(value...);
        parameter = add(std::move(added));
    }
    return changed ? notifyListeners(*parameter) : 0;
}

}
