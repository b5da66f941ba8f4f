#pragma once

/// The order in which exported static members are made while the library loads, lowest first: the static objects of other files may use
/// them. Everything else that is shared stands in a function as `static String const& text = *new String("...")`, which needs no order.
enum {
    RQ_INIT_NUMBERS = 1000, ///< Boolean::True, Boolean::False and their texts
    RQ_INIT_TEXTS,          ///< AttributeTokenizer::DELIMITERS
    RQ_INIT_FONT_SIZE,      ///< Font::s_defaultSize
    RQ_INIT_STREAMS,        ///< what System::out(), err() and in() return
    RQ_INIT_LIBRARIES,      ///< what DynamicFunction has loaded
    RQ_INIT_STYLES,         ///< VShape::s_defaultStyle
};

/// The object behind such a member. It is never destroyed, since destructors of other static objects may still use it:
///
///     [[gnu::init_priority(RQ_INIT_NUMBERS)]] LastingObject<String> s_text("text");
///     constinit String const& Class::TEXT = s_text.object;
template<typename T>
union LastingObject {
    template<typename... Arguments>
    explicit LastingObject(Arguments... arguments)
        : object(arguments...)
    {
    }
    ~LastingObject() { }

    T object;
};
