/*
 * Ties a native drawing object to a lock count and to the output solution it came from. A
 * constructor either fetches a stock object or takes over a handle, such as one that createHPen()
 * has just made, and the last unlock() runs the destructor, which deletes only what was taken
 * over. The run number stored at construction shows whether the output pointer still belongs to
 * the current runtime.
 */
#include "rq_core/gdi/Win32VStyleObject.h"

#include "rq_core/gdi/NativeObject.h"
#include "rq_core/style/Pen.h"

namespace qel {

namespace {

/// Stands for the stock id of objects that were made here.
constexpr GDISTOCKOBJECT OWNED{99999};

}

Win32VStyleObject::Win32VStyleObject(HVOUTPUT__* output, GDISTOCKOBJECT id)
    : m_output(output)
    , m_stockId(id)
    , m_run(runtimeRun())
    , m_handle(functionsOf(output).GDIGetStockObject(output, id))
{
}

Win32VStyleObject::Win32VStyleObject(HVOUTPUT__* output, void* handle)
    : m_output(output)
    , m_stockId(OWNED)
    , m_run(runtimeRun())
    , m_handle(handle)
{
}

Win32VStyleObject::~Win32VStyleObject()
{
    // When the output solution is gone, the handle is dropped without a native call.
    if (m_stockId == OWNED && m_handle && isOutputThere(m_output, m_run))
        functionsOf(m_output).GDIDeleteObject(m_output, m_handle);
}

unsigned int Win32VStyleObject::unlock()
{
    // A count of 0 ends like a count of 1: unlocking an object that was never locked deletes it.
    // No member may be touched after that.
    if (m_lockCount > 1)
        return --m_lockCount;
    delete this;
    return 0;
}

bool Win32VStyleObject::isFor(HVOUTPUT__* output) const
{
    return output == m_output && m_run == runtimeRun();
}

Win32VPen::Win32VPen(HVOUTPUT__* output, GDISTOCKOBJECT id, bool alphaMode)
    : Win32VStyleObject(output, id)
    , m_alphaMode(alphaMode)
{
}

Win32VPen::Win32VPen(HVOUTPUT__* output, Pen const& pen, bool alphaMode)
    : Win32VStyleObject(output, createHPen(output, pen, alphaMode))
    , m_alphaMode(alphaMode)
{
}

// Static, because the constructor calls it before the base class exists.
HVPEN__* Win32VPen::createHPen(HVOUTPUT__* output, Pen const& pen, bool alphaMode)
{
    constexpr int ENDCAP_3 = 0x300;
    unsigned int style = pen.style();
    if (style > UQPENSTYLE_INSIDE_FRAME)
        style = UQPENSTYLE_NONE;
    if (pen.endcap() == UQPENENDCAP_SQUARE || pen.endcap() == UQPENENDCAP_FLAT || pen.endcap() == ENDCAP_3)
        style |= pen.endcap();
    if (pen.join() == UQPENJOIN_BEVEL || pen.join() == UQPENJOIN_MITER)
        style |= pen.join();

    // In alpha mode an alpha of 0x80 gives 0x808080, the same value in each channel. The record
    // takes the colour's lowest byte first.
    unsigned char const grey = pen.brush().foregroundAlpha();
    unsigned int const color = alphaMode ? grey * 0x010101u : pen.brush().solidColor();
    auto const channel = [color](int shift) { return static_cast<unsigned char>(color >> shift); };
    GDILOGPENtag const record{style, pen.width() ? pen.width() : 1, pen.height() ? pen.height() : 1, channel(0), channel(8), channel(16)};
    return functionsOf(output).GDICreatePenIndirect(output, &record);
}

Win32VFont::Win32VFont(HVOUTPUT__* output, GDISTOCKOBJECT id, bool)
    : Win32VStyleObject(output, id)
{
}

Win32VFont::Win32VFont(HVOUTPUT__* output, Font const& font)
    : Win32VStyleObject(output, createHFont(output, font))
{
}

HVFONT__* Win32VFont::createHFont(HVOUTPUT__*, Font const&)
{
    return nullptr;
}

}
