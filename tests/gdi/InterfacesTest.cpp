/*
 * Pins down where virtual methods stand in the drawing interfaces. slotOf() gives the place of a
 * method, which is compared with a fixed number for some operations of each class. A method that
 * is put in, taken out or moved ahead of one of these changes its number and fails the test.
 */
#include "rq_core/gdi/GdiBrush.h"
#include "rq_core/gdi/GdiDrawing.h"
#include "rq_core/gdi/GdiFactory.h"
#include "rq_core/gdi/GdiImage.h"
#include "rq_core/gdi/GdiLayer.h"
#include "rq_core/gdi/GdiPen.h"
#include "rq_core/gdi/GdiRegion.h"
#include "rq_core/gdi/GenericBrush.h"
#include "rq_core/gdi/Win32VBrush.h"
#include "rq_core/gdi/Win32VRegion.h"

#include "util/Slots.h"

#include <gtest/gtest.h>

using namespace qel;

// The first two places are the destructor's.
TEST(DrawingInterfaces, KeepTheirOperationsInOrder)
{
    EXPECT_EQ(slotOf(&GdiImage::destroy), 2u);
    EXPECT_EQ(slotOf(&GdiImage::height), 4u);
    EXPECT_EQ(slotOf(&GdiBrush::alphaMode), 2u);
    EXPECT_EQ(slotOf(&GdiBrush::fillPolyPolygon), 9u);
    EXPECT_EQ(slotOf(&GdiPen::drawPolyPolygon), 11u);
    EXPECT_EQ(slotOf(&GdiRegion::rect), 6u);
    EXPECT_EQ(slotOf(&GdiRegion::polyPolygon), 8u);
    EXPECT_EQ(slotOf(&GdiLayer::getDC), 4u);
    EXPECT_EQ(slotOf(&GdiLayer::polygon), 20u);
    EXPECT_EQ(slotOf(&GdiLayer::drawString), 33u);
    EXPECT_EQ(slotOf(&GdiFactory::createBitmap), 8u);
    EXPECT_EQ(slotOf(&GdiFactory::createPolyPolygonRegion), 14u);
    // These are reached as shared objects, too: lock(), unlock() and lockCount() come first.
    EXPECT_EQ(slotOf(&Win32VBrush::alphaMode), 5u);
    // The three shared methods move fillPolyPolygon() from 9 to 12, so 13 is the first place after
    // the operations of GdiBrush, here and in GenericBrush.
    EXPECT_EQ(slotOf(&Win32VBrush::selectBrush), 13u);
    EXPECT_EQ(slotOf(&GenericBrush::alphaMode), 5u);
    EXPECT_EQ(slotOf(&GenericBrush::fillClipRegion), 13u);
    EXPECT_EQ(slotOf(&Win32VRegion::addRegion), 9u);
}
