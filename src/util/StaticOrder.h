#pragma once

/// When exported data members are built while the library loads; lower comes first. What other files' static objects may use
/// before `main` stands here, with a layer of its own. Everything else that is shared stands in a function as
/// `static String const& text = *new String("...")`, which needs no order.
enum {
    RQ_INIT_NUMBERS = 1000, ///< Boolean::True and its kin
    RQ_INIT_TEXTS,          ///< AttributeTokenizer::DELIMITERS
};
