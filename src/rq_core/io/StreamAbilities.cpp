/*
 * Finds out once, by dynamic casts, which interfaces a stream has; missing ones become null.
 */
#include "rq_core/io/StreamAbilities.h"

namespace qel {

StreamAbilities::StreamAbilities(Stream& all)
    : stream(&all)
    , input(dynamic_cast<InputStream*>(&all))
    , output(dynamic_cast<OutputStream*>(&all))
    , seekable(dynamic_cast<SeekableStream*>(&all))
    , info(dynamic_cast<StreamInfo*>(&all))
{
}

}
