#pragma once

#include "rq_core/iface/FontRecords.h"

// Finds the installed font that looks most like one that isn't installed. Font libraries call this; you need it only without one.
//
// It compares the measures of both fonts in a database, "qel_font_metrics.db", which must lie beside this library. The answers are kept, so
// the same question is fast the next time. Any thread may ask.

enum FSResult : unsigned int {
    FS_FOUND = 0,
    FS_OUT_OF_MEMORY = 13,         ///< also after a fault such as a crash inside the database, which isn't used any more then
    FS_NO_DATABASE = 15,           ///< it can't be opened, now or later; also when `available` is null
    FS_NO_CANDIDATE = 40964,       ///< no installed font of this character set is in the database
    FS_UNKNOWN_FACE = 40965,       ///< the wanted font isn't in the database
    FS_UNEXPECTED_COLUMNS = 40966, ///< the database doesn't have the tables that font_database.h lists
    FS_UNREADABLE = 40967,         ///< the database can't be read now, for example while another program writes it; ask again later
};

extern "C" {

/// Finds the installed font that looks most like the one that a request names. Of the request only the face name, the character set, the
/// weight and the style count. The name must be spelled as in the database, with the same capitals.
///
/// `available` is a table of the installed fonts: an AVAILABLEFONTtag by face name (SPKEY_WIDE). It is only read with the first request for
/// each character set. `match` gets the font when there is one. What it points to holds until Win32VFSCleanup() or the end of the runtime.
/// Returns an FSResult. With a null `match` that only tells whether the database has the wanted font in its style.
unsigned int Win32VFSFindFontSub(GDIFONTINFOtag const* request, HVHASH__* available, FONTMATCHtag* match);

/// Closes the database and forgets all answers. The next question opens it again. The runtime calls this when it stops. Returns 0.
unsigned int Win32VFSCleanup();
}
