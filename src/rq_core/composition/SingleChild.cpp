/*
 * Finds and prints the one glyph that the holder points to; an empty holder makes the lookup throw
 * and the printing do nothing.
 */
#include "rq_core/composition/SingleChild.h"

#include "rq_core/io/PrintStream.h"

namespace qel {

Glyph& SingleChild::at(int i, char const* message) const
{
    if (i > 0 || !m_glyph)
        throw Exception(ERR_INVALID_ARGUMENT, message);
    return *m_glyph;
}

void SingleChild::dump(PrintStream& stream, int x, int y) const
{
    if (!m_glyph)
        return;
    stream.beginBlock(true);
    stream.println(m_glyph->toString(x, y));
    stream.endBlock();
}

}
