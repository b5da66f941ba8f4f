#include "rq_core/component/PipelineLog.h"

#include "rq_core/component/Component.h"
#include "rq_core/component/ComponentInfo.h"
#include "rq_core/component/Interface.h"
#include "rq_core/component/Parameter.h"
#include "rq_core/component/declarations.h"
#include "rq_core/io/Closing.h"
#include "rq_core/program/SimpleLog.h"
#include "rq_core/util/EnumText.h"
#include "rq_core/util/Identifier.h"

#include <algorithm>
#include <cstring>

namespace qel {

namespace {

constexpr char FAMILY[] = "urn:x-qel:c:";
/// A listener that logs while it is told hears its own message, too. That could go on for ever, so listeners are told at most this many
/// messages within one.
constexpr int MOST_HEARD = 8;

constexpr char WARNING[] = "WARNING";
constexpr char ERROR[] = "ERROR";

template<typename Text, typename T>
T const* format(Text& message, Component& component, T const* text)
{
    if (message.holds(text))
        return format(message, component, Text(text).value());
    message.setLength(0);
    return message.append('[').append(PipelineLog::getShortenedUID(component)).append("] ").append(text).value();
}

/// `before` 'declaration' `after`
String complaint(char const* before, String const& declaration, char const* after)
{
    return String(before).append(" '").append(declaration).append('\'').append(after);
}

/// A parameter as the component declares it. When the library has no name for it, this shows the component's own name or else the number.
String describe(Component& component, unsigned int id)
{
    Parameter parameter(id, UQOptionTypetag(), true, "");
    auto const declared = all(component.componentInfo().parameters());
    auto const own = std::find_if(declared.begin(), declared.end(), [id](Parameter const* p) { return p->id() == id; });
    if (own != declared.end())
        parameter = **own;
    if (*Parameter::paramIdToString(id) != '(') // "(Unrecognized Parameter)"
        return parameter.toString();
    String text;
    text << parameter.type();
    text.append(' ');
    if (WString const& name = parameter.name(); name.length() > 0)
        text.appendUTF8(name.value(), name.length());
    else
        text.appendInteger(id);
    return text.append(parameter.isRequired() ? " (required)" : " (optional)");
}

}

PipelineLog::~PipelineLog() = default;

bool PipelineLog::isHeard() const
{
    return hasListeners() && m_told < MOST_HEARD;
}

template<typename Pass>
void PipelineLog::tellListeners(Pass pass)
{
    bool const isOutermost = m_told++ == 0;
    runBoth(pass, [&] {
        if (isOutermost)
            m_told = 0;
    });
}

template<typename T, typename Pass>
void PipelineLog::log(char const* level, Component* component, T const* text, Pass pass)
{
    if (!text)
        return;
    if (!isHeard()) {
        appendLogMessage(level, component, text);
    } else if (!component) {
        tellListeners([&] { pass(text); });
    } else {
        // A copy, since listeners may log and so overwrite what formatLogMessage() returns.
        std::conditional_t<std::is_same_v<T, char>, String, WString> const message(formatLogMessage(*component, text));
        tellListeners([&] { pass(message.value()); });
    }
}

template<typename T>
void PipelineLog::info(Component* component, T const* text)
{
    log(nullptr, component, text, [this](T const* message) { MultiLog::logInfo(message); });
}

template<typename T>
void PipelineLog::warning(Component* component, T const* text)
{
    log(WARNING, component, text, [this](T const* message) { MultiLog::logWarning(message); });
    ++m_warningCount;
}

template<typename T>
void PipelineLog::error(Component* component, T const* text)
{
    log(ERROR, component, text, [this](T const* message) { MultiLog::logError(message); });
    ++m_errorCount;
}

template void PipelineLog::info(Component*, char const*);
template void PipelineLog::info(Component*, unsigned short const*);
template void PipelineLog::warning(Component*, char const*);
template void PipelineLog::warning(Component*, unsigned short const*);
template void PipelineLog::error(Component*, char const*);
template void PipelineLog::error(Component*, unsigned short const*);

void PipelineLog::error(Component* component, Exception& exception)
{
    if (isHeard()) {
        if (component)
            exception.addContext(getShortenedUID(*component));
        tellListeners([&] { MultiLog::logError(exception); });
    } else {
        appendLogMessage(ERROR, component, SimpleLog::describe(exception).value());
    }
    ++m_errorCount;
}

void PipelineLog::logMissingInterface(Component& component, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId)
{
    logError(component, complaint("Required interface", Interface(port, protocol, formatId, true).toString(), " was not found").value());
}

void PipelineLog::logUndeclaredInterface(Component& component, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId)
{
    Interface const interface(port, protocol, formatId, true);
    char const* const reason = " that was not declared in its ComponentInfo";
    logError(component, complaint("Component tried to publish interface", interface.toString(), reason).value());
}

void PipelineLog::logUndeclaredReference(Component& component, UQComponentPorttag port, UQProtocoltag protocol, unsigned int formatId)
{
    Interface const interface(port, protocol, formatId, true);
    char const* const reason = " that was not declared as a reference in its ComponentInfo";
    logError(component, complaint("Component tried to bind to interface", interface.toString(), reason).value());
}

void PipelineLog::logMissingParameter(Component& component, unsigned int id)
{
    logError(component, complaint("Component requires parameter", describe(component, id), " that was not set").value());
}

void PipelineLog::logUndeclaredParameter(Component& component, unsigned int id)
{
    char const* const reason = " that was not declared in its ComponentInfo";
    logError(component, complaint("Component tried to bind to parameter", describe(component, id), reason).value());
}

void PipelineLog::logInvalidParameter(Component& component, unsigned int id, char const* reason)
{
    String message = complaint("Component reported an invalid value for parameter", describe(component, id), reason ? ": " : "");
    logError(component, message.append(reason).value());
}

char const* PipelineLog::getShortenedUID(Component& component)
{
    char const* const uid = component.componentInfo().identifier().uid();
    std::size_t const length = std::strlen(FAMILY);
    return std::strncmp(uid, FAMILY, length) == 0 ? uid + length : uid;
}

char const* PipelineLog::formatLogMessage(Component& component, char const* text)
{
    return format(m_message, component, text);
}

unsigned short const* PipelineLog::formatLogMessage(Component& component, unsigned short const* text)
{
    return format(m_wideMessage, component, text);
}

void PipelineLog::appendLogMessagePrefix(char const* level, Component* component)
{
    if (m_text.length() > 0)
        m_text.append('\n');
    if (level)
        m_text.append(level).append(component ? " in " : "");
    if (component)
        m_text.append(getShortenedUID(*component));
    if (level || component)
        m_text.append(": ");
}

void PipelineLog::appendLogMessage(char const* level, Component* component, char const* text)
{
    appendLogMessagePrefix(level, component);
    m_text.append(text);
}

void PipelineLog::appendLogMessage(char const* level, Component* component, unsigned short const* text)
{
    // `text` may lie in m_text, whose memory may move when the prefix is appended: then a copy is needed.
    if (m_text.holds(text))
        return appendLogMessage(level, component, WString(text).value());
    appendLogMessagePrefix(level, component);
    m_text.append(text);
}

}
