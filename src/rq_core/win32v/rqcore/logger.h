#pragma once

// Messages that show the runtime at work, each with its own line feed:
//
//     SPLoggerPrintf(__FILE__, __LINE__, "Export", LOGLEVEL_WARNING, "No font for %s\n", name);
//
// Replace the line breaks in texts from outside before you log them, or one message can look like several.
//
// A logger has a name and, for each level, up to five places to write to. Win32VInit() makes three: "SYSLOGGER_STDOUT", "SYSLOGGER_STDERR"
// and "SYSLOGGER_NULL". Then it reads the file "qellogger.cfg" beside the library, if there is one, and makes those that it describes:
//
//     AddStandardLogger("Export", LOGSINK_STDERR);
//     SplitFileSinkForLevel("Export", LOGLEVEL_SEVERE, LOGSINK_FILE, "/var/log/export.log");
//     SetLoggerLineInfo(LOGGER_SHOW_FILENAME | LOGGER_SHOW_LINE | LOGGER_SHOW_LEVEL);
//
// The commands for files are AddFileLogger, SplitFileLogger, SetFileSinkForLevel and SplitFileSinkForLevel, those for LOGSINK_STDOUT,
// LOGSINK_STDERR and LOGSINK_IGNORE have "Standard" in place of "File". "Add" makes a logger, "Set" replaces the places of a level, and
// "Split" adds one. Names of loggers and files end at a blank, comma, semicolon, bar or round bracket, even in quotes. Messages may come
// from any thread.

enum LoggerLevel : unsigned int {
    LOGLEVEL_SEVERE,
    LOGLEVEL_WARNING,
    LOGLEVEL_INFO,
    LOGLEVEL_CONFIG,
    LOGLEVEL_TRACE_FINE,
    LOGLEVEL_TRACE_FINER,
    LOGLEVEL_TRACE_FINEST,
};

extern "C" {

/// Makes the loggers; their files begin empty.
void SPLoggerInitBroker();
/// Does nothing: without a configuration there is nothing to add.
void SPLoggerInit();
/// Closes all files.
void SPLoggerDeInit();

/// 1 when there is a logger with this name.
int SPLoggerIsActive(char const* logger);
/// Returns the length of the message, 0 when it was written nowhere. `file` and `line` say where it comes from; with a null file nothing
/// is put before the message.
[[gnu::format(printf, 5, 6)]] int SPLoggerPrintf(
    char const* file, unsigned int line, char const* logger, unsigned int level, char const* format, ...);
/// Writes nothing when the low 16 bits of `condition` are 0.
[[gnu::format(printf, 6, 7)]] int SPLoggerPrintIf(
    char const* file, unsigned int line, char const* logger, unsigned int level, unsigned int condition, char const* format, ...);
}
