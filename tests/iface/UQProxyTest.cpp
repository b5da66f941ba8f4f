/*
 * Checks that the proxies for UQVect, UQSVG and UQText hand the listed calls on to their target
 * with arguments and result intact. For each operation, expectForwarded() builds a false object
 * whose table of virtual functions leads to answer(), and expectAnswer() calls the operation on
 * the proxy with values from sample(). expectNothing() repeats the calls on a proxy without a
 * target. The technique relies on the object layout and calling convention of the platform's C++
 * ABI. The last tests cover the proxy's own bitmap pointer and the source that is asked for a
 * target.
 */
#include "rq_core/iface/UQSVGProxy.h"
#include "rq_core/iface/UQTextProxy.h"
#include "rq_core/iface/UQVectProxy.h"
#include "util/Slots.h"
#include "util/Throws.h"

#include <typeinfo>
#include <utility>

using namespace qel;

namespace {

/// Pointer arguments point into it. Its content is never read.
alignas(16) char memory[16 * 16];

/// The argument at place n: another one than its neighbours.
template<typename T>
T sample(std::size_t n)
{
    // References and pointers are mere addresses, 16 bytes apart from one place to the next.
    // Numbers start at 1, so place 2 gives 3, and bools alternate, beginning with false.
    if constexpr (std::is_reference_v<T>)
        return *reinterpret_cast<std::remove_reference_t<T>*>(memory + 16 * n);
    else if constexpr (std::is_pointer_v<T>)
        return reinterpret_cast<T>(memory + 16 * n);
    else if constexpr (std::is_same_v<T, bool>)
        return n % 2 == 1;
    else
        return static_cast<T>(n + 1);
}

// The last of the 16 places in memory, away from those of the arguments. It makes a bool true and
// a number 16, so a real answer differs from the Result() of a proxy without a target.
constexpr std::size_t RESULT = 15;

template<typename T>
bool isSample(std::remove_reference_t<T>& value, std::size_t n)
{
    // References are compared by address, since no real objects stand behind them.
    if constexpr (std::is_reference_v<T>)
        return std::addressof(value) == std::addressof(sample<T>(n));
    else
        return value == sample<T>(n);
}

constinit int calls = 0;

/// The only operation of a target.
template<typename Result, typename... Parameters>
Result answer(void*, Parameters... arguments)
{
    // The unnamed first parameter takes the place of this, because the function is entered through
    // a table of member functions.
    ++calls;
    [[maybe_unused]] std::size_t n = 0;
    // A fold over && goes from left to right, so n++ gives the arguments the places 0, 1, 2 and so
    // on.
    EXPECT_TRUE((isSample<Parameters>(arguments, n++) && ...));
    if constexpr (!std::is_void_v<Result>)
        return sample<Result>(RESULT);
}

/// Calls with samples and expects the result of answer().
template<typename Result, typename... Parameters, typename Call>
void expectAnswer(Call call)
{
    calls = 0;
    // The index sequence numbers the parameters, so the argument at place N is the very sample
    // that answer() looks for there.
    [&]<std::size_t... N>(std::index_sequence<N...>) {
        if constexpr (std::is_void_v<Result>) {
            call(sample<Parameters>(N)...);
        } else {
            // For a reference, result binds to the object and does not copy it, so isSample() can
            // compare the address.
            Result result = call(sample<Parameters>(N)...);
            EXPECT_TRUE(isSample<Result>(result, RESULT));
        }
    }(std::index_sequence_for<Parameters...>());
    EXPECT_EQ(calls, 1);
}

/// Expects an operation at its place in the table of the interface and in that of the proxy, and there the same call on the target.
template<typename Proxy, typename Interface, typename Result, typename... Parameters>
void expectForwarded(std::size_t slot, std::size_t slotOfProxy, Result (Interface::*operation)(Parameters...))
{
    SCOPED_TRACE(slot);
    // A failure leaves only this function; the operations after it in the list are still checked.
    ASSERT_EQ(slotOf(operation), slot);

    // An object as the compiler would make it: before its operations stand its place in a larger object and its type.
    void* table[2 + 99] = {nullptr, const_cast<std::type_info*>(&typeid(Interface))};
    // The entries of the other operations stay null, so a call to a wrong place cannot reach
    // answer().
    table[2 + slot] = reinterpret_cast<void*>(&answer<Result, Parameters...>);
    // An object with virtual functions begins with a pointer to the first of them, which stands
    // behind the two leading entries.
    void* target[] = {table + 2, nullptr};

    // Only the one filled place may be called on this target, even while the proxy is built or
    // destroyed.
    Proxy proxy(*reinterpret_cast<Interface*>(target));
    expectAnswer<Result, Parameters...>([&](Parameters... arguments) -> Result { return (proxy.*operation)(arguments...); });
    // The proxy's first word points to its own table. The entry is called like a plain function
    // with the proxy as first argument. This way also tests operations under the places they have
    // in the proxy's table, such as 3 instead of 0.
    void* const entry = (*reinterpret_cast<void***>(&proxy))[slotOfProxy];
    expectAnswer<Result, Parameters...>(
        [&](Parameters... arguments) -> Result { return reinterpret_cast<Result (*)(void*, Parameters...)>(entry)(&proxy, arguments...); });
}

/// Expects that the call does nothing, or throws where it would have to return an object.
template<typename Proxy, typename Interface, typename Result, typename... Parameters>
void expectNothing(Result (Interface::*operation)(Parameters...))
{
    Proxy proxy;
    // The result type decides what is due: a reference needs an object, hence the exception, while
    // a value is answered with Result(), that is 0, false or null.
    [&]<std::size_t... N>(std::index_sequence<N...>) {
        if constexpr (std::is_reference_v<Result>)
            expectException(18, "Method not implemented", [&] { (proxy.*operation)(sample<Parameters>(N)...); });
        else if constexpr (std::is_void_v<Result>)
            (proxy.*operation)(sample<Parameters>(N)...);
        else
            EXPECT_EQ((proxy.*operation)(sample<Parameters>(N)...), Result());
    }(std::index_sequence_for<Parameters...>());
}

/// The operations stand in the order of the tables, from the given places on.
template<typename Proxy, typename... Operations>
void expectProxy(std::size_t slot, std::size_t slotOfProxy, Operations... operations)
{
    (expectForwarded<Proxy>(slot++, slotOfProxy++, operations), ...);
    (expectNothing<Proxy>(operations), ...);
}

/// One of several operations of the same name.
template<typename... Parameters, typename Interface>
auto overload(void (Interface::*operation)(Parameters...))
{
    // The caller names the parameter types and Interface is deduced, so the one member with this
    // list fits: overload<UQSVGAttributetag, int>(&UQSVG::setAttribute) picks the variant for int.
    // Operations that return something other than void do not match.
    return operation;
}

constexpr std::size_t FIRST = 3; ///< behind two destructors and fetchTarget()

}

TEST(UQVectProxy, PassesEveryCallOn)
{
    // The places are counted up along this list, from 0 in the interface and from 3 in the proxy,
    // so line, the sixth, is expected at 5 and 8. An operation added to the middle of the
    // interface must be added here at the same place, or those behind it fail.
    expectProxy<UQVectProxy>(0, FIRST, &UQVect::start_vector_section, &UQVect::end_vector_section, &UQVect::objectTransformChanged,
        &UQVect::generalTransformChanged, &UQVect::flipTransformChanged, &UQVect::line,
        overload<int, int, int, int, Pen const*, Brush const*, TransformStack const*>(&UQVect::rect),
        overload<int, int, int, int, BoxStyle const&, TransformStack const*>(&UQVect::rect), &UQVect::roundrect, &UQVect::arc, &UQVect::pie,
        &UQVect::chord, &UQVect::circle, overload<int, int, int, int, Pen const*, Brush const*, TransformStack const*>(&UQVect::ellipse),
        overload<int, int, int, int, int, int, Pen const*, Brush const*, TransformStack const*>(&UQVect::ellipse), &UQVect::cubicBezierLine,
        &UQVect::cubicBezierShape, &UQVect::quadBezierLine, &UQVect::quadBezierShape, &UQVect::polyline, &UQVect::polygon,
        &UQVect::polyPolygon, &UQVect::endPolygon, &UQVect::objectFrame, &UQVect::floodFill, &UQVect::setPixel, &UQVect::bitmap,
        overload<GDIPOINTtag const*, unsigned int, UQClipModetag, UQPolyFillModetag, TransformStack const*>(&UQVect::addClipRegion),
        overload<GDIPOINTtag const*, unsigned int const*, unsigned int, UQClipModetag, UQPolyFillModetag, TransformStack const*>(
            &UQVect::addClipRegion),
        &UQVect::setClipping, &UQVect::clearClipRegion, &UQVect::beginClipPath, &UQVect::finishClipSubpath, &UQVect::closeClipSubpath,
        &UQVect::endClipPath, &UQVect::clipToPath, &UQVect::beginGroup, &UQVect::endGroup, &UQVect::beginSymbol, &UQVect::endSymbol,
        &UQVect::symbol, &UQVect::drawMarker, &UQVect::beginPath, &UQVect::finishSubpath, &UQVect::closeSubpath, &UQVect::setPathPen,
        &UQVect::endPath, &UQVect::drawPath,
        overload<int, int, int, int, unsigned short const*, unsigned int, TransformStack const*>(&UQVect::setTooltipHotspot),
        overload<GDIPOINTtag const*, int, unsigned short const*, unsigned int, TransformStack const*>(&UQVect::setTooltipHotspot),
        overload<int, int, int, int, Pen const*, TransformStack const*>(&UQVect::setBorderHotspot),
        overload<GDIPOINTtag const*, int, Pen const*, TransformStack const*>(&UQVect::setBorderHotspot),
        overload<int, int, int, int, int, int, unsigned int, unsigned int, TransformStack const*>(&UQVect::setMarkerHotspot),
        overload<GDIPOINTtag const*, int, int, int, unsigned int, unsigned int, TransformStack const*>(&UQVect::setMarkerHotspot),
        overload<int, int, int, int, VMRPOStag const&, WString const&, WString const&, TransformStack const*>(
            &UQVect::setAnnotationHotspot),
        overload<GDIPOINTtag const*, int, VMRPOStag const&, WString const&, WString const&, TransformStack const*>(
            &UQVect::setAnnotationHotspot),
        &UQVect::startShape, &UQVect::endShape, &UQVect::startText, &UQVect::endText);
}

TEST(UQSVGProxy, PassesEveryCallOn)
{
    // The six variants of setAttribute are expected at 3 to 8 in this order, so a swapped pair
    // fails when the places are compared.
    expectProxy<UQSVGProxy>(0, FIRST, &UQSVG::metadata, &UQSVG::stylesheet, &UQSVG::elementStyle,
        overload<UQSVGAttributetag, char const*>(&UQSVG::setAttribute), overload<UQSVGAttributetag, int>(&UQSVG::setAttribute),
        overload<UQSVGAttributetag, double>(&UQSVG::setAttribute), overload<UQSVGAttributetag, TransformStack const&>(&UQSVG::setAttribute),
        overload<UQSVGAttributetag, Matrix const&>(&UQSVG::setAttribute),
        overload<UQSVGAttributetag, AbstractObject const&>(&UQSVG::setAttribute), overload<int, int, bool>(&UQSVG::start_svg),
        overload<int, int, int, int, bool>(&UQSVG::start_svg), &UQSVG::end_svg,
        overload<Matrix const*, char const*, char const*>(&UQSVG::start_g),
        overload<TransformStack const&, char const*, char const*>(&UQSVG::start_g), &UQSVG::end_g, &UQSVG::defs, &UQSVG::start_defs,
        &UQSVG::end_defs, overload<char const*>(&UQSVG::desc), overload<unsigned short const*>(&UQSVG::desc),
        overload<char const*>(&UQSVG::title), overload<unsigned short const*>(&UQSVG::title), &UQSVG::start_symbol, &UQSVG::end_symbol,
        &UQSVG::use, &UQSVG::image, &UQSVG::create_style, &UQSVG::release_style, &UQSVG::create_path,
        overload<UQSVG::Path const&, Matrix const*, char const*>(&UQSVG::draw_path),
        overload<UQSVG::Path const&, TransformStack const&, char const*>(&UQSVG::draw_path), &UQSVG::release_path, &UQSVG::start_clipPath,
        &UQSVG::end_clipPath, overload<int, int, int, int, char const*>(&UQSVG::rect),
        overload<int, int, int, int, int, int, char const*>(&UQSVG::rect), &UQSVG::circle, &UQSVG::ellipse, &UQSVG::line,
        &UQSVG::start_polyline, &UQSVG::start_polygon, &UQSVG::poly_points, &UQSVG::end_polyline, &UQSVG::end_polygon, &UQSVG::start_text,
        &UQSVG::end_text, &UQSVG::start_tspan, &UQSVG::end_tspan, &UQSVG::start_tref, &UQSVG::end_tref, &UQSVG::start_textPath,
        &UQSVG::end_textPath, &UQSVG::start_altGlyph, &UQSVG::end_altGlyph, &UQSVG::start_glyphRef, &UQSVG::end_glyphRef,
        &UQSVG::start_altGlyphItem, &UQSVG::end_altGlyphItem, &UQSVG::start_altGlyphDef, &UQSVG::end_altGlyphDef, &UQSVG::text,
        &UQSVG::start_marker, &UQSVG::end_marker, &UQSVG::start_linearGradient, &UQSVG::end_linearGradient, &UQSVG::start_radialGradient,
        &UQSVG::end_radialGradient, &UQSVG::stop, &UQSVG::start_pattern, &UQSVG::end_pattern, &UQSVG::start_filter, &UQSVG::end_filter,
        &UQSVG::start_feComponentTransfer, &UQSVG::end_feComponentTransfer, &UQSVG::feFuncR, &UQSVG::feFuncG, &UQSVG::feFuncB,
        &UQSVG::feFuncA, &UQSVG::feFuncR_linear, &UQSVG::feFuncG_linear, &UQSVG::feFuncB_linear, &UQSVG::feFuncA_linear,
        &UQSVG::feFuncR_gamma, &UQSVG::feFuncG_gamma, &UQSVG::feFuncB_gamma, &UQSVG::feFuncA_gamma, &UQSVG::feColorMatrix,
        &UQSVG::feGaussianBlur, &UQSVG::feBlend, &UQSVG::start_feMerge, &UQSVG::feMergeNode, &UQSVG::end_feMerge, &UQSVG::feComposite,
        &UQSVG::feComposite_arithmetic, &UQSVG::cursor, &UQSVG::start_a, &UQSVG::end_a, &UQSVG::start_metadata, &UQSVG::end_metadata);
}

TEST(UQTextProxy, PassesEveryCallOn)
{
    // These seven take the places 0 to 6, in the proxy 3 to 9. In UQText the two bitmap operations
    // follow at 7 and 8, so the second list goes on at 9, while the proxy's table goes on at 10
    // without a gap.
    expectProxy<UQTextProxy>(0, FIRST, &UQText::storeTextInfo, &UQText::createTextAtPoint, &UQText::textAtPointLineCount,
        &UQText::textAtPointLineHeight, &UQText::displayTextAtPoint, &UQText::destroyTextAtPoint, &UQText::createTextFrame);
    // The two between them belong to the proxy.
    expectProxy<UQTextProxy>(9, FIRST + 7, &UQText::textFrameLineCount, &UQText::textFrameLineHeight, &UQText::displayTextFrame,
        &UQText::destroyTextFrame, &UQText::cleanTextFrame);
}

TEST(UQTextProxy, HasBitmapBitsOfItsOwn)
{
    UQTextProxy target;
    // The cast presents target as an interface to pass calls to, and not as a proxy to copy.
    UQTextProxy proxy(static_cast<UQText&>(target));
    EXPECT_EQ(proxy.getBitmapBitsPtr(), nullptr);
    // The pointer stays in the proxy and is not passed on: target still answers null below.
    proxy.setBitmapBitsPtr(memory);
    EXPECT_EQ(proxy.getBitmapBitsPtr(), memory);
    EXPECT_EQ(target.getBitmapBitsPtr(), nullptr);
    EXPECT_EQ(slotOf(&UQText::getBitmapBitsPtr), 7);
    EXPECT_EQ(slotOf(&UQText::setBitmapBitsPtr), 8);
}

namespace {

class Lines : public UQVectProxy {
public:
    void line(int, int, int, int, Pen const*, TransformStack const*) override { ++count; }

    int count = 0;
};

}

TEST(UQProxy, AsksItsSourceUntilThereIsATarget)
{
    struct : UQVect::Source {
        UQVect* getTarget() override
        {
            ++questions;
            return target;
        }

        UQVect* target = nullptr;
        int questions = 0;
    } source;
    Lines lines;
    UQVectProxy proxy(source);
    // Two proxies in a row: calls on chained reach proxy, and only proxy knows the source.
    UQVectProxy chained(static_cast<UQVect&>(proxy));

    // There is no target yet, so this line is dropped and not kept for later.
    chained.line(0, 0, 1, 1, nullptr, nullptr);
    source.target = &lines;
    chained.line(0, 0, 1, 1, nullptr, nullptr);
    // The target is remembered by now: the second question was answered with it, and no third one
    // is asked.
    chained.line(0, 0, 1, 1, nullptr, nullptr);
    EXPECT_EQ(lines.count, 2);
    EXPECT_EQ(source.questions, 2);
}

// A copy of a proxy would lose what its class adds, without a word.
static_assert(!std::is_constructible_v<UQVectProxy, Lines&> && std::is_constructible_v<UQVectProxy, UQVect&>);
// Assignment is closed as well, since it would take over the UQVectProxy part of Lines without its
// count.
static_assert(!std::is_assignable_v<UQVectProxy&, Lines&>);
