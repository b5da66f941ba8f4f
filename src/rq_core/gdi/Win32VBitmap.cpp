/*
 * Makes a native bitmap that suits a layer's device context, and hands out the layers connected
 * with it only while the output solution is there.
 */
#include "rq_core/gdi/Win32VBitmap.h"

#include "rq_core/gdi/NativeObject.h"
#include "rq_core/gdi/Win32VLayer.h"
#include "rq_core/util/Exception.h"

namespace qel {

Win32VBitmap::Win32VBitmap(Win32VLayer& layer, int width, int height)
    : m_output(layer.output())
    , m_ownerLayer(layer)
    , m_handle(functionsOf(layer.getDC()).GDICreateCompatibleBitmap(layer.getDC(), width, height))
    , m_width(width)
    , m_height(height)
{
    if (!m_handle)
        throw Exception(ERR_FAILED, "GDICreateCompatibleBitmap returned NULL");
}

Win32VLayer& Win32VBitmap::ownerLayer() const
{
    requireOutput(m_output, m_run);
    return m_ownerLayer;
}

Win32VLayer* Win32VBitmap::derivedLayer() const
{
    requireOutput(m_output, m_run);
    return m_derivedLayer;
}

Win32VBitmap::~Win32VBitmap()
{
    // In a later run the output handle may be that of another solution, so the bitmap is deleted
    // only in its own.
    if (isOutputThere(m_output, m_run))
        functionsOf(m_output).GDIDeleteObject(m_output, m_handle);
}

}
