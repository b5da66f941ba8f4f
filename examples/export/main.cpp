// Turns the notes of a rain gauge into a folder with a web page, its style sheet and a chart, and packs the folder into a ZIP archive.

#include "Chart.h"
#include "Notes.h"
#include "Page.h"

#include "io/Closing.h"
#include "io/File.h"
#include "io/FileStreams.h"
#include "io/PrintStream.h"
#include "io/RandomAccessFile.h"
#include "io/ZipFileWriter.h"
#include "program/CommandLine.h"
#include "program/MultiLog.h"
#include "program/OutputStreamLog.h"
#include "program/System.h"
#include "program/TextLog.h"

#include <optional>

using namespace qel;

namespace {

/// Opens a file of the folder, lets `write` fill it and closes it: a full disk shows at the latest then.
template<typename Write>
void writeFile(File const& folder, char const* name, Write write)
{
    FileOutputStream output(File(folder, name));
    write(output);
    output.close();
}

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

void exportNotes(File const& file, File const& folder, Log& log)
{
    Notes const notes(file);
    log.logInfo(WString("Read ").appendInteger(notes.readings().size()).append(" days from ").append(file.path()).value());
    folder.mkdirs();
    writeFile(folder, "index.html", [&](OutputStream& output) { writePage(notes, output); });
    writeFile(folder, "style.css", writeStyleSheet);
    writeFile(folder, "rain.png", [&](OutputStream& output) { writeChart(notes, output); });
    File const archive(WString(folder.path()).append(".zip"));
    pack(folder, archive);
    log.logInfo(WString("Packed ").append(folder.path()).append(" into ").append(archive.path()).value());
}

}

int main(int argc, char** argv)
{
    PathArg notes("notes", "The notes of a rain gauge, a line a day", nullptr, true, UQPATH_EXISTING_FILE);
    PathArg folder("folder", "Where the web page goes", nullptr, true, UQPATH_DIRECTORY);
    PathArg logFolder("log", "directory", "Keep a log here, a file a day", nullptr, false, UQPATH_DIRECTORY);
    BooleanArg verbose('v', "verbose", "Say what was done");
    CommandLineArg* const arguments[] = {&notes, &folder, &logFolder, &verbose};
    CommandLine commandLine("export", false);
    commandLine.setUsageHeader("Turns the notes of a rain gauge into a web page and packs it into a ZIP archive.\n");
    commandLine.defineArguments(arguments, std::size(arguments));

    MultiLog log;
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
        exportNotes(*notes.path(), *folder.path(), log);
        System::out().println(String("The page is ").append(folder.path()->toString()).append("/index.html"));
    } catch (Exception const& e) {
        // The log files may be what failed.
        quietly([&] { log.logError(WString(SimpleLog::describe(e)).value()); });
        return 1;
    }
    return 0;
}
