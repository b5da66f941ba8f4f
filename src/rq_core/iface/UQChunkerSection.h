#pragma once

namespace qel {

/// Takes one section of a document in runs. The codes 451, 452 and 460 are answers, every other one but 0 is a failure. The arguments
/// belong to whoever makes and takes the sections. Never delete through it.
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
