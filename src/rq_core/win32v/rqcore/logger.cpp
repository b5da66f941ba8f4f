#include "rq_core/win32v/rqcore/logger.h"

#include "rq_core/util/CharTypes.h"
#include "rq_core/win32v/rqcore/global_data.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "rq_core/win32v/rqcore/unix_layer.h"

#include <algorithm>
#include <cassert>
#include <climits>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <memory>
#include <mutex>
#include <new>
#include <type_traits>
#include <utility>

namespace {

constexpr char CONFIGURATION_FILE[] = "qellogger.cfg";
constexpr char WORD_SEPARATORS[] = "( \t,|\");\n";
/// Longer lines are ignored, so every file name fits into its field.
constexpr std::size_t LONGEST_LINE = 511;
constexpr std::size_t MOST_WORDS = (LONGEST_LINE + 1) / 2;
constexpr std::size_t LONGEST_NAME = 49;
constexpr std::size_t LONGEST_SHORT_NAME = 40;

// The names of two entries of the logger table that are no loggers.
constexpr char FILE_POOL[] = "SYSLOGGER_FILEHANDLEPOOL";
constexpr char SETTINGS[] = "SYSLOGGER_CONFIG";

enum SinkKind : unsigned int {
    SINK_IGNORE,
    SINK_STDOUT,
    SINK_STDERR,
    SINK_FILE,
};
constexpr char const* SINK_KEYWORDS[] = {"LOGSINK_IGNORE", "LOGSINK_STDOUT", "LOGSINK_STDERR", "LOGSINK_FILE"};

constexpr char const* LEVEL_KEYWORDS[] = {"LOGLEVEL_SEVERE", "LOGLEVEL_WARNING", "LOGLEVEL_INFO", "LOGLEVEL_CONFIG", "LOGLEVEL_TRACE_FINE",
    "LOGLEVEL_TRACE_FINER", "LOGLEVEL_TRACE_FINEST"};
constexpr char const* LEVEL_TEXTS[] = {"(SEVERE)", "(WARNING)", "(INFO)", "(CONFIG)", "(TRACE FINE)", "(TRACE FINER)", "(TRACE FINEST)"};

/// What precedes a message.
enum LineInfo : unsigned int {
    SHOW_FILENAME = 1,
    SHOW_FULLPATH = 2,
    SHOW_LINE = 4,
    SHOW_LEVEL = 8,
    SHOW_LOGGER = 16,
    SHOW_NEWLINE = 32,
};
/// In the order of their bits.
constexpr char const* LINE_INFO_KEYWORDS[] = {
    "LOGGER_SHOW_FILENAME", "LOGGER_SHOW_FULLPATH", "LOGGER_SHOW_LINE", "LOGGER_SHOW_LEVEL", "LOGGER_SHOW_LOGGER", "LOGGER_SHOW_NEWLINE"};

struct Settings {
    unsigned int unused;
    unsigned int lineInfo;
};

/// A place to write to. It is free as long as it ignores what it gets.
struct Sink {
    unsigned int kind;
    char file[LONGEST_LINE + 1];
};
using Sinks = Sink[5];

struct Logger {
    Sinks levels[std::size(LEVEL_KEYWORDS)];
};

/// Guards the table of open files. It changes at any time: a file that could not be opened is tried again with every message.
constinit std::mutex s_filePoolMutex;

/// What the logger table holds under this name, or null.
template<typename Entry>
Entry* entry(char const* name)
{
    void* value = nullptr;
    SPHashGetByString(gGlobalBlock.loggers, name, &value);
    return static_cast<Entry*>(value);
}

template<typename Entry>
Entry* addEntry(char const* name, Entry const& initial)
{
    void* added = nullptr;
    SPHashAddByString(gGlobalBlock.loggers, name, &initial, sizeof initial, &added);
    return static_cast<Entry*>(added);
}

bool isLoggerName(char const* name)
{
    return std::strcmp(name, FILE_POOL) != 0 && std::strcmp(name, SETTINGS) != 0;
}

Logger* findLogger(char const* name)
{
    return name && isLoggerName(name) ? entry<Logger>(name) : nullptr;
}

/// Replaces a logger that has this name.
Logger* addLogger(char const* name)
{
    return isLoggerName(name) ? addEntry(name, Logger{}) : nullptr;
}

/// All sinks with the same file share its stream; the first one opens it.
std::FILE* openFile(char const* name)
{
    std::lock_guard const guard(s_filePoolMutex);
    HVHASH__* const pool = *entry<HVHASH__*>(FILE_POOL);
    void* open = nullptr;
    if (SPHashGetByString(pool, name, &open) == 0)
        return static_cast<std::FILE*>(open);
    std::FILE* const file = std::fopen(name, "we");
    if (!file || SPHashAddReferenceByString(pool, name, file) == 0)
        return file;
    std::fclose(file);
    return nullptr;
}

std::FILE* streamOf(Sink const& sink)
{
    switch (sink.kind) {
    case SINK_STDOUT:
        return stdout;
    case SINK_STDERR:
        return stderr;
    case SINK_FILE:
        return openFile(sink.file);
    default:
        return nullptr;
    }
}

// The configuration

bool isSameKeyword(char const* a, char const* b)
{
    for (; *a && qel::upperCase(*a) == qel::upperCase(*b); ++a)
        ++b;
    return *a == *b;
}

/// The place of a word among the keywords.
template<std::size_t COUNT>
unsigned int placeOf(char const* word, char const* const (&keywords)[COUNT], unsigned int otherwise)
{
    auto const* const found = std::find_if(keywords, keywords + COUNT, [=](char const* keyword) { return isSameKeyword(word, keyword); });
    return found == keywords + COUNT ? otherwise : static_cast<unsigned int>(found - keywords);
}

/// Does nothing when all places are taken.
void addSink(Sinks& sinks, unsigned int kind, char const* file)
{
    auto* const free = std::find_if(sinks, std::end(sinks), [](Sink const& sink) { return sink.kind == SINK_IGNORE; });
    if (free == std::end(sinks))
        return;
    free->kind = kind;
    std::strcpy(free->file, file);
    streamOf(*free);
}

void addSinkToAllLevels(Logger* logger, unsigned int kind, char const* file)
{
    if (!logger)
        return;
    for (Sinks& sinks : logger->levels)
        addSink(sinks, kind, file);
}

/// Its words are the name of the logger, the level if it is for one, the kind of the sink, and the file if it is for one.
struct SinkCommand {
    char const* keyword;
    bool replaces;
    bool isForLevel;
    bool isForFile;
};
constexpr SinkCommand SINK_COMMANDS[] = {
    {"AddStandardLogger", true, false, false},
    {"SplitStandardLogger", false, false, false},
    {"AddFileLogger", true, false, true},
    {"SplitFileLogger", false, false, true},
    {"SetStandardSinkForLevel", true, true, false},
    {"SplitStandardSinkForLevel", false, true, false},
    {"SetFileSinkForLevel", true, true, true},
    {"SplitFileSinkForLevel", false, true, true},
};

void changeSinks(SinkCommand const& command, char const* const* words)
{
    char const* const last = words[2 + command.isForLevel + command.isForFile];
    if (!last)
        return;
    unsigned int kind = SINK_FILE;
    char const* file = last;
    if (!command.isForFile) {
        kind = placeOf(last, SINK_KEYWORDS, SINK_IGNORE);
        file = "";
    }
    char name[LONGEST_NAME + 1];
    std::snprintf(name, sizeof name, "%s", words[1]);

    if (!command.isForLevel) {
        addSinkToAllLevels(command.replaces ? addLogger(name) : findLogger(name), kind, file);
        return;
    }
    Logger* const logger = findLogger(name);
    if (!logger)
        return;
    Sinks& sinks = logger->levels[placeOf(words[2], LEVEL_KEYWORDS, LOGLEVEL_INFO)];
    if (command.replaces)
        std::fill(sinks, std::end(sinks), Sink{});
    addSink(sinks, kind, file);
}

class ConfigurationReader {
public:
    /// Changes the line. Comments need no care: no command begins like one.
    void execute(char* line);

private:
    void addShortLogger(char const* name, char const* file);
    void setLineInfo(char const* const* keywords);

    bool m_isSkipping = false;
    bool m_hasLineInfo = false;
};

void ConfigurationReader::execute(char* line)
{
    char const* words[MOST_WORDS + 1]{};
    char* rest = nullptr;
    for (char const** word = words; (*word = strtok_r(line, WORD_SEPARATORS, &rest)); ++word)
        line = nullptr;
    char const* const command = words[0];
    if (!command)
        return;
    if (isSameKeyword(command, "#if")) {
        if (words[1])
            m_isSkipping = *words[1] != '1';
    } else if (isSameKeyword(command, "#endif") || isSameKeyword(command, "LoggerConfigEnd")) {
        m_isSkipping = false;
    } else if (m_isSkipping) {
        return;
    } else if (*command == ':') {
        addShortLogger(command + 1, words[1]);
    } else if (isSameKeyword(command, "SetLoggerLineInfo")) {
        setLineInfo(words + 1);
    } else {
        for (SinkCommand const& sinkCommand : SINK_COMMANDS) {
            if (isSameKeyword(command, sinkCommand.keyword))
                changeSinks(sinkCommand, words);
        }
    }
}

void ConfigurationReader::addShortLogger(char const* name, char const* file)
{
    if (!file)
        return;
    char fullName[sizeof "SYSLOGGER_" + LONGEST_SHORT_NAME]{};
    std::snprintf(fullName, sizeof fullName, "SYSLOGGER_%s", name);
    std::transform(fullName, std::end(fullName), fullName, qel::upperCase<char>);
    addSinkToAllLevels(addLogger(fullName), SINK_FILE, file);
    if (!m_hasLineInfo)
        entry<Settings>(SETTINGS)->lineInfo = 0;
}

void ConfigurationReader::setLineInfo(char const* const* keywords)
{
    unsigned int shown = 0;
    for (; *keywords; ++keywords) {
        unsigned int const bit = placeOf(*keywords, LINE_INFO_KEYWORDS, UINT_MAX);
        if (bit != UINT_MAX)
            shown |= 1u << bit;
    }
    entry<Settings>(SETTINGS)->lineInfo = shown;
    m_hasLineInfo = true;
}

/// Null when there is none beside the library. The current directory doesn't count: others may be able to write there, and a configuration
/// can empty any file.
std::FILE* openConfiguration()
{
    char const* const directory = qel::technologyDirectory();
    if (!*directory)
        return nullptr;
    char path[PATH_MAX + sizeof CONFIGURATION_FILE];
    std::snprintf(path, sizeof path, "%s%s", directory, CONFIGURATION_FILE);
    return std::fopen(path, "re");
}

// Writing

char const* withoutDirectory(char const* path)
{
    char const* name = path;
    while (*path) {
        if (char const c = *path++; c == '/' || c == '\\')
            name = path;
    }
    return name;
}

/// Where a message comes from and goes to.
struct Occasion {
    char const* file; ///< null: nothing precedes the message
    unsigned int line;
    char const* logger;
    unsigned int level;
};

/// Writes what precedes a message, as snprintf() does.
int printPrefix(char* out, std::size_t room, Occasion const& occasion)
{
    assert(occasion.level < std::size(LEVEL_TEXTS)); // no logger has sinks for others
    if (!occasion.file)
        return 0;
    unsigned int const shown = entry<Settings>(SETTINGS)->lineInfo;
    char const* path = "";
    if (shown & SHOW_FULLPATH)
        path = occasion.file;
    else if (shown & SHOW_FILENAME)
        path = withoutDirectory(occasion.file);
    char line[sizeof ":4294967295"] = "";
    if (shown & SHOW_LINE)
        std::snprintf(line, sizeof line, ":%u", occasion.line);
    return std::snprintf(out, room, "%s%s%s%s%s%s%s", path, line, shown & (SHOW_FULLPATH | SHOW_FILENAME | SHOW_LINE) ? " " : "",
        shown & SHOW_LOGGER ? occasion.logger : "", shown & SHOW_LEVEL ? LEVEL_TEXTS[occasion.level] : "",
        shown & (SHOW_LOGGER | SHOW_LEVEL) ? " " : "", shown & SHOW_NEWLINE ? "\n" : "");
}

/// A message with what precedes it.
struct Text {
    std::unique_ptr<char[]> bytes; ///< null when it can't be made
    std::size_t size = 0;
    int messageLength = -1;
};

Text makeText(Occasion const& occasion, char const* format, va_list arguments)
{
    va_list measured;
    va_copy(measured, arguments);
    int const prefixLength = printPrefix(nullptr, 0, occasion);
    int const messageLength = std::vsnprintf(nullptr, 0, format, measured);
    va_end(measured);
    if (prefixLength < 0 || messageLength < 0)
        return {};
    auto const prefixSize = static_cast<std::size_t>(prefixLength);
    std::size_t const size = prefixSize + static_cast<std::size_t>(messageLength);
    std::unique_ptr<char[]> bytes(new (std::nothrow) char[size + 1]);
    if (!bytes)
        return {};
    printPrefix(bytes.get(), size + 1, occasion);
    std::vsnprintf(&bytes[prefixSize], size + 1 - prefixSize, format, arguments);
    return {std::move(bytes), size, messageLength};
}

int write(Occasion const& occasion, char const* format, va_list arguments)
{
    Logger const* const logger = findLogger(occasion.logger);
    if (!logger || occasion.level >= std::size(logger->levels))
        return 0;
    std::FILE* streams[std::extent_v<Sinks>];
    std::FILE** end = streams;
    for (Sink const& sink : logger->levels[occasion.level]) {
        if ((*end = streamOf(sink)))
            ++end;
    }
    if (end == streams)
        return 0;
    // Make the whole text before it goes to a stream. A bad argument can end in a bail-out, which would leave the stream locked. And in one
    // piece, lines of several threads don't mix.
    Text const text = makeText(occasion, format, arguments);
    for (std::FILE** stream = streams; text.bytes && stream != end; ++stream) {
        std::fwrite(text.bytes.get(), 1, text.size, *stream);
        std::fflush(*stream);
    }
    return text.messageLength;
}

}

void SPLoggerInitBroker()
{
    HVHASH__* const pool = SPHashCreate(SPKEY_STRING);
    gGlobalBlock.loggers = SPHashCreate(SPKEY_STRING);
    if (!pool || !addEntry(FILE_POOL, pool) || !addEntry(SETTINGS, Settings{0, SHOW_FILENAME | SHOW_FULLPATH | SHOW_LEVEL})) {
        SPHashDestroy(pool);
        SPHashDestroy(std::exchange(gGlobalBlock.loggers, nullptr));
        return;
    }
    addSinkToAllLevels(addLogger("SYSLOGGER_STDOUT"), SINK_STDOUT, "");
    addSinkToAllLevels(addLogger("SYSLOGGER_STDERR"), SINK_STDERR, "");
    addLogger("SYSLOGGER_NULL");

    std::FILE* const file = openConfiguration();
    if (!file) {
        SPLoggerInit();
        return;
    }
    ConfigurationReader reader;
    char* line = nullptr;
    std::size_t size = 0;
    while (getline(&line, &size, file) >= 0) {
        if (std::strcspn(line, "\n") <= LONGEST_LINE)
            reader.execute(line);
    }
    std::free(line);
    std::fclose(file);
}

void SPLoggerInit() { }

void SPLoggerDeInit()
{
    if (!gGlobalBlock.loggers)
        return;
    HVHASH__* const pool = *entry<HVHASH__*>(FILE_POOL);
    void* file = nullptr;
    while (SPHashNext(pool, nullptr, &file) == 0)
        std::fclose(static_cast<std::FILE*>(file));
    SPHashDestroy(pool);
    SPHashDestroy(std::exchange(gGlobalBlock.loggers, nullptr));
}

int SPLoggerIsActive(char const* logger)
{
    return findLogger(logger) != nullptr;
}

int SPLoggerPrintf(char const* file, unsigned int line, char const* logger, unsigned int level, char const* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    int const length = write({file, line, logger, level}, format, arguments);
    va_end(arguments);
    return length;
}

int SPLoggerPrintIf(
    char const* file, unsigned int line, char const* logger, unsigned int level, unsigned int condition, char const* format, ...)
{
    if ((condition & 0xFFFF) == 0)
        return 0;
    va_list arguments;
    va_start(arguments, format);
    int const length = write({file, line, logger, level}, format, arguments);
    va_end(arguments);
    return length;
}
