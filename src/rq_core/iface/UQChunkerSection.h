#pragma once

namespace qel {

/// Receives a section of a document, run by run. It returns 0, or 451, 452 or 460 as an answer; every other code is a failure. The producer
/// and the receiver of the sections agree on the meaning of the arguments.
class UQChunkerSection {
public:
    virtual unsigned int startChunkerSection(unsigned long long, unsigned long long, void*, unsigned int, unsigned int, unsigned int,
        unsigned short const* text, unsigned int, unsigned int)
        = 0;
    virtual unsigned int chunkerDataRun(void*, unsigned int, unsigned int) = 0;
    virtual unsigned int endChunkerSection(void*) = 0;

protected:
    ~UQChunkerSection() = default;
};

}
