#include "rq_core/io/File.h"

#include "rq_core/util/StaticOrder.h"
#include "rq_core/util/UnixSystemException.h"
#include "rq_core/util/outgoing_text.h"
#include "rq_core/win32v/rqcore/SystemPath.h"
#include "rq_core/win32v/rqcore/unix_layer.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>

namespace qel {

namespace {

[[gnu::init_priority(RQ_INIT_TEXTS)]] LastingObject<String> s_separator("/");

constexpr int CURRENT_DIRECTORY_SIZE = 255;

bool isSeparator(unsigned short unit)
{
    return unit == '/' || unit == '\\';
}

// A File has its path twice: as it was given, and in bytes. These change either of them.

/// Turns "\" into "/" and two separators in a row into one.
template<typename Text>
void mergeSeparators(Text& path)
{
    auto* const text = path.value();
    int length = 0;
    for (int i = 0; i < path.length(); ++i) {
        bool const isEnd = isSeparator(text[i]);
        text[length++] = isEnd ? '/' : text[i];
        if (isEnd && isSeparator(text[i + 1]))
            ++i;
    }
    path.setLength(length);
}

/// "/" itself stays.
template<typename Text>
void dropFinalSeparator(Text& path)
{
    int const last = path.length() - 1;
    if (last > 0 && path.value()[last] == '/')
        path.setLength(last);
}

template<typename Text>
void putInDirectory(Text directory, Text& path)
{
    if (directory.value()[directory.length() - 1] != '/')
        directory.append('/');
    if (!path.equals("."))
        directory.append(path);
    path = std::move(directory);
}

/// Whether "../" begins here.
template<typename Unit>
bool isStepUp(Unit const* text)
{
    return text[0] == '.' && text[1] == '.' && isSeparator(text[2]);
}

/// Removes every "a/../". A "../" stays when nothing is left in front of it.
template<typename Text>
void resolveStepsUp(Text& path)
{
    constexpr int EARLIEST = 3; // behind "/a/"
    auto* const text = path.value();
    int length = 0;
    for (int i = 0; i < path.length(); ++i) {
        if (i >= EARLIEST && isSeparator(text[i - 1]) && isStepUp(text + i)) {
            int above = length - 2;
            while (above >= 0 && !isSeparator(text[above]))
                --above;
            if (above >= 0) {
                length = above + 1;
                i += 2;
                continue;
            }
        }
        text[length++] = text[i];
    }
    path.setLength(length);
}

template<typename Text>
void cleanEnd(Text& path)
{
    int const length = path.length();
    if (length > 2 && isSeparator(path.value()[length - 2]) && path.value()[length - 1] == '.')
        path.setLength(length - 2);
    dropFinalSeparator(path);
    if (std::all_of(path.value(), path.value() + path.length(), isSeparator))
        path.setLength(1);
}

/// The length of what both paths begin with, in whole names. 0 when it is only the root directory.
int sharedLength(unsigned short const* directory, unsigned short const* path)
{
    auto const isEndOfPart = [](unsigned short unit) { return unit == 0 || isSeparator(unit); };
    int length = 0;
    while (directory[length] && directory[length] == path[length])
        ++length;
    if (length == 0 || (isEndOfPart(directory[length]) && isEndOfPart(path[length])))
        return length;
    while (--length > 0 && !isSeparator(directory[length])) { }
    return length;
}

/// 0 when there is no such file.
unsigned int modeOf(String const& path)
{
    struct stat file;
    return stat(path.value(), &file) == 0 ? file.st_mode : 0;
}

[[noreturn]] void fail(int error, char const* failure, String const& path)
{
    throw UnixSystemException(error, String(failure).append(" '").append(path).append('\''));
}

char const* failureOf(CopyResult result)
{
    switch (result) {
    case CopyResult::NO_SOURCE:
        return "Failed to open source file";
    case CopyResult::NO_DESTINATION:
        return "Failed to create destination file";
    case CopyResult::NOT_READ:
        return "Failed to read source file";
    default:
        return "Failed to write destination file";
    }
}

void makeDirectory(String const& path)
{
    if (mkdir(path.value(), 0777) == 0)
        return;
    int const error = errno;
    // The directory may have been there before, or another process has just made it.
    if (!(modeOf(path) & S_IFDIR))
        fail(error, "Failed to create directory", path);
}

}

constinit String const& File::SEPARATOR = s_separator.object;

File::File(char const* base, char const* child, bool normalise)
{
    add(base, normalise);
    complete(child, normalise);
}

File::File(unsigned short const* base, unsigned short const* child, bool normalise)
{
    add(base, normalise);
    complete(child, normalise);
}

File::File(File const& base, char const* child, bool normalise)
    : m_path(base.m_path)
    , m_bytes(base.m_bytes)
{
    complete(child, normalise);
}

File::File(File const& base, unsigned short const* child, bool normalise)
    : m_path(base.m_path)
    , m_bytes(base.m_bytes)
{
    complete(child, normalise);
}

File::~File() = default;

void File::add(char const* bytes, bool)
{
    if (!bytes)
        return;
    m_path.append(bytes);
    m_bytes.append(bytes);
}

void File::add(unsigned short const* text, bool normalise)
{
    int const start = m_path.length();
    m_path.append(text);
    unsigned short* const added = m_path.value() + start;
    int const count = m_path.length() - start;
    if (count == 0)
        return;
    // Old names are looked up in their directories, so these must be separated already.
    if (normalise)
        std::replace(added, added + count, '\\', '/');
    int const length = m_bytes.length();
    m_bytes.setLength(length + static_cast<int>(textToBytes(added, static_cast<std::size_t>(count), nullptr, 0)));
    std::size_t const room = static_cast<std::size_t>(m_bytes.length()) + 1;
    m_bytes.setLength(static_cast<int>(appendToPath(m_bytes.value(), static_cast<std::size_t>(length), room, added)));
}

template<typename Unit>
void File::complete(Unit const* child, bool normalise)
{
    if (child) {
        m_path.append(SEPARATOR_CHAR);
        m_bytes.append(SEPARATOR_CHAR);
        add(child, normalise);
    }
    if (normalise)
        normalizePath();
    extractName();
}

void File::makeAbsolute()
{
    if (*m_path.value() == '/')
        return;
    WString directory;
    getCurrentDirectory(directory);
    putInDirectory(directory.toString(), m_bytes);
    putInDirectory(std::move(directory), m_path);
}

void File::normalizePath()
{
    auto const onBoth = [this](auto change) {
        change(m_path);
        change(m_bytes);
    };
    onBoth([](auto& path) {
        mergeSeparators(path);
        dropFinalSeparator(path);
    });
    makeAbsolute();
    onBoth([](auto& path) {
        resolveStepsUp(path);
        cleanEnd(path);
    });
}

void File::extractName()
{
    unsigned short const* const path = m_path.value();
    int separator = m_path.length() - 1;
    while (separator >= 0 && path[separator] != '/')
        --separator;
    m_name.setValue(path, separator + 1);
    m_parent.setValue(path, 0, std::max(separator, 0));
}

bool File::equals(Object const& other) const
{
    auto const* file = dynamic_cast<File const*>(&other);
    return file && equals(*file);
}

int File::compareTo(Comparable const& other) const
{
    auto const* file = dynamic_cast<File const*>(&other);
    if (!file)
        return -1;
    unsigned short const* a = m_path.value();
    unsigned short const* b = file->m_path.value();
    if (!*a || !*b)
        return (*a != 0) - (*b != 0);
    while (*a && *a == *b) {
        ++a;
        ++b;
    }
    return *a - *b;
}

File File::absolute() const
{
    File file(*this);
    file.makeAbsolute();
    dropFinalSeparator(file.m_path);
    dropFinalSeparator(file.m_bytes);
    file.extractName();
    return file;
}

void File::relativePath(File const& directory, WString& path) const
{
    unsigned short const* const from = directory.m_path.value();
    unsigned short const* const to = m_path.value();
    int const fromLength = directory.m_path.length();
    int const toLength = m_path.length();
    int place = sharedLength(from, to);
    if (place == 0) {
        path = m_path;
        return;
    }

    path.setLength(0);
    if (isSeparator(from[place]))
        ++place;
    for (int i = place; i < fromLength; ++i) {
        if (isSeparator(from[i]))
            path.append("..").append(from[i]);
    }
    if (place < fromLength && !isSeparator(from[fromLength - 1]))
        path.append("../");
    if (place < toLength && isSeparator(to[place]))
        ++place;
    if (place < toLength)
        path.append(to + place);
    else
        path.append('.');
}

bool File::exists() const
{
    return modeOf(m_bytes) != 0;
}

bool File::isFile() const
{
    return modeOf(m_bytes) & S_IFREG;
}

bool File::isDirectory() const
{
    return modeOf(m_bytes) & S_IFDIR;
}

bool File::canRead() const
{
    // Without O_NONBLOCK, opening a pipe waits for its writer.
    int const file = open(m_bytes.value(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    if (file < 0)
        return false;
    close(file);
    return true;
}

unsigned long long File::length() const
{
    struct stat file;
    if (stat(m_bytes.value(), &file) != 0)
        throw UnixSystemException(errno, "Could not retrieve file data");
    return static_cast<unsigned long long>(file.st_size);
}

void File::mkdir() const
{
    makeDirectory(m_bytes);
}

void File::mkdirs() const
{
    if (isDirectory())
        return;
    for (int i = 1; i < m_bytes.length(); ++i) {
        if (m_bytes.value()[i] == SEPARATOR_CHAR)
            makeDirectory(String(m_bytes, 0, i));
    }
    makeDirectory(m_bytes);
}

void File::deleteFile() const
{
    if (isFile()) {
        if (std::remove(m_bytes.value()) != 0)
            fail(errno, "Failed to delete file", m_bytes);
    } else if (isDirectory() && rmdir(m_bytes.value()) != 0) {
        fail(errno, "Failed to remove directory", m_bytes);
    }
}

void File::renameTo(File const& destination) const
{
    if (std::rename(m_bytes.value(), destination.m_bytes.value()) == 0)
        return;
    int const error = errno;
    String message("Failed to move file '");
    throw UnixSystemException(error, message.append(m_bytes).append("' to '").append(destination.m_bytes).append('\''));
}

void File::copyTo(File const& destination, bool overwrite) const
{
    if (!overwrite && destination.isFile())
        throw Exception(ERR_FAILED, "Destination file already exists");
    if (destination.isDirectory())
        throw Exception(ERR_FAILED, "Can not copy a file over an existing directory");
    CopyResult const result = copyFile(m_bytes.value(), destination.m_bytes.value(), overwrite);
    if (result != CopyResult::COPIED)
        throw UnixSystemException(errno, failureOf(result));
}

void File::getCurrentDirectory(WString& path)
{
    char bytes[CURRENT_DIRECTORY_SIZE];
    if (!getcwd(bytes, sizeof bytes))
        throw UnixSystemException(errno, "getcwd failed");
    path = bytes;
}

}
