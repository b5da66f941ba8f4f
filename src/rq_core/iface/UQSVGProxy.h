/*
 * Passes SVG calls on to a writer that may only turn up later. The forwarding methods first ask
 * hasTarget() of UQProxy, which keeps a target once it has one and otherwise calls fetchTarget(),
 * so a source is asked again until it gives a writer. Void methods then forward the call or drop
 * it without a sign to the caller; the six that return a reference are defined in the .cpp file
 * and throw instead. Dropped calls are not stored: the writer has to be there before the first
 * start_ call, or it may see an end_ without its start_.
 */
#pragma once

#include "rq_core/iface/UQProxy.h"
#include "rq_core/iface/UQSVG.h"

namespace qel {

/// Stands in for a writer of SVG.
class UQSVGProxy : public UQProxy<UQSVG>, public UQSVG {
public:
    /// Has no target, unless a derived class fetches one.
    UQSVGProxy()
        : UQProxy(nullptr)
    {
    }
    // The target or its source stays with the caller and must outlive the proxy.

    explicit UQSVGProxy(UQSVG& target)
        : UQProxy(&target)
    {
    }
    // The source isn't asked here, so it may still be without a writer. The first forwarded call
    // asks it, and the first answer that isn't null is kept; a source that changes its writer
    // after that isn't noticed. It must not answer with this proxy itself, since a call would then
    // forward to itself without end.
    explicit UQSVGProxy(UQSVG::Source& source)
        : UQProxy(nullptr)
        , m_source(&source)
    {
    }
    // Overrides the virtual destructor of UQProxy. The one of UQSVG is protected and not virtual,
    // so a proxy on the heap is deleted as a UQSVGProxy or a UQProxy<UQSVG>, not through a UQSVG
    // pointer. Target and source are plain pointers and are left alone.
    ~UQSVGProxy() override;

    // Only looks the writer up; hasTarget() is what stores it in m_target. A direct call therefore
    // asks the source again even when a target is known. An override in a derived class replaces
    // the source unless it calls this one.
    UQSVG* fetchTarget() override;

    XmlDataSink& metadata() override;
    UQCSS& stylesheet() override;
    UQCSS::Properties& elementStyle() override;

    // The setAttribute() overloads differ only in the type of the value, and each passes it on
    // with that type, so the writer's matching overload runs: 3 reaches the int one, 0.5 the
    // double one. All six are needed here: overriding just some would hide the others from callers
    // that hold a UQSVGProxy, and leave the class abstract.
    void setAttribute(UQSVGAttributetag attribute, char const* value) override
    {
        hasTarget() ? m_target->setAttribute(attribute, value) : void();
    }
    void setAttribute(UQSVGAttributetag attribute, int value) override { hasTarget() ? m_target->setAttribute(attribute, value) : void(); }
    void setAttribute(UQSVGAttributetag attribute, double value) override
    {
        hasTarget() ? m_target->setAttribute(attribute, value) : void();
    }
    void setAttribute(UQSVGAttributetag attribute, TransformStack const& value) override
    {
        hasTarget() ? m_target->setAttribute(attribute, value) : void();
    }
    void setAttribute(UQSVGAttributetag attribute, Matrix const& value) override
    {
        hasTarget() ? m_target->setAttribute(attribute, value) : void();
    }
    // The object goes on by reference, so the writer still sees its real class.
    void setAttribute(UQSVGAttributetag attribute, AbstractObject const& value) override
    {
        hasTarget() ? m_target->setAttribute(attribute, value) : void();
    }

    void start_svg(int width, int height, bool a) override { hasTarget() ? m_target->start_svg(width, height, a) : void(); }
    void start_svg(int a, int b, int c, int d, bool e) override { hasTarget() ? m_target->start_svg(a, b, c, d, e) : void(); }
    void end_svg() override { hasTarget() ? m_target->end_svg() : void(); }
    // The pointer is passed on unchecked, null included; what null means is up to the writer.
    void start_g(Matrix const* transform, char const* a, char const* b) override
    {
        hasTarget() ? m_target->start_g(transform, a, b) : void();
    }
    void start_g(TransformStack const& transform, char const* a, char const* b) override
    {
        hasTarget() ? m_target->start_g(transform, a, b) : void();
    }
    // Nothing here counts open elements. Callers must balance and nest their start_ and end_ calls
    // themselves.
    void end_g() override { hasTarget() ? m_target->end_g() : void(); }
    // Gives the target's own writer, not a proxy around it: calls made on the result bypass this
    // object and what a derived class overrides. It throws without a target, while start_defs() is
    // just dropped.
    UQSVG& defs() override;
    void start_defs(char const* a) override { hasTarget() ? m_target->start_defs(a) : void(); }
    void end_defs() override { hasTarget() ? m_target->end_defs() : void(); }
    void desc(char const* text) override { hasTarget() ? m_target->desc(text) : void(); }
    void desc(unsigned short const* text) override { hasTarget() ? m_target->desc(text) : void(); }
    void title(char const* text) override { hasTarget() ? m_target->title(text) : void(); }
    void title(unsigned short const* text) override { hasTarget() ? m_target->title(text) : void(); }
    void start_symbol(char const* a, GDIRECTtag const& viewBox, char const* b) override
    {
        hasTarget() ? m_target->start_symbol(a, viewBox, b) : void();
    }
    void end_symbol() override { hasTarget() ? m_target->end_symbol() : void(); }
    void use(char const* reference, int x, int y, int width, int height, char const* a) override
    {
        hasTarget() ? m_target->use(reference, x, y, width, height, a) : void();
    }
    void image(char const* reference, int x, int y, int width, int height, char const* a) override
    {
        hasTarget() ? m_target->image(reference, x, y, width, height, a) : void();
    }

    UQCSS& create_style(char const* a) override;
    // The style must come from create_style() of the same writer. A caller that uses this proxy
    // for both gets that, since create_style() throws without a target and hasTarget() keeps the
    // one it found.
    void release_style(UQCSS& style) override { hasTarget() ? m_target->release_style(style) : void(); }
    Path& create_path(TransformStack const* transforms) override;
    // The path is handed over as it is. Writers derive their own type from Path, so it must be one
    // that create_path() of this same target returned and that hasn't been released yet.
    void draw_path(Path const& path, Matrix const* transform, char const* a) override
    {
        hasTarget() ? m_target->draw_path(path, transform, a) : void();
    }
    void draw_path(Path const& path, TransformStack const& transform, char const* a) override
    {
        hasTarget() ? m_target->draw_path(path, transform, a) : void();
    }
    void release_path(Path& path) override { hasTarget() ? m_target->release_path(path) : void(); }
    void start_clipPath(char const* a) override { hasTarget() ? m_target->start_clipPath(a) : void(); }
    void end_clipPath() override { hasTarget() ? m_target->end_clipPath() : void(); }

    // The compiler can't notice two swapped ints in these shape calls, so the order has to be
    // checked against UQSVG by eye. The second overload is told apart by its two radii: five
    // arguments come here, seven go there.
    void rect(int x, int y, int width, int height, char const* a) override
    {
        hasTarget() ? m_target->rect(x, y, width, height, a) : void();
    }
    void rect(int x, int y, int width, int height, int radiusX, int radiusY, char const* a) override
    {
        hasTarget() ? m_target->rect(x, y, width, height, radiusX, radiusY, a) : void();
    }
    void circle(int x, int y, int radius, char const* a) override { hasTarget() ? m_target->circle(x, y, radius, a) : void(); }
    void ellipse(int x, int y, int radiusX, int radiusY, char const* a) override
    {
        hasTarget() ? m_target->ellipse(x, y, radiusX, radiusY, a) : void();
    }
    void line(int x1, int y1, int x2, int y2, char const* a) override { hasTarget() ? m_target->line(x1, y1, x2, y2, a) : void(); }
    void start_polyline(char const* a) override { hasTarget() ? m_target->start_polyline(a) : void(); }
    void start_polygon(char const* a) override { hasTarget() ? m_target->start_polygon(a) : void(); }
    // Neither the pointer nor the count is checked, so a count of 0 reaches the writer too. If the
    // target first turns up after start_polyline(), that call is lost and these points arrive with
    // no polyline open.
    void poly_points(GDIPOINTtag const* points, unsigned int count) override
    {
        hasTarget() ? m_target->poly_points(points, count) : void();
    }
    void end_polyline() override { hasTarget() ? m_target->end_polyline() : void(); }
    void end_polygon() override { hasTarget() ? m_target->end_polygon() : void(); }

    void start_text(int x, int y, char const* a) override { hasTarget() ? m_target->start_text(x, y, a) : void(); }
    void end_text() override { hasTarget() ? m_target->end_text() : void(); }
    void start_tspan() override { hasTarget() ? m_target->start_tspan() : void(); }
    void end_tspan() override { hasTarget() ? m_target->end_tspan() : void(); }
    void start_tref() override { hasTarget() ? m_target->start_tref() : void(); }
    void end_tref() override { hasTarget() ? m_target->end_tref() : void(); }
    void start_textPath() override { hasTarget() ? m_target->start_textPath() : void(); }
    void end_textPath() override { hasTarget() ? m_target->end_textPath() : void(); }
    void start_altGlyph() override { hasTarget() ? m_target->start_altGlyph() : void(); }
    void end_altGlyph() override { hasTarget() ? m_target->end_altGlyph() : void(); }
    void start_glyphRef() override { hasTarget() ? m_target->start_glyphRef() : void(); }
    void end_glyphRef() override { hasTarget() ? m_target->end_glyphRef() : void(); }
    void start_altGlyphItem() override { hasTarget() ? m_target->start_altGlyphItem() : void(); }
    void end_altGlyphItem() override { hasTarget() ? m_target->end_altGlyphItem() : void(); }
    void start_altGlyphDef() override { hasTarget() ? m_target->start_altGlyphDef() : void(); }
    void end_altGlyphDef() override { hasTarget() ? m_target->end_altGlyphDef() : void(); }
    // The parameter has the name of the method, but after `m_target->` the name is looked up in
    // UQSVG, so the call still finds the method. The length goes on unchecked; a character that
    // takes a surrogate pair counts as 2 in it.
    void text(unsigned short const* text, int length) override { hasTarget() ? m_target->text(text, length) : void(); }

    void start_marker(int a, int b, int c, int d, char const* e) override { hasTarget() ? m_target->start_marker(a, b, c, d, e) : void(); }
    void end_marker() override { hasTarget() ? m_target->end_marker() : void(); }
    void start_linearGradient(char const* a) override { hasTarget() ? m_target->start_linearGradient(a) : void(); }
    void end_linearGradient() override { hasTarget() ? m_target->end_linearGradient() : void(); }
    void start_radialGradient(char const* a) override { hasTarget() ? m_target->start_radialGradient(a) : void(); }
    void end_radialGradient() override { hasTarget() ? m_target->end_radialGradient() : void(); }
    // RGBColor is only declared here. That is enough, because the colour is passed on by reference
    // and not looked into.
    void stop(float offset, RGBColor const& color) override { hasTarget() ? m_target->stop(offset, color) : void(); }
    void start_pattern(int width, int height, char const* a) override { hasTarget() ? m_target->start_pattern(width, height, a) : void(); }
    void end_pattern() override { hasTarget() ? m_target->end_pattern() : void(); }

    void start_filter(char const* a) override { hasTarget() ? m_target->start_filter(a) : void(); }
    void end_filter() override { hasTarget() ? m_target->end_filter() : void(); }
    void start_feComponentTransfer(char const* a, char const* b) override
    {
        hasTarget() ? m_target->start_feComponentTransfer(a, b) : void();
    }
    void end_feComponentTransfer() override { hasTarget() ? m_target->end_feComponentTransfer() : void(); }
    void feFuncR(char const* a, char const* b) override { hasTarget() ? m_target->feFuncR(a, b) : void(); }
    void feFuncG(char const* a, char const* b) override { hasTarget() ? m_target->feFuncG(a, b) : void(); }
    void feFuncB(char const* a, char const* b) override { hasTarget() ? m_target->feFuncB(a, b) : void(); }
    void feFuncA(char const* a, char const* b) override { hasTarget() ? m_target->feFuncA(a, b) : void(); }
    // The variants for R, G, B and A share one signature, in the linear and in the gamma form. A
    // call sent to the wrong channel would compile, so the name on both sides must stay the same.
    void feFuncR_linear(float slope, float intercept) override { hasTarget() ? m_target->feFuncR_linear(slope, intercept) : void(); }
    void feFuncG_linear(float slope, float intercept) override { hasTarget() ? m_target->feFuncG_linear(slope, intercept) : void(); }
    void feFuncB_linear(float slope, float intercept) override { hasTarget() ? m_target->feFuncB_linear(slope, intercept) : void(); }
    void feFuncA_linear(float slope, float intercept) override { hasTarget() ? m_target->feFuncA_linear(slope, intercept) : void(); }
    void feFuncR_gamma(float amplitude, float exponent, float offset) override
    {
        hasTarget() ? m_target->feFuncR_gamma(amplitude, exponent, offset) : void();
    }
    void feFuncG_gamma(float amplitude, float exponent, float offset) override
    {
        hasTarget() ? m_target->feFuncG_gamma(amplitude, exponent, offset) : void();
    }
    void feFuncB_gamma(float amplitude, float exponent, float offset) override
    {
        hasTarget() ? m_target->feFuncB_gamma(amplitude, exponent, offset) : void();
    }
    void feFuncA_gamma(float amplitude, float exponent, float offset) override
    {
        hasTarget() ? m_target->feFuncA_gamma(amplitude, exponent, offset) : void();
    }
    void feColorMatrix(char const* a, char const* b, char const* c, char const* d) override
    {
        hasTarget() ? m_target->feColorMatrix(a, b, c, d) : void();
    }
    void feGaussianBlur(float deviation, char const* a, char const* b) override
    {
        hasTarget() ? m_target->feGaussianBlur(deviation, a, b) : void();
    }
    void feBlend(char const* a, char const* b, char const* c) override { hasTarget() ? m_target->feBlend(a, b, c) : void(); }
    void start_feMerge() override { hasTarget() ? m_target->start_feMerge() : void(); }
    void feMergeNode(char const* input) override { hasTarget() ? m_target->feMergeNode(input) : void(); }
    void end_feMerge() override { hasTarget() ? m_target->end_feMerge() : void(); }
    void feComposite(char const* a, char const* b, char const* c, char const* d) override
    {
        hasTarget() ? m_target->feComposite(a, b, c, d) : void();
    }
    // Four floats and then three texts: as with the shapes, a swap within either group would
    // compile and only show in the drawing.
    void feComposite_arithmetic(float k1, float k2, float k3, float k4, char const* a, char const* b, char const* c) override
    {
        hasTarget() ? m_target->feComposite_arithmetic(k1, k2, k3, k4, a, b, c) : void();
    }

    void cursor(char const* reference, int x, int y) override { hasTarget() ? m_target->cursor(reference, x, y) : void(); }
    void start_a(char const* a, char const* b) override { hasTarget() ? m_target->start_a(a, b) : void(); }
    void end_a() override { hasTarget() ? m_target->end_a() : void(); }
    // Dropped without a target, unlike metadata(), which has to return a sink and throws.
    void start_metadata() override { hasTarget() ? m_target->start_metadata() : void(); }
    void end_metadata() override { hasTarget() ? m_target->end_metadata() : void(); }

private:
    // Null unless the constructor with a source was used; fetchTarget() then answers null. Nothing
    // here changes it later, and hasTarget() no longer leads to it once a target is known.
    UQSVG::Source* m_source = nullptr;
};

}
