#pragma once

#include "rq_core/iface/SharedEnums.h"

namespace qel {

/// The process's default character sets, by CHARSETID. The host sets them before other threads ask; until then they are 0.
extern unsigned int defaultCharSets[4];

/// Finds character sets for faces and for ids that say "unknown".
class CharMapUtils {
public:
    virtual ~CharMapUtils() = default;

    /// The set of a font that isn't encoded like others, such as "Wing Dings"; blanks and case don't matter. Other names, and null, give
    /// getUnknownCharSet(fallback).
    static unsigned int getCharSetFromName(unsigned short* name, unsigned int fallback);
    /// Ids that stand for an unknown set give one of the defaults, all others themselves.
    static unsigned int getUnknownCharSet(unsigned int id);

    /// `index` is a place among the default sets; there is none above 3.
    static void setDefaultCharset(CHARSETID index, unsigned int id);
    static unsigned int getDefaultCharset(CHARSETID index);
};

}
