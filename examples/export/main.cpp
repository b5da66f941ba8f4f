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
#include "rq_core/program/System.h"
#include "rq_core/program/TextLog.h"
#include "rq_core/win32v/rqcore/startup.h"

#include <cstdlib>

using namespace qel;

namespace {

/// False when something went wrong: then the log says what.
bool writeReport(File const& notes, ComponentInfo& report, File const& folder, bool monthsInSpace, Log& log)
{
    Description<NotesReader> reader("notes");
    Pipeline pipeline;
    pipeline.log().addLogListener(log);
    pipeline.sourceStage().addComponent(reader);
    pipeline.sinkStage().addComponent(report);
    pipeline.parameters().set(NOTES_FILE, notes.path().value());
    pipeline.parameters().set(REPORT_FOLDER, folder.path().value());
    pipeline.parameters().set(MONTHS_IN_SPACE, monthsInSpace);

    unsigned int code = pipeline.create();
    if (code == 0)
        code = pipeline.executeFirst();
    while (code == 0)
        code = pipeline.executeNext();
    return code == ERR_END_OF_OUTPUT;
}

void pack(File const& folder, File const& archive)
{
    OwningList<File> files;
    folder.listFiles(files);
    archive.deleteFile(); // "rw" writes over an old file from its start: the end of a longer archive would stay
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

bool exportNotes(File const& notes, String const& format, File const& folder, bool monthsInSpace, Log& log)
{
    ComponentInfo* const report = ComponentRegistry::instance().getComponentInfo(String("report:").append(format).value());
    if (!report)
        throw IllegalArgumentException(String("There is no format '").append(format).append('\''));
    folder.mkdirs();
    if (!writeReport(notes, *report, folder, monthsInSpace, log))
        return false;
    pack(folder, File(WString(folder.path()).append(".zip")));
    return true;
}

}

int main(int argc, char** argv)
{
    Win32VInit();
    std::atexit(Win32VDeinit); // whichever way the program ends
    PathArg notes("notes", "The notes of a rain gauge, a line a day", nullptr, true, UQPATH_EXISTING_FILE);
    PathArg folder("folder", "Where the report goes", nullptr, true, UQPATH_DIRECTORY);
    StringArg format("format", "name", "Write another report than a web page", "page", false);
    BooleanArg monthsInSpace("space", "columns", "Draw the months as columns in space, too");
    PathArg logFolder("log", "directory", "Keep a log here, a file a day", nullptr, false, UQPATH_DIRECTORY);
    CommandLineArg* const arguments[] = {&notes, &folder, &format, &monthsInSpace, &logFolder};
    CommandLine commandLine("export");
    commandLine.setUsageHeader("Turns the notes of a rain gauge into a report and packs it into a ZIP archive.\n");
    commandLine.defineArguments(arguments, std::size(arguments));
    if (!commandLine.processCommandLine(argc, argv)) {
        commandLine.printUsage(nullptr);
        return 2;
    }

    SimpleLog log;
    log.setThreshold(UQLOGLEVEL_INFO); // until then it takes nothing
    bool isDone = false;
    try {
        isDone = exportNotes(*notes.path(), format.value(), *folder.path(), monthsInSpace.value(), log);
    } catch (Exception const& e) {
        log.logError(e);
    }
    if (isDone)
        System::out().println(String("The report is in ").append(folder.path()->toString()));
    else
        System::err().print(log.text());
    if (logFolder.path()) {
        quietly([&] { // a full disk must not spoil the report
            TextLog file(*logFolder.path(), "export");
            file.setThreshold(UQLOGLEVEL_INFO);
            file.logInfo(WString(log.text()).value()); // log files take UTF-16 alone
        });
    }
    return isDone ? 0 : 1;
}
