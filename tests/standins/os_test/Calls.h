#pragma once

#include "Context.h"
#include "rq_core/win32v/rqcore/OutputSolution.h"
#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/output_solutions.h"

#include <array>
#include <bit>
#include <string_view>
#include <utility>

namespace device {

extern bool isLogging;
extern std::vector<std::string> calls;
extern std::vector<std::string> misuses;

/// Which of the calls that need memory get none.
struct Shortage {
    int first = 0;
    int count = 0;
    int calls = 0; ///< that there were

    bool hitsNextCall()
    {
        int const number = calls++;
        return number >= first && number - first < count;
    }
};
extern Shortage shortage;

/// Writes a call as text: handles by the names of their objects, unsigned numbers in hexadecimal, arrays and records with their content.
class CallText {
public:
    explicit CallText(char const* operation)
        : m_text(operation)
    {
    }

    template<typename... Arguments>
    std::string with(Arguments... arguments) &&
    {
        (add(arguments), ...);
        return m_text + (m_count ? ")" : "()");
    }

private:
    void addText(std::string const& text) { m_text += (m_count++ ? ", " : "(") + text; }

    void add(HVOUTPUT__*) { } // the other arguments tell
    void add(int value) { addText(std::to_string(value)); }
    void add(unsigned int value);
    void add(unsigned short length);
    void add(void* handle);
    void add(void const* data);
    void add(void** pointer) { addText(pointer ? "address" : "null"); }
    // Arrays wait for the count that follows them.
    void add(GDIPOINTtag const* points) { m_points = points; }
    void add(unsigned int const* counts) { m_counts = counts; }
    void add(unsigned short const* text) { m_units = text; }
    void add(GDIRECTtag const* rectangle);
    void add(GDILOGPENtag const* pen);
    void add(GDILOGBRUSHtag const* brush);
    void add(GDIBITMAPtag const* bitmap);
    void add(GDIBITMAPINFOHEADERtag const* header);
    // These are filled by the call.
    void add(GDIBITMAPtag*) { }
    void add(GDISIZEtag*) { }
    void add(GDITEXTMETRICtag*) { }

    std::string m_text;
    int m_count = 0;
    GDIPOINTtag const* m_points = nullptr;
    unsigned int const* m_counts = nullptr;
    unsigned short const* m_units = nullptr;
};

/// A name as a template argument.
template<std::size_t SIZE>
struct Name {
    consteval Name(char const (&name)[SIZE]) { std::copy_n(name, SIZE, text); }
    char text[SIZE];
};

// Operations take the object of their first handle.

inline HVOUTPUT__* receiverOf(HVOUTPUT__* output)
{
    if (!Win32VIsValidHandle(output, HANDLE_OUTPUT))
        throw Misuse{"there is no such output solution"};
    return output;
}
inline Context& receiverOf(HVDC__* dc)
{
    return get<Context>(dc);
}
inline ClipRegion& receiverOf(HVREGION__* region)
{
    return get<ClipRegion>(region);
}

/// Only these have a result that says that they failed.
constexpr bool needsMemory(std::string_view operation)
{
    return operation.starts_with("GDICreate") || operation == "GDIGetObject" || operation == "GDISaveDC" || operation == "GDIGetDIBits"
        || operation == "GDISetDIBits";
}

/// An entry of a function table: logs the call and calls the operation. After a misuse, which is reported, and without memory the result
/// is 0.
template<Name NAME, auto OPERATION>
struct Entry {
    template<typename Result, typename Receiver, typename... Arguments>
    using Function = Result (*)(Receiver, Arguments...);

    template<typename Result, typename Receiver, typename... Arguments>
    operator Function<Result, Receiver, Arguments...>() const
    {
        return [](Receiver receiver, Arguments... arguments) -> Result {
            if (isLogging)
                calls.push_back(CallText(NAME.text).with(receiver, arguments...));
            if (needsMemory(NAME.text) && shortage.hitsNextCall())
                return Result();
            try {
                return OPERATION(receiverOf(receiver), arguments...);
            } catch (Misuse const& misuse) {
                misuses.push_back(std::string(NAME.text) + ": " + misuse.text);
                return Result();
            }
        };
    }
};
#define ENTRY(table, operation) table.operation = Entry<#operation, operation>()

template<Name TABLE, std::size_t PLACE>
void reportUnused()
{
    misuses.push_back(TABLE.text + (" operation " + std::to_string(PLACE)) + " is none that the library calls");
}

/// A table whose entries report their place.
template<Name NAME, typename Table>
void fillWithUnused(Table& table)
{
    table = []<std::size_t... PLACES>(std::index_sequence<PLACES...>) {
        return std::bit_cast<Table>(std::array<UnusedOperation, sizeof...(PLACES)>{reportUnused<NAME, PLACES>...});
    }(std::make_index_sequence<sizeof(Table) / sizeof(UnusedOperation)>());
}

// They put their operations into the tables.

void addObjectOperations(OutputSolutionInfo& info);
void addContextOperations(DCVtable& table);
void addShapeOperations(DCVtable& table);
void addPictureOperations(DCVtable& table);
void addTextOperations(DCVtable& table);

}
