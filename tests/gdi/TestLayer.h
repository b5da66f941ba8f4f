#pragma once

#include "gdi/TestDevice.h"
#include "rq_core/gdi/GdiBrush.h"
#include "rq_core/gdi/GdiFactory.h"
#include "rq_core/gdi/GdiImage.h"
#include "rq_core/gdi/GdiLayer.h"
#include "rq_core/gdi/GdiOwner.h"
#include "rq_core/gdi/GdiRegion.h"
#include "rq_core/gdi/MappingMode.h"
#include "rq_core/gdi/Win32VFactory.h"
#include "rq_core/style/Pen.h"

#include <functional>

/// A layer on a white surface. To make calls of the device fail, replace them in its tables: they are new for the next TestDevice.
struct TestLayer {
    explicit TestLayer(TestDevice const& device, int width = 100, int height = 80)
        : output(device.output())
        , dc(device.createSurface(width, height))
        , factory(CUCreateWin32VFactory(output))
        , layer(factory->createLayer(dc))
    {
        layer->setBoundingRect({0, 0, width, height});
    }
    qel::GdiLayer* operator->() const { return layer.get(); }
    qel::GdiLayer& operator*() const { return *layer; }

    /// The calls that the device gets during the action.
    static std::vector<std::string> callsOf(std::function<void()> const& action)
    {
        device::startLog();
        action();
        return device::takeCalls();
    }
    /// Only the calls of these operations.
    static std::vector<std::string> callsOf(std::vector<std::string> const& names, std::function<void()> const& action)
    {
        std::vector<std::string> calls = callsOf(action);
        std::erase_if(calls, [&](std::string const& call) {
            return std::none_of(names.begin(), names.end(), [&](std::string const& name) { return call.starts_with(name + "("); });
        });
        return calls;
    }

    HVOUTPUT__* output;
    HVDC__* dc;
    qel::GdiOwner<qel::GdiFactory> factory;
    qel::GdiOwner<qel::GdiLayer> layer;
    DCVtable& draws = *Win32VGetDCVtable(dc);
    OutputVtable& makes = *Win32VGetOutputVtable(output);
};
