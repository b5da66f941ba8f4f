#pragma once

#include <cstdio>
#include <memory>
#include <string>
#include <vector>

/// What fontTools, a Python library for fonts, prints for each of these expressions. `f` is the font in the file.
inline std::vector<std::string> askFontTools(std::string const& path, std::vector<std::string> const& expressions)
{
    std::string script = "from fontTools.ttLib import TTFont; f = TTFont('" + path + "')\n";
    for (std::string const& expression : expressions)
        script += "print(" + expression + ")\n";
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> const output(
        popen(("/usr/bin/python3 - <<'END'\n" + script + "END").c_str(), "r"), pclose);
    std::vector<std::string> answers(1);
    for (int c; (c = std::fgetc(output.get())) != EOF;) {
        if (c == '\n')
            answers.emplace_back();
        else
            answers.back() += static_cast<char>(c);
    }
    answers.pop_back();
    return answers;
}
