#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

/// An empty directory for one test. It goes with all that is in it.
class ScratchDirectory {
public:
    ScratchDirectory()
    {
        std::string name = std::filesystem::temp_directory_path() / "rq_XXXXXX";
        m_path = mkdtemp(name.data());
    }
    ScratchDirectory(ScratchDirectory const&) = delete;
    ScratchDirectory& operator=(ScratchDirectory const&) = delete;
    ~ScratchDirectory()
    {
        std::error_code ignored;
        std::filesystem::remove_all(m_path, ignored);
    }

    std::string const& path() const { return m_path; }
    /// The path of a file in it.
    std::string operator/(std::string const& name) const { return m_path + "/" + name; }
    /// Makes a file and returns its path.
    std::string write(std::string const& name, std::string const& text = "") const
    {
        std::ofstream(*this / name, std::ios::binary) << text;
        return *this / name;
    }

private:
    std::string m_path;
};

/// The empty text when there is no such file.
inline std::string readFile(std::string const& path)
{
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator(file), {}};
}
