// Tells all programs of this library about component libraries, as an installer would: register LIBRARY...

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
        // Those of other products stay.
        File const& directory = *File::getTechnologyDirectory();
        File const file(directory, "compreg.bin");
        if (file.isFile()) {
            FileInputStream input(file);
            registry.read(input, directory);
        }
        // Whoever starts meanwhile still reads the old file.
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
