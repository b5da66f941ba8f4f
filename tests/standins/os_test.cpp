/*
 * Offers the two output solutions through exported functions and gives tests their controls.
 * makeInfo fills the tables in two passes, first with entries that report their place, then with
 * the operations that exist. The controls read and change the state that those entries consult
 * when called: the log, the misuses, the shortage and the technology. GNDeInit ends a run and puts
 * that state back, except for the two lists.
 */
#include "os_test.h"

#include "os_test/Calls.h"
#include "rq_core/io/File.h"
#include "rq_core/io/FileStreams.h"
#include "rq_core/io/PNGWriter.h"
#include "rq_core/util/utf16_text.h"
#include "rq_core/win32v/rqcore/unix_layer.h"

#include <filesystem>

using namespace device;

namespace {

OutputSolutionInfo makeInfo(unsigned int id)
{
    OutputSolutionInfo info{};
    SPBytesToString(info.name, ("Test " + std::to_string(id)).c_str());
    SPBytesToString(info.description, "Stands in for a back end that draws");
    info.type = id;
    info.id = id;
    // Filling overwrites a whole table, so it has to come before the operations are added. An
    // entry that stays reports, for example, "palette operation 3 is none that the library calls".
    fillWithUnused<"output">(info.output);
    fillWithUnused<"window">(info.window);
    fillWithUnused<"device context">(info.dc);
    fillWithUnused<"font bank">(info.fontBank);
    fillWithUnused<"palette">(info.palette);
    fillWithUnused<"region">(info.region);
    fillWithUnused<"printer">(info.printer);
    addObjectOperations(info);
    addContextOperations(info.dc);
    addShapeOperations(info.dc);
    addPictureOperations(info.dc);
    addTextOperations(info.dc);
    return info;
}

}

unsigned short GNGetOutputSolutionCount()
{
    return 2;
}

OutputSolutionInfo* GNGetOutputSolutionInfoAt(unsigned int index)
{
    // Built at the first call and kept, so the returned pointers stay valid. Index 0 has id 1,
    // index 1 has id 2.
    static OutputSolutionInfo infos[] = {makeInfo(1), makeInfo(2)};
    return index < std::size(infos) ? &infos[index] : nullptr;
}

unsigned int GNProc(void*, unsigned int, void*, void*, void*)
{
    return 1;
}

void GNDeInit()
{
    // Adds leftovers to the misuses, which aren't cleared here and can still be taken afterwards.
    endObjects();
    isLogging = false;
    technology = 1;
    shortage = {};
}

HVDC__* device::createSurface(HVOUTPUT__* output, int width, int height)
{
    Context& context = createContext(output, width, height);
    // Keeps endObjects from reporting it as never deleted, and countObjects from counting it.
    context.isStock = true;
    return static_cast<HVDC__*>(context.handle);
}

Pixels device::pixelsOf(HVDC__* dc)
{
    Bitmap& bitmap = *get<Context>(dc).state.bitmap;
    Pixels pixels{bitmap.width, bitmap.height, {}};
    for (int y = 0; y < bitmap.height; ++y) {
        for (int x = 0; x < bitmap.width; ++x)
            pixels.colors.push_back(bitmap.color(x, y));
    }
    return pixels;
}

void device::savePicture(HVDC__* dc, std::string const& name)
{
    Pixels const pixels = pixelsOf(dc);
    std::string const folder = std::string(qel::technologyDirectory()) + "../pictures/";
    std::filesystem::create_directories(folder);
    qel::FileOutputStream file(qel::File((folder + name + ".png").c_str()));
    qel::PNGWriter writer(file);
    writer.IHDR(static_cast<unsigned int>(pixels.width), static_cast<unsigned int>(pixels.height), 8, PNGCOLORTYPE_TRUECOLOR);
    std::vector<unsigned char> row;
    for (unsigned int const color : pixels.colors) {
        // The lowest byte is red, so 0x00FF8040 is written as 40, 80, FF.
        for (int shift = 0; shift < 24; shift += 8)
            row.push_back(static_cast<unsigned char>(color >> shift));
        if (row.size() == static_cast<std::size_t>(pixels.width) * 3) {
            writer.scanline(row.data());
            row.clear();
        }
    }
    writer.IEND();
    writer.close();
}

void device::startLog()
{
    isLogging = true;
    calls.clear();
}

std::vector<std::string> device::takeCalls()
{
    return std::exchange(calls, {});
}

std::vector<std::string> device::takeMisuses()
{
    return std::exchange(misuses, {});
}

void device::setTechnology(int value)
{
    technology = value;
}

void device::failCalls(int first, int count)
{
    // The number of calls starts again from 0: with `first` 2 and `count` 1, two calls succeed and
    // the third fails.
    shortage = {first, count};
}

bool device::hasFailed()
{
    return shortage.calls > shortage.first;
}
