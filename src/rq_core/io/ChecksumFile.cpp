/*
 * Feeds a file to the checksum in blocks of at most 16384 bytes until a read brings nothing.
 */
#include "rq_core/util/Checksum.h"

#include "rq_core/io/FileStreams.h"

namespace qel {

void Checksum::update(File const& file)
{
    FileInputStream stream(file);
    unsigned char block[0x4000];
    for (int count; (count = stream.read(block, sizeof block)) > 0;)
        update(block, count);
}

}
