#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

/// Makes a database of font metrics from the fonts in these folders, separated by blanks. False when that fails.
inline bool makeFontDatabase(std::string const& path, std::string const& folders)
{
    // The compiler may know this file by its place beside the build folder only.
    std::filesystem::path const build = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "..";
    std::string const script = (build / __FILE__).replace_filename("make_font_database.py");
    return std::system(("'" + script + "' " + path + ' ' + folders).c_str()) == 0;
}
