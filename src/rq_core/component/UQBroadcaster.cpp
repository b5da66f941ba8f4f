#include "rq_core/component/UQBroadcaster.h"

#include "rq_core/util/ListenerWalk.h"

namespace qel {

namespace {

template<typename... Parameters, typename... Arguments>
void tellAll(ArrayList<UQDocument*> const& listeners, void (UQDocument::*event)(Parameters...), Arguments... arguments)
{
    for (ListenerWalk walk(listeners); UQDocument* const listener = walk.next();)
        (listener->*event)(arguments...);
}

template<typename... Parameters, typename... Arguments>
unsigned int askAll(
    ArrayList<UQChunkerSection*> const& listeners, unsigned int (UQChunkerSection::*call)(Parameters...), Arguments... arguments)
{
    unsigned int result = 0;
    for (ListenerWalk walk(listeners); UQChunkerSection* const listener = walk.next();) {
        unsigned int const code = (listener->*call)(arguments...);
        if (isFailure(code))
            return code;
        if (code != 0)
            result = code;
    }
    return result;
}

}

void UQDocumentBroadcaster::start_document()
{
    tellAll(listeners, &UQDocument::start_document);
}

void UQDocumentBroadcaster::abort_document()
{
    tellAll(listeners, &UQDocument::abort_document);
}

void UQDocumentBroadcaster::end_document()
{
    tellAll(listeners, &UQDocument::end_document);
}

void UQDocumentBroadcaster::start_embedding(
    int a, int b, int c, int d, GDIRECTtag const* rectangle, unsigned int e, unsigned int f, unsigned int g, bool h)
{
    tellAll(listeners, &UQDocument::start_embedding, a, b, c, d, rectangle, e, f, g, h);
}

void UQDocumentBroadcaster::end_embedding()
{
    tellAll(listeners, &UQDocument::end_embedding);
}

void UQDocumentBroadcaster::start_section(unsigned int a, unsigned int b, unsigned int c, unsigned short const* text)
{
    tellAll(listeners, &UQDocument::start_section, a, b, c, text);
}

void UQDocumentBroadcaster::start_section_data(unsigned int a, unsigned int b, unsigned int c, unsigned short const* text)
{
    tellAll(listeners, &UQDocument::start_section_data, a, b, c, text);
}

void UQDocumentBroadcaster::end_section()
{
    tellAll(listeners, &UQDocument::end_section);
}

void UQDocumentBroadcaster::start_page()
{
    tellAll(listeners, &UQDocument::start_page);
}

void UQDocumentBroadcaster::end_page()
{
    tellAll(listeners, &UQDocument::end_page);
}

unsigned int UQChunkerSectionBroadcaster::startChunkerSection(unsigned long long a, unsigned long long b, void* c, unsigned int d,
    unsigned int e, unsigned int f, unsigned short const* text, unsigned int g, unsigned int h)
{
    return askAll(listeners, &UQChunkerSection::startChunkerSection, a, b, c, d, e, f, text, g, h);
}

unsigned int UQChunkerSectionBroadcaster::chunkerDataRun(void* a, unsigned int b, unsigned int c)
{
    return askAll(listeners, &UQChunkerSection::chunkerDataRun, a, b, c);
}

unsigned int UQChunkerSectionBroadcaster::endChunkerSection(void* a)
{
    return askAll(listeners, &UQChunkerSection::endChunkerSection, a);
}

}
