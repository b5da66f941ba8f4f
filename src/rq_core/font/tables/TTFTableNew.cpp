#include "rq_core/font/TTFFont.h"
#include "rq_core/font/tables/TTFTableCmap.h"
#include "rq_core/font/tables/TTFTableGlyf.h"
#include "rq_core/font/tables/TTFTableHead.h"
#include "rq_core/font/tables/TTFTableHhea.h"
#include "rq_core/font/tables/TTFTableHmtx.h"
#include "rq_core/font/tables/TTFTableLoca.h"
#include "rq_core/font/tables/TTFTableMaxp.h"
#include "rq_core/font/tables/TTFTableName.h"
#include "rq_core/font/tables/TTFTableOs2.h"
#include "rq_core/font/tables/TTFTablePost.h"
#include "rq_core/font/tables/TTFTableVhea.h"
#include "rq_core/font/tables/TTFTableVmtx.h"

// Here is the class of each table that a font loads. Tables with other classes, such as kern, are only there when a caller makes them and
// adds them to the font. To point to another table from a font, add it to setCoreTable(), too.

TTFTable* TTFTable::New(TTFFont* font, TABLEDIRECTORY entry)
{
    switch (entry.tag) {
    case tableTag("EBDT"):
    case tableTag("EBLC"):
    case tableTag("EBSC"):
        return nullptr;
    case tableTag("cmap"):
        return TTFTableCmap::New(font, entry);
    case tableTag("glyf"):
        return TTFTableGlyf::New(font, entry);
    case tableTag("head"):
        return TTFTableHead::New(font, entry);
    case tableTag("hhea"):
        return TTFTableHhea::New(font, entry);
    case tableTag("hmtx"):
        return TTFTableHmtx::New(font, entry);
    case tableTag("loca"):
        return TTFTableLoca::New(font, entry);
    case tableTag("maxp"):
        return TTFTableMaxp::New(font, entry);
    case tableTag("name"):
        return TTFTableName::New(font, entry);
    case tableTag("OS/2"):
        return TTFTableOs2::New(font, entry);
    case tableTag("post"):
        return TTFTablePost::New(font, entry);
    default:
        return TTFTableGeneric::New(font, entry);
    }
}

/// The pointer becomes null when the table has another class, such as TTFTableGeneric.
void TTFFont::setCoreTable(unsigned int tag, TTFTable* table)
{
    switch (tag) {
    case tableTag("cmap"):
        m_cmap = dynamic_cast<TTFTableCmap*>(table);
        break;
    case tableTag("glyf"):
        m_glyf = dynamic_cast<TTFTableGlyf*>(table);
        break;
    case tableTag("head"):
        m_head = dynamic_cast<TTFTableHead*>(table);
        break;
    case tableTag("hhea"):
        m_hhea = dynamic_cast<TTFTableHhea*>(table);
        break;
    case tableTag("hmtx"):
        m_hmtx = dynamic_cast<TTFTableHmtx*>(table);
        break;
    case tableTag("loca"):
        m_loca = dynamic_cast<TTFTableLoca*>(table);
        break;
    case tableTag("maxp"):
        m_maxp = dynamic_cast<TTFTableMaxp*>(table);
        break;
    case tableTag("name"):
        m_name = dynamic_cast<TTFTableName*>(table);
        break;
    case tableTag("OS/2"):
        m_os2 = dynamic_cast<TTFTableOs2*>(table);
        break;
    case tableTag("post"):
        m_post = dynamic_cast<TTFTablePost*>(table);
        break;
    case tableTag("vhea"):
        m_vhea = dynamic_cast<TTFTableVhea*>(table);
        break;
    case tableTag("vmtx"):
        m_vmtx = dynamic_cast<TTFTableVmtx*>(table);
        break;
    default:
        break;
    }
}
