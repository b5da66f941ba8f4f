#include "rq_core/util/ParameterMap.h"

#include <climits>

namespace qel {

namespace {

using ParamValue = ParameterMap::ParamValue;

/// Empties the value also when it is of this kind.
void restart(ParamValue& parameter, UQOptionTypetag type)
{
    parameter.setType(UQOptionTypetag());
    parameter.setType(type);
}

// In the templates below, `slot` is where a parameter of the kind `type` keeps its value.

template<typename Value>
bool assign(ParamValue& parameter, UQOptionTypetag type, Value& slot, Value value)
{
    if (parameter.type() == type && slot == value)
        return false;
    parameter.setType(type);
    slot = value;
    return true;
}

template<typename Text, typename T>
bool assignText(ParamValue& parameter, UQOptionTypetag type, Text*& slot, T const* text)
{
    if (parameter.type() == type) {
        if (slot && text) {
            if (slot->equals(AbstractString<T>(text, -1)))
                return false;
            slot->setValue(text);
            return true;
        }
        if (!slot && !text)
            return false;
    }
    // The text may belong to the old value: copy it before that is deleted.
    auto copy = text ? std::make_unique<Text>(text) : nullptr;
    restart(parameter, type);
    slot = copy.release();
    return true;
}

template<typename Text, typename T>
bool holdsTexts(OwningList<Text> const* list, Array<T const*> const& texts)
{
    if (!list)
        return texts.begin() == texts.end();
    return std::equal(list->begin(), list->end(), texts.begin(), texts.end(),
        [](Text const* own, T const* text) { return !text || own->equals(AbstractString<T>(text, -1)); });
}

template<typename Text, typename T>
bool assignTexts(ParamValue& parameter, UQOptionTypetag type, OwningList<Text>*& slot, Array<T const*> const& texts)
{
    if (parameter.type() == type && holdsTexts(slot, texts))
        return false;
    auto list = std::make_unique<OwningList<Text>>();
    for (T const* text : texts)
        addOwned(*list, std::make_unique<Text>(text));
    restart(parameter, type);
    slot = list.release();
    return true;
}

template<typename Value>
bool deliver(ParamValue const& parameter, UQOptionTypetag type, Value const& slot, Value* value)
{
    if (parameter.type() != type)
        return false;
    *value = slot;
    return true;
}

template<typename Text, typename T>
bool readTexts(OwningList<Text> const* list, ArrayList<T const*>& texts, T const* (*viewOf)(Text const*))
{
    texts.insureCapacity(list ? list->size() : 0);
    texts.clear();
    if (list) {
        for (Text const* text : *list)
            texts.add(viewOf(text));
    }
    return true;
}

char const* bytesOf(String const* text)
{
    return text ? text->value() : nullptr;
}

/// The 8-bit form belongs to the text, so the pointer stays good.
char const* bytesOf(WString const* text)
{
    return text ? text->toString().value() : nullptr;
}

unsigned short const* unitsOf(WString const* text)
{
    return text ? text->value() : nullptr;
}

}

void ParamValue::setType(UQOptionTypetag type)
{
    if (type == m_type)
        return;
    switch (m_type) {
    case UQOPTIONTYPE_STRING:
        delete m_string;
        break;
    case UQOPTIONTYPE_WIDE_STRING:
        delete m_wideString;
        break;
    case UQOPTIONTYPE_STRUCTURE:
        delete m_structure;
        break;
    case UQOPTIONTYPE_STRING_LIST:
        delete m_strings;
        break;
    case UQOPTIONTYPE_WIDE_STRING_LIST:
        delete m_wideStrings;
        break;
    default:
        break;
    }
    m_type = type;
    // Zero in all bits is the empty value of every kind.
    m_integer = 0;
}

bool ParamValue::set(bool value)
{
    return assign(*this, UQOPTIONTYPE_BOOLEAN, m_boolean, value);
}

bool ParamValue::set(long long value)
{
    return assign(*this, UQOPTIONTYPE_INTEGER, m_integer, value);
}

bool ParamValue::set(double value)
{
    return assign(*this, UQOPTIONTYPE_FLOATING_POINT, m_double, value);
}

bool ParamValue::set(char const* text)
{
    return assignText(*this, UQOPTIONTYPE_STRING, m_string, text);
}

bool ParamValue::set(unsigned short const* text)
{
    return assignText(*this, UQOPTIONTYPE_WIDE_STRING, m_wideString, text);
}

bool ParamValue::set(Array<char const*> const& texts)
{
    return assignTexts(*this, UQOPTIONTYPE_STRING_LIST, m_strings, texts);
}

bool ParamValue::set(Array<unsigned short const*> const& texts)
{
    return assignTexts(*this, UQOPTIONTYPE_WIDE_STRING_LIST, m_wideStrings, texts);
}

bool ParamValue::set(void* pointer)
{
    return assign(*this, UQOPTIONTYPE_POINTER, m_pointer, pointer);
}

bool ParamValue::set(void const* block, unsigned int length)
{
    if (length > INT_MAX)
        throw IllegalArgumentException("ParameterMap.set(): block is too long");
    auto copy = std::make_unique<ByteBuffer>(static_cast<int>(length));
    copy->put(static_cast<unsigned char const*>(block), static_cast<int>(length));
    restart(*this, UQOPTIONTYPE_STRUCTURE);
    m_structure = copy.release();
    return true;
}

bool ParamValue::get(bool* value) const
{
    return deliver(*this, UQOPTIONTYPE_BOOLEAN, m_boolean, value);
}

bool ParamValue::get(long long* value) const
{
    return deliver(*this, UQOPTIONTYPE_INTEGER, m_integer, value);
}

bool ParamValue::get(double* value) const
{
    return deliver(*this, UQOPTIONTYPE_FLOATING_POINT, m_double, value);
}

bool ParamValue::get(char const** text) const
{
    if (m_type == UQOPTIONTYPE_STRING)
        *text = bytesOf(m_string);
    else if (m_type == UQOPTIONTYPE_WIDE_STRING)
        *text = bytesOf(m_wideString);
    else
        return false;
    return true;
}

bool ParamValue::get(unsigned short const** text) const
{
    if (m_type != UQOPTIONTYPE_WIDE_STRING)
        return false;
    *text = unitsOf(m_wideString);
    return true;
}

bool ParamValue::get(ArrayList<char const*>& texts) const
{
    if (m_type == UQOPTIONTYPE_STRING_LIST)
        return readTexts(m_strings, texts, bytesOf);
    return m_type == UQOPTIONTYPE_WIDE_STRING_LIST && readTexts(m_wideStrings, texts, bytesOf);
}

bool ParamValue::get(ArrayList<unsigned short const*>& texts) const
{
    return m_type == UQOPTIONTYPE_WIDE_STRING_LIST && readTexts(m_wideStrings, texts, unitsOf);
}

bool ParamValue::get(void** pointer) const
{
    return deliver(*this, UQOPTIONTYPE_POINTER, m_pointer, pointer);
}

bool ParamValue::get(void* block, unsigned int length) const
{
    if (m_type != UQOPTIONTYPE_STRUCTURE || !m_structure)
        return false;
    Array<unsigned char> const& bytes = m_structure->array();
    if (static_cast<unsigned int>(bytes.length()) != length)
        return false;
    std::copy(bytes.begin(), bytes.end(), static_cast<unsigned char*>(block));
    return true;
}

ParameterMap::~ParameterMap()
{
    m_parameters.forEach([](unsigned int, ParamValue* parameter) { delete parameter; });
}

void ParameterMap::addListener(ParametersListener& listener, bool replay)
{
    int const place = m_listeners.indexOf(nullptr);
    if (place < 0)
        m_listeners.add(&listener);
    else
        m_listeners.put(place, &listener);
    if (!replay)
        return;
    for (unsigned int const id : m_parameters.keys()) {
        // It may have been removed on the way.
        if (m_listeners.indexOf(&listener) < 0)
            return;
        listener.parameterChanged(id, *this);
    }
}

void ParameterMap::removeListener(ParametersListener& listener)
{
    int const place = m_listeners.indexOf(&listener);
    if (place >= 0)
        m_listeners.put(place, nullptr);
}

unsigned int ParameterMap::notifyListeners(ParamValue& parameter)
{
    unsigned int result = 0;
    // The listeners may change the list while they are told.
    for (int i = 0; i < m_listeners.size(); ++i) {
        ParametersListener* const listener = m_listeners.get(i);
        unsigned int const answer = listener ? listener->parameterChanged(parameter.id(), *this) : 0;
        if (result == 0)
            result = answer;
    }
    return result;
}

int ParameterMap::enumerateParameters(ArrayList<unsigned int>& ids) const
{
    m_parameters.forEach([&](unsigned int id, ParamValue*) { ids.add(id); });
    return static_cast<int>(m_parameters.size());
}

ParameterMap::ParamValue* ParameterMap::findOrCreateParameter(unsigned int id)
{
    ParamValue* const parameter = findParameter(id);
    return parameter ? parameter : add(std::make_unique<ParamValue>(id));
}

ParameterMap::ParamValue* ParameterMap::add(std::unique_ptr<ParamValue> parameter)
{
    m_parameters.put(parameter->id(), parameter.get());
    return parameter.release();
}

}
