#pragma once

#include "rq_core/gdi/GenericBrush.h"

struct SOEMBEDDEDOBJECTtag;
struct SOTILEINFOtag;
struct VMRDGENINFOtag;

namespace qel {

/// Fills shapes with an object of the document, tile by tile. The engine that displays the document draws them; without one nothing is
/// painted. The records are not owned.
class GenericPlayTagBrush : public GenericBrush {
public:
    GenericPlayTagBrush(HVOUTPUT__* output, VMRDGENINFOtag* generator, SOEMBEDDEDOBJECTtag const& object, SOTILEINFOtag const& tile,
        unsigned int uniqueId, UQPolyFillModetag fillMode, bool alphaMode);

    void fillClippedRectangle(GdiLayer& layer, int left, int top, int right, int bottom) override;
    /// The engine must draw on `dc` already. Returns its status, which is 0 when all went well, or 18 when it doesn't know the object's
    /// size.
    unsigned int tileEmbeddedObject(HVDC__* dc, GDIRECTtag const& rect);

private:
    bool hasEngine() const;

    VMRDGENINFOtag* m_generator;
    SOEMBEDDEDOBJECTtag const* m_object;
    SOTILEINFOtag const* m_tile;
    unsigned int m_uniqueId;
};

}
