#pragma once

#include "rq_core/iface/UQCSS.h"

struct GDIPOINTtag;
struct GDIRECTtag;
enum UQSVGAttributetag : int;

namespace qel {

class Matrix;
class RGBColor;
class TransformStack;
class XmlDataSink;

using ::UQSVGAttributetag;

/// Writes an SVG document element by element without knowing where the markup goes. Operations are called like their elements; where an
/// element holds others, start_ opens it and end_ closes it. Arguments without a name are agreed between the two sides. This library has no
/// such writer; examples/svg/ turns drawings into SVG.
class UQSVG {
public:
    /// Gives a writer when it is needed.
    class Source {
    public:
        /// Null when there is none yet.
        virtual UQSVG* getTarget() = 0;

    protected:
        ~Source() = default;
    };

    /// A path to draw as often as needed. Writers derive their own from it.
    class Path {
    protected:
        ~Path() = default;
    };

    // What these three return stays with the writer.

    virtual XmlDataSink& metadata() = 0;
    virtual UQCSS& stylesheet() = 0;
    /// The declarations of the current element.
    virtual UQCSS::Properties& elementStyle() = 0;

    // Attributes of the current element.

    virtual void setAttribute(UQSVGAttributetag attribute, char const* value) = 0;
    virtual void setAttribute(UQSVGAttributetag attribute, int value) = 0;
    virtual void setAttribute(UQSVGAttributetag attribute, double value) = 0;
    virtual void setAttribute(UQSVGAttributetag attribute, TransformStack const& value) = 0;
    virtual void setAttribute(UQSVGAttributetag attribute, Matrix const& value) = 0;
    virtual void setAttribute(UQSVGAttributetag attribute, AbstractObject const& value) = 0;

    virtual void start_svg(int width, int height, bool) = 0;
    virtual void start_svg(int, int, int, int, bool) = 0;
    virtual void end_svg() = 0;
    virtual void start_g(Matrix const* transform, char const*, char const*) = 0;
    virtual void start_g(TransformStack const& transform, char const*, char const*) = 0;
    virtual void end_g() = 0;
    /// Writes into the definitions; stays with the writer.
    virtual UQSVG& defs() = 0;
    virtual void start_defs(char const*) = 0;
    virtual void end_defs() = 0;
    virtual void desc(char const* text) = 0;
    virtual void desc(unsigned short const* text) = 0;
    virtual void title(char const* text) = 0;
    virtual void title(unsigned short const* text) = 0;
    virtual void start_symbol(char const*, GDIRECTtag const& viewBox, char const*) = 0;
    virtual void end_symbol() = 0;
    virtual void use(char const* reference, int x, int y, int width, int height, char const*) = 0;
    virtual void image(char const* reference, int x, int y, int width, int height, char const*) = 0;

    /// The style is good until release_style().
    virtual UQCSS& create_style(char const*) = 0;
    virtual void release_style(UQCSS& style) = 0;
    /// The path is good until release_path().
    virtual Path& create_path(TransformStack const* transforms) = 0;
    virtual void draw_path(Path const& path, Matrix const* transform, char const*) = 0;
    virtual void draw_path(Path const& path, TransformStack const& transform, char const*) = 0;
    virtual void release_path(Path& path) = 0;
    virtual void start_clipPath(char const*) = 0;
    virtual void end_clipPath() = 0;

    virtual void rect(int x, int y, int width, int height, char const*) = 0;
    virtual void rect(int x, int y, int width, int height, int radiusX, int radiusY, char const*) = 0;
    virtual void circle(int x, int y, int radius, char const*) = 0;
    virtual void ellipse(int x, int y, int radiusX, int radiusY, char const*) = 0;
    virtual void line(int x1, int y1, int x2, int y2, char const*) = 0;
    virtual void start_polyline(char const*) = 0;
    virtual void start_polygon(char const*) = 0;
    /// More points of the open polyline or polygon.
    virtual void poly_points(GDIPOINTtag const* points, unsigned int count) = 0;
    virtual void end_polyline() = 0;
    virtual void end_polygon() = 0;

    virtual void start_text(int x, int y, char const*) = 0;
    virtual void end_text() = 0;
    virtual void start_tspan() = 0;
    virtual void end_tspan() = 0;
    virtual void start_tref() = 0;
    virtual void end_tref() = 0;
    virtual void start_textPath() = 0;
    virtual void end_textPath() = 0;
    virtual void start_altGlyph() = 0;
    virtual void end_altGlyph() = 0;
    virtual void start_glyphRef() = 0;
    virtual void end_glyphRef() = 0;
    virtual void start_altGlyphItem() = 0;
    virtual void end_altGlyphItem() = 0;
    virtual void start_altGlyphDef() = 0;
    virtual void end_altGlyphDef() = 0;
    /// `length` counts UTF-16 units.
    virtual void text(unsigned short const* text, int length) = 0;

    virtual void start_marker(int, int, int, int, char const*) = 0;
    virtual void end_marker() = 0;
    virtual void start_linearGradient(char const*) = 0;
    virtual void end_linearGradient() = 0;
    virtual void start_radialGradient(char const*) = 0;
    virtual void end_radialGradient() = 0;
    virtual void stop(float offset, RGBColor const& color) = 0;
    virtual void start_pattern(int width, int height, char const*) = 0;
    virtual void end_pattern() = 0;

    virtual void start_filter(char const*) = 0;
    virtual void end_filter() = 0;
    virtual void start_feComponentTransfer(char const*, char const*) = 0;
    virtual void end_feComponentTransfer() = 0;
    virtual void feFuncR(char const*, char const*) = 0;
    virtual void feFuncG(char const*, char const*) = 0;
    virtual void feFuncB(char const*, char const*) = 0;
    virtual void feFuncA(char const*, char const*) = 0;
    virtual void feFuncR_linear(float slope, float intercept) = 0;
    virtual void feFuncG_linear(float slope, float intercept) = 0;
    virtual void feFuncB_linear(float slope, float intercept) = 0;
    virtual void feFuncA_linear(float slope, float intercept) = 0;
    virtual void feFuncR_gamma(float amplitude, float exponent, float offset) = 0;
    virtual void feFuncG_gamma(float amplitude, float exponent, float offset) = 0;
    virtual void feFuncB_gamma(float amplitude, float exponent, float offset) = 0;
    virtual void feFuncA_gamma(float amplitude, float exponent, float offset) = 0;
    virtual void feColorMatrix(char const*, char const*, char const*, char const*) = 0;
    virtual void feGaussianBlur(float deviation, char const*, char const*) = 0;
    virtual void feBlend(char const*, char const*, char const*) = 0;
    virtual void start_feMerge() = 0;
    virtual void feMergeNode(char const* input) = 0;
    virtual void end_feMerge() = 0;
    virtual void feComposite(char const*, char const*, char const*, char const*) = 0;
    virtual void feComposite_arithmetic(float k1, float k2, float k3, float k4, char const*, char const*, char const*) = 0;

    virtual void cursor(char const* reference, int x, int y) = 0;
    virtual void start_a(char const*, char const*) = 0;
    virtual void end_a() = 0;
    virtual void start_metadata() = 0;
    virtual void end_metadata() = 0;

protected:
    ~UQSVG() = default;
};

}
