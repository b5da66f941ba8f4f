#pragma once

/// When exported data members are built while the library loads; lower comes first. What other files' static objects may use
/// before `main` stands here, with a layer of its own. Everything else that is shared stands in a function as
/// `static String const& text = *new String("...")`, which needs no order.
enum {
    RQ_INIT_NUMBERS = 1000, ///< Boolean::True and its kin
    RQ_INIT_TEXTS,          ///< AttributeTokenizer::DELIMITERS
    RQ_INIT_FONT_SIZE,      ///< Font::s_defaultSize
    RQ_INIT_STREAMS,        ///< what System::out() and its kin return
    RQ_INIT_LIBRARIES,      ///< what DynamicFunction has loaded
    RQ_INIT_STYLES,         ///< VShape::s_defaultStyle
};

/// The object behind such a member. It is never destroyed, since static objects of others may use it to the very end:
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
