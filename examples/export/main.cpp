// Turns the notes of a rain gauge into a folder with a report, and packs the folder into a ZIP archive.
// The notes are the source of a pipeline, the report is its sink. The program knows no format: it finds the report by its uid, and a new
// format is one more component library and a new registry file (see register.cpp).

#include "Description.h"
#include "NotesReader.h"
#include "Report.h"

#include "rq_core/component/ComponentRegistry.h"
#include "rq_core/component/Pipeline.h"
#include "rq_core/io/Closing.h"
#include "rq_core/io/File.h"
#include "rq_core/io/FileStreams.h"
#include "rq_core/io/PrintStream.h"
#include "rq_core/io/RandomAccessFile.h"
#include "rq_core/io/ZipFileWriter.h"
#include "rq_core/program/CommandLine.h"
#include "rq_core/program/MultiLog.h"
#include "rq_core/program/OutputStreamLog.h"
#include "rq_core/program/System.h"
#include "rq_core/program/TextLog.h"
#include "rq_core/win32v/rqcore/startup.h"

#include <cstdlib>
#include <optional>

using namespace qel;

namespace {

/// Hands everything on as UTF-16, which is what log files and streams write.
class WideLog : public MultiLog {
public:
    void logInfo(char const* text) override { MultiLog::logInfo(WString(text).value()); }
    void logWarning(char const* text) override { MultiLog::logWarning(WString(text).value()); }
    void logError(char const* text) override { MultiLog::logError(WString(text).value()); }
    void logError(Exception& exception) override { logError(SimpleLog::describe(exception).value()); }
    using MultiLog::logError;
    using MultiLog::logInfo;
    using MultiLog::logWarning;
};

void pack(File const& folder, File const& archive)
{
    OwningList<File> files;
    folder.listFiles(files);
    // What is left of a longer one would spoil the new one.
    archive.deleteFile();
    RandomAccessFile output(archive, "rw");
    ZipFileWriter zip(output);
    for (File const* file : files) {
        zip.startFile(file->name().value(), 0, true);
        FileInputStream input(*file);
        unsigned char block[4096];
        for (int count; (count = input.read(block, sizeof block)) > 0;)
            zip.writeFileData(block, static_cast<unsigned int>(count));
        zip.finishFile();
    }
    zip.close();
}

/// False when something went wrong: then the log says what.
bool writeReport(File const& file, ComponentInfo& report, File const& folder, bool monthsInSpace, Log& log)
{
    Description<NotesReader> notes("notes");
    Pipeline pipeline;
    pipeline.log().addLogListener(log);
    pipeline.sourceStage().addComponent(notes);
    pipeline.sinkStage().addComponent(report);
    pipeline.parameters().set(NOTES_FILE, file.path().value());
    pipeline.parameters().set(REPORT_FOLDER, folder.path().value());
    pipeline.parameters().set(MONTHS_IN_SPACE, monthsInSpace);

    unsigned int code = pipeline.create();
    if (code == 0)
        code = pipeline.executeFirst();
    while (code == 0)
        code = pipeline.executeNext();
    return code == ERR_END_OF_OUTPUT;
}

bool exportNotes(File const& file, String const& format, File const& folder, bool monthsInSpace, Log& log)
{
    ComponentInfo* const report = ComponentRegistry::instance().getComponentInfo(String("report:").append(format).value());
    if (!report)
        throw IllegalArgumentException(String("There is no format '").append(format).append('\''));
    folder.mkdirs();
    if (!writeReport(file, *report, folder, monthsInSpace, log))
        return false;
    File const archive(WString(folder.path()).append(".zip"));
    pack(folder, archive);
    log.logInfo(WString("Packed ").append(folder.path()).append(" into ").append(archive.path()).value());
    return true;
}

}

int main(int argc, char** argv)
{
    Win32VInit();
    std::atexit(Win32VDeinit); // unloads the component libraries
    PathArg notes("notes", "The notes of a rain gauge, a line a day", nullptr, true, UQPATH_EXISTING_FILE);
    PathArg folder("folder", "Where the report goes", nullptr, true, UQPATH_DIRECTORY);
    StringArg format("format", "name", "Write another report than a web page", "page", false);
    BooleanArg monthsInSpace("space", "columns", "Draw the months as columns in space, too");
    PathArg logFolder("log", "directory", "Keep a log here, a file a day", nullptr, false, UQPATH_DIRECTORY);
    BooleanArg verbose('v', "verbose", "Say what was done");
    CommandLineArg* const arguments[] = {&notes, &folder, &format, &monthsInSpace, &logFolder, &verbose};
    CommandLine commandLine("export", false);
    commandLine.setUsageHeader("Turns the notes of a rain gauge into a report and packs it into a ZIP archive.\n");
    commandLine.defineArguments(arguments, std::size(arguments));

    WideLog log;
    OutputStreamLog screen(System::err());
    screen.setThreshold(UQLOGLEVEL_ERROR);
    log.addLogListener(screen);
    std::optional<TextLog> files;
    try {
        if (!commandLine.processCommandLine(argc, argv)) {
            commandLine.printUsage(nullptr);
            return 2;
        }
        if (verbose.value())
            screen.setThreshold(UQLOGLEVEL_INFO);
        if (logFolder.path()) {
            files.emplace(*logFolder.path(), "export");
            files->setThreshold(UQLOGLEVEL_INFO);
            log.addLogListener(*files);
        }
        if (!exportNotes(*notes.path(), format.value(), *folder.path(), monthsInSpace.value(), log))
            return 1;
        System::out().println(String("The report is in ").append(folder.path()->toString()));
    } catch (Exception const& e) {
        // The log files may be what failed.
        quietly([&] { log.logError(e); });
        return 1;
    }
    return 0;
}
