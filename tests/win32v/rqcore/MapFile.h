/*
 * Builds a character-map file in memory and plays the host that reads it. bytesOf() lays out a
 * header, a table of entries and the programs; host() hands out open(), which reaches the living
 * MapFile through s_file and passes it on as the stream. Tests can count openings and closings,
 * and can make a read bail out or a call of the host fail.
 */
#pragma once

#include "rq_core/util/ByteOrder.h"
#include "rq_core/win32v/rqcore/bail_out.h"
#include "rq_core/win32v/rqcore/character_maps.h"

#include <cstdint>
#include <cstring>
#include <vector>

using Bytes = std::vector<unsigned char>;

/// A character-map file in memory, and the host that opens it. One at a time.
class MapFile : private CharMapStream {
public:
    struct Map {
        unsigned int id;
        Bytes program;
    };

    /// The maps in rising order of their ids.
    static Bytes bytesOf(std::vector<Map> const& maps)
    {
        // The header takes 16 bytes and each entry 8, with two more entries to close the table.
        // With one map the first program thus starts at 16 + 8 * 3 = 40.
        Bytes bytes(16 + 8 * (maps.size() + 2));
        std::memcpy(bytes.data(), "\xFFVMR\xFF", 5);
        std::size_t entry = 16;
        auto const addEntry = [&](unsigned int id) {
            qel::storeValue(&bytes[entry], id, std::endian::big);
            // The offset is the present end of the bytes, so an entry must be written before its
            // program is appended.
            qel::storeValue(&bytes[entry + 4], static_cast<unsigned int>(bytes.size()), std::endian::big);
            entry += 8;
        };
        for (Map const& map : maps) {
            addEntry(map.id);
            bytes.insert(bytes.end(), map.program.begin(), map.program.end());
        }
        // Both closing entries point to the end of the file, so the last program is also followed
        // by an entry that tells where it stops.
        addEntry(0xFFFFFFFE);
        addEntry(0xFFFFFFFF);
        return bytes;
    }

    explicit MapFile(Bytes content)
        : CharMapStream{&OPERATIONS}
        , bytes(std::move(content))
    {
        s_file = this;
    }
    explicit MapFile(std::vector<Map> const& maps)
        : MapFile(bytesOf(maps))
    {
    }
    // s_file holds the address of the object, which a copy would not share.
    MapFile(MapFile const&) = delete;
    MapFile& operator=(MapFile const&) = delete;
    ~MapFile() { s_file = nullptr; }

    static CharMapHost host() { return {open, 7, "maps.bin"}; }

    Bytes bytes;
    int timesOpened = 0;
    int timesClosed = 0;
    // Compared with the position where a read starts; one that starts earlier may run across it.
    std::size_t faultyFrom = SIZE_MAX; ///< where reading ends in a bail-out
    int callsToFailure = -1;           ///< before one call of the host fails

private:
    // With 2, two calls pass and the third fails. The counter then stays at -1, so later calls
    // succeed again. close() doesn't count.
    static bool failsNow() { return s_file->callsToFailure >= 0 && s_file->callsToFailure-- == 0; }

    static unsigned int open(CharMapStream** stream, unsigned int parameter, char const* fileName, unsigned int)
    {
        if (!s_file || parameter != 7 || std::strcmp(fileName, "maps.bin") != 0)
            return 2;
        if (failsNow())
            return 1;
        ++s_file->timesOpened;
        s_file->m_position = 0;
        *stream = s_file;
        return 0;
    }

    static unsigned int close(CharMapStream*)
    {
        ++s_file->timesClosed;
        return 0;
    }

    static unsigned int read(CharMapStream*, void* buffer, unsigned int size, unsigned int* sizeRead)
    {
        if (s_file->m_position >= s_file->faultyFrom)
            Win32VBailOut(961);
        if (failsNow())
            return 1;
        // At the end of the file a read succeeds with fewer bytes than asked for, or none. seek()
        // goes no further than the end, so this can't fall below zero.
        std::size_t const left = s_file->bytes.size() - s_file->m_position;
        *sizeRead = static_cast<unsigned int>(left < size ? left : size);
        // With nothing left the index would lie behind the last byte.
        if (*sizeRead > 0)
            std::memcpy(buffer, &s_file->bytes[s_file->m_position], *sizeRead);
        s_file->m_position += *sizeRead;
        return 0;
    }

    // The position counts from the start of the file; the unnamed parameter is ignored.
    static unsigned int seek(CharMapStream*, unsigned int, unsigned int position)
    {
        if (failsNow() || position > s_file->bytes.size())
            return 1;
        s_file->m_position = position;
        return 0;
    }

    static constexpr CharMapStreamOperations OPERATIONS{close, read, nullptr, seek};
    static inline MapFile* s_file = nullptr;

    std::size_t m_position = 0;
};
