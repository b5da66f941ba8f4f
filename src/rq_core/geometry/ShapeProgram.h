#pragma once

namespace qel {

/// What a record of a shape program does with its operands.
enum ShapeOperation : int {
    SHAPE_END = 0,
    SHAPE_SELECT_PEN = 1,   ///< 0 for the pen, anything else for no outline
    SHAPE_SELECT_BRUSH = 2, ///< 0 for the brush, anything else for no fill
    SHAPE_BEGIN_PATH = 3,
    SHAPE_END_PATH = 4,
    SHAPE_MOVE_TO = 5,
    SHAPE_LINE_TO = 6,
    SHAPE_ELLIPSE = 7,    ///< two radii, about the current point
    SHAPE_ELLIPSE_TO = 8, ///< in the box between the current point and this one
    SHAPE_PEN_ENDCAP = 9, ///< UQPenEndcaptag
    SHAPE_PEN_JOIN = 10,  ///< UQPenJointag
};

/// One record of a shape program, such as a marker's. The program ends with SHAPE_END. Its reference point, for a marker the centre, is
/// (0, 0), and y grows downwards. VectorShape.h shows how a program is written and drawn.
struct VECTORSHAPEDEFtag {
    int operation; ///< ShapeOperation; others are passed over
    int a;
    int b;

    bool operator==(VECTORSHAPEDEFtag const&) const = default;
};
static_assert(sizeof(VECTORSHAPEDEFtag) == 12);

/// The records by name, for tables of programs.
namespace shape {

constexpr VECTORSHAPEDEFtag END = {SHAPE_END, 0, 0};
constexpr VECTORSHAPEDEFtag PEN = {SHAPE_SELECT_PEN, 0, 0};
constexpr VECTORSHAPEDEFtag NO_PEN = {SHAPE_SELECT_PEN, -1, 0};
constexpr VECTORSHAPEDEFtag BRUSH = {SHAPE_SELECT_BRUSH, 0, 0};
constexpr VECTORSHAPEDEFtag NO_BRUSH = {SHAPE_SELECT_BRUSH, -1, 0};
constexpr VECTORSHAPEDEFtag BEGIN_PATH = {SHAPE_BEGIN_PATH, 0, 0};
constexpr VECTORSHAPEDEFtag END_PATH = {SHAPE_END_PATH, 0, 0};

constexpr VECTORSHAPEDEFtag move(int x, int y)
{
    return {SHAPE_MOVE_TO, x, y};
}

constexpr VECTORSHAPEDEFtag line(int x, int y)
{
    return {SHAPE_LINE_TO, x, y};
}

}

}
