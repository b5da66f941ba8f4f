#include "rq_core/component/ComponentRegistry.h"

#include "rq_core/component/Interface.h"
#include "rq_core/component/Parameter.h"
#include "rq_core/component/declarations.h"
#include "rq_core/io/FileStreams.h"
#include "rq_core/io/KeyStringMap.h"
#include "rq_core/io/PrintStream.h"
#include "rq_core/win32v/rqcore/CPPUtil.h"

#include <algorithm>
#include <cassert>
#include <vector>

namespace qel {

constinit std::atomic<ComponentRegistry*> ComponentRegistry::s_instance = nullptr;

ComponentRegistry& ComponentRegistry::instance()
{
    if (ComponentRegistry* const registry = s_instance.load(std::memory_order_acquire))
        return *registry;
    ProcessLock const guard;
    if (ComponentRegistry* const registry = s_instance.load(std::memory_order_relaxed))
        return *registry;
    auto* const registry = new ComponentRegistry;
    s_instance.store(registry, std::memory_order_release);
    CPPUtilRegisterDeinitFunction(ComponentRegistryDeinit);

    File const& directory = *File::getTechnologyDirectory();
    File const file(directory, "compreg.bin");
    if (!file.isFile())
        return *registry;
    FileInputStream input(file);
    try {
        registry->read(input, directory);
    } catch (Exception const&) {
        registry->reset();
    } catch (...) {
        registry->reset();
        throw;
    }
    return *registry;
}

void ComponentRegistry::deinit()
{
    ProcessLock const guard;
    delete s_instance.exchange(nullptr);
}

void ComponentRegistryDeinit()
{
    ComponentRegistry::deinit();
}

ComponentRegistry::ComponentRegistry()
    : m_uids(-1, KeyStringMap::urnMap, nullptr)
{
}

ComponentRegistry::~ComponentRegistry()
{
    reset();
}

void ComponentRegistry::reset()
{
    m_uids.clear();
    m_otherUids.clear();
    m_entries.clear();
    deleteArrayListContents(m_libraries);
    deleteArrayListContents(m_ownInfos);
}

namespace {

/// Whether the trie can hold the uid.
bool isKey(char const* uid)
{
    KeyStringMap const& alphabet = KeyStringMap::urnMap;
    while (alphabet.charToCode(*uid) != -1 && *uid != alphabet.terminator())
        ++uid;
    return !*uid;
}

}

/// The place of the entry with this uid, or -1.
int ComponentRegistry::find(char const* uid) const
{
    if (isKey(uid))
        return m_uids.get(uid);
    auto const found = m_otherUids.find(uid);
    return found == m_otherUids.end() ? -1 : found->second;
}

ComponentInfo* ComponentRegistry::getComponentInfo(char const* uid)
{
    String const wanted(uid); // A bad pointer crashes here, before the lock is taken.
    ProcessLock const guard;
    int const place = find(wanted.value());
    return place < 0 ? nullptr : m_entries[place].info;
}

void ComponentRegistry::registerComponent(ComponentInfo& info)
{
    String const uid(info.identifier().uid()); // before the lock is taken: the description is the caller's code
    ProcessLock const guard;
    add(uid.value(), {&info, nullptr});
}

void ComponentRegistry::addComponent(ComponentInfo& info, ComponentLibrary* library)
{
    add(info.identifier().uid(), {&info, library});
}

void ComponentRegistry::add(char const* uid, REGCOMPONENTtag const& entry)
{
    if (!uid || !*uid)
        throw IllegalArgumentException("ComponentInfo requires a valid uid");
    if (int const place = find(uid); place >= 0)
        return m_entries.put(place, entry);
    int const place = m_entries.size();
    m_entries.add(entry);
    try {
        if (isKey(uid))
            m_uids.put(uid, place);
        else
            m_otherUids.emplace(uid, place);
    } catch (...) {
        m_entries.remove(place);
        throw;
    }
}

int ComponentRegistry::registerComponentLibrary(File const& file, String* errorText)
{
    ProcessLock const guard;
    if (ComponentLibrary* const known = findLibrary(file, m_libraries.size()))
        return addMissingComponents(*known);

    auto const freeUnlessKept = [this](ComponentLibrary* library) {
        if (m_libraries.indexOf(library) < 0)
            delete library;
    };
    std::unique_ptr<ComponentLibrary, decltype(freeUnlessKept)> const library(new ComponentLibrary(file), freeUnlessKept);
    int const count = addComponentLibrary(*library);
    if (errorText)
        *errorText = library->errorText();
    return count;
}

/// One of the first `count` libraries, or null.
ComponentLibrary* ComponentRegistry::findLibrary(File const& file, int count) const
{
    assert(count <= m_libraries.size());
    auto const end = m_libraries.begin() + count;
    auto const found = std::find_if(
        m_libraries.begin(), end, [&](ComponentLibrary const* library) { return library->file() && library->file()->equals(file); });
    return found == end ? nullptr : *found;
}

/// For a library that was registered when memory ran out.
int ComponentRegistry::addMissingComponents(ComponentLibrary& library)
{
    int count = 0;
    for (int i = 0; ComponentInfo* const info = library.componentInfo(i); ++i) {
        if (find(info->identifier().uid()) >= 0)
            continue;
        addComponent(*info, &library);
        ++count;
    }
    return count;
}

int ComponentRegistry::addComponentLibrary(ComponentLibrary& library)
{
    if (!library.componentInfo(0))
        return 0;
    // Before the entries are made: should that fail, the library stays as long as those that point to it.
    if (m_libraries.indexOf(&library) < 0)
        m_libraries.add(&library);
    int count = 0;
    while (ComponentInfo* const info = library.componentInfo(count)) {
        addComponent(*info, &library);
        ++count;
    }
    return count;
}

void ComponentRegistry::write(PrintStream& stream, bool verbose)
{
    std::vector<REGCOMPONENTtag> entries;
    int libraries;
    {
        // Only as long as the lists are read: the stream may take its time.
        ProcessLock const guard;
        entries.assign(m_entries.begin(), m_entries.end());
        libraries = m_libraries.size();
    }
    stream.print("Component Registry: ");
    stream.print(libraries);
    stream.print(" libraries, ");
    stream.print(static_cast<int>(entries.size()));
    stream.println(" components:");
    for (REGCOMPONENTtag const& entry : entries)
        writeComponent(*entry.info, entry.library, verbose, stream);
}

namespace {

template<typename Value>
void printDetail(PrintStream& stream, char const* label, Value const& value)
{
    stream.print("\t\t");
    stream.print(label);
    stream.println(value);
}

/// `text` may be null: descriptions of the host may lack some.
void printDetail(PrintStream& stream, char const* label, unsigned short const* text)
{
    printDetail(stream, label, WString(text));
}

template<typename Declaration, typename TextOf>
void printDeclarations(PrintStream& stream, char const* title, Array<Declaration const*> const* declarations, TextOf textOf)
{
    printDetail(stream, title, all(declarations).empty() ? " none" : "");
    for (Declaration const* declaration : all(declarations)) {
        stream.print("\t\t\t");
        // Of a copy: toString() keeps the text in the object, which other threads may be reading.
        stream.println(textOf(Declaration(*declaration)));
    }
}

}

void ComponentRegistry::writeComponent(ComponentInfo& info, ComponentLibrary* library, bool verbose, PrintStream& stream)
{
    Identifier const& identifier = info.identifier();
    if (verbose)
        stream.print('\t');
    stream.println(identifier.uid());
    if (!verbose)
        return;
    printDetail(stream, "Name:        ", identifier.name());
    printDetail(stream, "Description: ", identifier.description());
    printDetail(stream, "Version:     ", identifier.version());
    printDetail(stream, "Company:     ", identifier.company());
    if (library && library->file())
        printDetail(stream, "Library:     ", *library->file());
    printDeclarations(stream, "Parameters:", info.parameters(), [](Parameter const& p) { return p.toString(); });
    printDeclarations(stream, "Interfaces:", info.interfaces(), [](Interface const& i) { return i.toString(false); });
    printDeclarations(stream, "References:", info.references(), [](Interface const& i) { return i.toString(); });
}

}
