// Adds component libraries to the registry file, where all programs find their components: register LIBRARY...
// An installer would run it.

#include "rq_core/component/ComponentRegistry.h"
#include "rq_core/io/FileStreams.h"
#include "rq_core/io/PrintStream.h"
#include "rq_core/program/System.h"

using namespace qel;

int main(int argc, char** argv)
{
    try {
        ComponentRegistry registry;
        for (int i = 1; i < argc; ++i) {
            String error;
            if (registry.registerComponentLibrary(File(argv[i]), &error) == 0)
                throw IllegalArgumentException(String(argv[i]).append(" has no components. ").append(error));
        }
        // Add what is registered already. This comes last: otherwise a library that is in the file would have no new components, which is
        // an error above.
        File const& directory = *File::getTechnologyDirectory();
        File const file(directory, "compreg.bin");
        if (file.isFile()) {
            FileInputStream input(file);
            registry.read(input, directory);
        }
        // Write beside the old file and rename: a program that starts now reads a whole one.
        File const newFile(directory, "compreg.new");
        FileOutputStream output(newFile);
        registry.write(output, directory);
        output.close();
        newFile.renameTo(file);
    } catch (Exception const& e) {
        System::err().println(e.message());
        return 1;
    }
    return 0;
}
