#include "rq_core/component/ComponentRegistry.h"

#include <algorithm>

namespace qel {

namespace {

/// The libraries of these products are "libwk_ab" on Unix and "wkab" on Windows. One more is "libvq_ab" and "vmrab".
constexpr char const* PRODUCTS[] = {"wk", "jv", "ex", "rq", "os", "zm"};

/// 0 when there is none.
int unixSuffixLength(WString const& path)
{
    for (char const* suffix : {".so", ".sl", ".bundle"}) {
        if (path.endsWith(suffix))
            return String::lengthOf(suffix);
    }
    return 0;
}

/// Returns the file name, and puts the path before it into `directory`, with this separator.
WString splitPath(WString const& path, unsigned short separator, WString& directory)
{
    unsigned short const* const text = path.value();
    int start = path.length();
    while (start > 0 && text[start - 1] != '/' && text[start - 1] != '\\')
        --start;
    directory.setValue(text, 0, start);
    std::replace_if(
        directory.value(), directory.value() + start, [](unsigned short unit) { return unit == '/' || unit == '\\'; }, separator);
    return WString(text, start);
}

}

void ComponentRegistry::ConvertPathToWindows(WString const& path, WString& result)
{
    WString form(path);
    if (!path.endsWith(".dll")) {
        WString name = splitPath(path, '\\', form);
        if (name.startsWith("lib"))
            name = WString(name, 3);
        name.setLength(name.length() - unixSuffixLength(name));
        auto const isOf = [&](char const* product) { return name.startsWith(String(product).append('_')); };
        if (name.startsWith("vq_"))
            form.append("vmr").append(name, 3);
        else if (std::any_of(std::begin(PRODUCTS), std::end(PRODUCTS), isOf))
            form.append(name, 0, 2).append(name, 3);
        else
            form.append(name);
        form.append(".dll");
    }
    result = std::move(form);
}

void ComponentRegistry::ConvertPathToUnix(WString const& path, WString& result)
{
    WString form(path);
    if (int const suffix = unixSuffixLength(path)) {
        form.setLength(path.length() - suffix);
    } else {
        WString name = splitPath(path, '/', form);
        if (int const end = name.indexOf(".dll"); end >= 0)
            name.setLength(end);
        auto const isOf = [&](char const* product) { return name.startsWithIgnoreCase(product); };
        form.append("lib");
        if (isOf("vmr"))
            form.append("vq_").append(name, 3);
        else if (std::any_of(std::begin(PRODUCTS), std::end(PRODUCTS), isOf))
            form.append(name, 0, 2).append('_').append(name, 2);
        else
            form.append(name);
    }
    result = std::move(form);
}

}
