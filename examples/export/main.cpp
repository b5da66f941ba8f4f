// Turns the notes of a rain gauge into a folder with a web page, its style sheet and a chart, and packs the folder into a ZIP archive.

#include "Chart.h"
#include "Notes.h"
#include "Page.h"

#include "io/File.h"
#include "io/FileStreams.h"
#include "io/RandomAccessFile.h"
#include "io/ZipFileWriter.h"

#include <cstdio>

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

}

int main(int argc, char** argv)
{
    if (argc != 3) {
        std::fprintf(stderr, "usage: export NOTES FOLDER\n");
        return 2;
    }
    try {
        Notes const notes{File(argv[1])};
        File const folder(argv[2]);
        folder.mkdirs();
        writeFile(folder, "index.html", [&](OutputStream& output) { writePage(notes, output); });
        writeFile(folder, "style.css", writeStyleSheet);
        writeFile(folder, "rain.png", [&](OutputStream& output) { writeChart(notes, output); });
        pack(folder, File(String(folder.toString()).append(".zip")));
        std::printf("The page is %s/index.html\n", folder.toString().value());
    } catch (Exception const& e) {
        std::fprintf(stderr, "export: %s\n", e.toString().value());
        return 1;
    }
    return 0;
}
