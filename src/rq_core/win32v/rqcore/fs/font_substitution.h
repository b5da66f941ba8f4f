#pragma once

#include "rq_core/iface/FontRecords.h"

// A document asks for a face that is not installed: which one that is looks most like it? The database of font metrics,
// "qel_font_metrics.db" beside this library, knows both and is opened at the first question. What was found out is kept, so that a
// question that comes again needs no query. Any thread may ask.

enum FSResult : unsigned int {
    FS_FOUND = 0,
    FS_OUT_OF_MEMORY = 13,         ///< also when the question ended in a fault, which loses the database
    FS_NO_DATABASE = 15,           ///< for the rest of the process, or there are no available fonts
    FS_NO_CANDIDATE = 40964,       ///< no font of this character set is both known and installed
    FS_UNKNOWN_FACE = 40965,       ///< not in the database
    FS_UNEXPECTED_COLUMNS = 40966, ///< its tables are not those in font_database.h
    FS_UNREADABLE = 40967,         ///< not now, as when somebody writes it: the same question may have an answer later
};

extern "C" {

/// Finds the installed face that looks most like the one of the request, whose face name, character set, weight and style count. The
/// database knows the name only in its exact case, and in ASCII.
///
/// `available` is a table of the installed fonts, an AVAILABLEFONTtag by face name. Those of the first question for a character set count
/// for all that follow. `match` may be null; clear it first. It is filled when a face was found, and what it points to holds until
/// Win32VFSCleanup() or the end of the runtime. Returns an FSResult.
unsigned int Win32VFSFindFontSub(GDIFONTINFOtag const* request, HVHASH__* available, FONTMATCHtag* match);

/// Closes the database and forgets all that was found out; the next question starts anew. The runtime does the same when it stops.
/// Returns 0.
unsigned int Win32VFSCleanup();
}
