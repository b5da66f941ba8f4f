#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/util/Handles.h"
#include "rq_core/util/Lockable.h"

namespace qel {

class Font;
class Pen;

/// A native object that belongs to a pen, brush or font: a layer has made it, or it is a stock object of the device. The last unlock()
/// deletes it. It may outlive its output solution.
class Win32VStyleObject : public Lockable {
public:
    /// Stock objects are never deleted.
    Win32VStyleObject(HVOUTPUT__* output, GDISTOCKOBJECT id);
    /// Takes over the native object.
    Win32VStyleObject(HVOUTPUT__* output, void* handle);
    Win32VStyleObject(Win32VStyleObject const&) = delete;
    Win32VStyleObject& operator=(Win32VStyleObject const&) = delete;

    void lock() override { ++m_lockCount; }
    unsigned int unlock() override;
    unsigned int lockCount() const override { return m_lockCount; }
    virtual ~Win32VStyleObject();

    /// Whether layers of this output solution can use it.
    bool isFor(HVOUTPUT__* output) const;
    HVOUTPUT__* output() const { return m_output; }
    GDISTOCKOBJECT stockId() const { return m_stockId; }
    /// Null when the output solution gave none.
    void* handle() const { return m_handle; }

protected:
    void setHandle(void* handle) { m_handle = handle; }

private:
    HVOUTPUT__* m_output;
    GDISTOCKOBJECT m_stockId;
    unsigned int m_run; ///< of the runtime
    void* m_handle;
    unsigned int m_lockCount = 0;
};

class Win32VPen : public Win32VStyleObject {
public:
    Win32VPen(HVOUTPUT__* output, GDISTOCKOBJECT id, bool alphaMode);
    Win32VPen(HVOUTPUT__* output, Pen const& pen, bool alphaMode);

    /// In alpha mode its colour is the grey of its transparency.
    static HVPEN__* createHPen(HVOUTPUT__* output, Pen const& pen, bool alphaMode);

    bool alphaMode() const { return m_alphaMode; }

private:
    bool m_alphaMode;
};

/// Only stock fonts draw text: fonts of styles get no native one.
class Win32VFont : public Win32VStyleObject {
public:
    Win32VFont(HVOUTPUT__* output, GDISTOCKOBJECT id, bool alphaMode);
    Win32VFont(HVOUTPUT__* output, Font const& font);

    /// Always null.
    static HVFONT__* createHFont(HVOUTPUT__* output, Font const& font);
};

}
