#include "rq_core/io/FileFind.h"

#include "rq_core/util/ArrayList.h"
#include "rq_core/util/Date.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>

#include <algorithm>
#include <iterator>
#include <memory>
#include <string>
#include <string_view>

namespace {

struct Search {
    ~Search()
    {
        if (directory)
            closedir(directory);
    }

    std::string pattern;
    DIR* directory;
};

bool matches(std::string_view pattern, std::string_view name)
{
    bool isInRun = false;
    while (!pattern.empty()) {
        std::size_t size = 1;
        if (pattern[0] == '*') {
            isInRun = true;
        } else if (pattern[0] == '?') {
            if (name.empty())
                return false;
            name.remove_prefix(1);
        } else {
            size = std::min(pattern.find_first_of("*?"), pattern.size());
            std::size_t const place = name.find(pattern.substr(0, size));
            if (place == name.npos || (place > 0 && !isInRun))
                return false;
            name.remove_prefix(place + size);
            isInRun = false;
        }
        pattern.remove_prefix(size);
    }
    return isInRun || name.empty();
}

void describe(DIR* directory, char const* name, FINDDATAtag& entry)
{
    entry.attributes = 0;
    entry.unused8 = 0;
    entry.modified = 0;
    entry.unused24 = 0;
    entry.size = 0;
    qel::WString::copyString(entry.name, name, -1);

    struct stat file;
    if (fstatat(dirfd(directory), name, &file, 0) != 0)
        return;
    if (!(file.st_mode & 0222))
        entry.attributes |= FINDDATA_READ_ONLY;
    if (name[0] == '.')
        entry.attributes |= FINDDATA_HIDDEN;
    if (file.st_mode & S_IFDIR)
        entry.attributes |= FINDDATA_DIRECTORY;
    entry.size = static_cast<unsigned int>(file.st_size);
    qel::Date::AnsiTimeToGenericTime(file.st_mtime, entry.modified);
}

/// The last part of the path is the pattern.
void* findFirst(qel::File const& place, FINDDATAtag* entry)
{
    std::string path = place.toString().value();
    std::size_t const separator = path.rfind('/');
    auto search = std::make_unique<Search>(path.substr(separator + 1));
    // The directory is what comes before the separator, but "/" when that comes first.
    path.resize(std::max<std::size_t>(separator, 1));
    search->directory = opendir(path.c_str());
    return FindNextFileW(search.get(), entry) ? search.release() : nullptr;
}

}

void* FindFirstFileW(unsigned short const* pattern, FINDDATAtag* entry)
{
    return findFirst(qel::File(pattern), entry);
}

int FindNextFileW(void* handle, FINDDATAtag* entry)
{
    auto const* search = static_cast<Search*>(handle);
    if (!search || !search->directory)
        return 0;
    while (dirent const* const found = readdir(search->directory)) {
        std::string_view const name = found->d_name;
        if (name.size() < std::size(entry->name) && matches(search->pattern, name)) {
            describe(search->directory, found->d_name, *entry);
            return 1;
        }
    }
    return 0;
}

int FindClose(void* search)
{
    delete static_cast<Search*>(search);
    return search != nullptr;
}

namespace qel {

FileFind::FileFind(File const& directory, WString const& pattern)
    : m_directory(directory.absolute())
    , m_searchPath(m_directory.path())
{
    if (pattern.length() == 0)
        return;
    if (m_searchPath.length() == 1) // the root directory
        m_searchPath.setLength(0);
    // In a pattern "\" separates, in the directory's path it is part of a name.
    m_searchPath.append(File(WString(File::SEPARATOR).append(pattern)).path());
}

bool FileFind::advance()
{
    if (m_search)
        return FindNextFileW(m_search, &m_entry);
    m_search = findFirst(File(m_searchPath, nullptr, false), &m_entry);
    return m_search;
}

int FileFind::findNext()
{
    while (advance()) {
        if (WString::swstrcmp(".", m_entry.name) == 0 || WString::swstrcmp("..", m_entry.name) == 0)
            continue;
        m_modified = m_entry.modified;
        return 1;
    }
    forgetEntry();
    return 0;
}

void FileFind::reset()
{
    FindClose(m_search);
    m_search = nullptr;
    forgetEntry();
}

void FileFind::forgetEntry()
{
    m_entry = {};
    m_modified = 0;
}

int File::listFiles(ArrayList<File*>& files, WString const& pattern) const
{
    FileFind search(*this, pattern);
    File const folder(File(search.searchPath(), nullptr, false).parent(), nullptr, false);
    int count = 0;
    while (search.findNext()) {
        if (search.entry().attributes & FINDDATA_DIRECTORY)
            continue;
        // Normalising would take a "\" in the name for a separator.
        addOwned(files, std::make_unique<File>(folder, search.entry().name, false));
        ++count;
    }
    return count;
}

}
