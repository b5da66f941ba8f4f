#include "rq_core/component/ComponentRegistry.h"

#include "rq_core/component/Interface.h"
#include "rq_core/component/Parameter.h"
#include "rq_core/component/declarations.h"
#include "rq_core/io/BinaryInputStream.h"
#include "rq_core/io/BinaryOutputStream.h"
#include "rq_core/io/IOException.h"
#include "rq_core/io/KeyStringMap.h"
#include "rq_core/io/MemoryStreams.h"
#include "rq_core/util/UTF8Coder.h"
#include "rq_core/win32v/rqcore/CPPUtil.h"

#include <vector>

// The file begins with a signature. A record says how its texts are stored, the next one holds the trie of the uids; then come the
// libraries and the components, each with a record for every declaration, and an empty record ends it.

namespace qel {

namespace {

constexpr unsigned char SIGNATURE[] = "\x92Tessaludra Component Registry\n\x1A";
constexpr int SIGNATURE_SIZE = sizeof SIGNATURE - 1;
constexpr char VERSION[] = "1.0";

enum RecordType { REGISTRY, END, UIDS, LIBRARY, COMPONENT, PARAMETER, INTERFACE, REFERENCE };
constexpr char const* RECORD_TYPES[] = {"REGS", "REGE", "COMT", "COML", "COMS", "COMP", "COMI", "COMR"};

enum StringMode : unsigned char { PLAIN, SCRAMBLED };
constexpr int LONGEST_STRING = 16'384;

/// The file holds its texts in this form. It protects nothing: the key follows from the length. A second call restores the text.
void scramble(unsigned char* bytes, int count)
{
    constexpr int OFFSET = 171;
    constexpr int DIVISOR = 239;
    constexpr unsigned int STEP = 83;
    unsigned int key = static_cast<unsigned int>((count + OFFSET) % DIVISOR);
    for (int i = 0; i < count; ++i, key += STEP)
        bytes[i] ^= static_cast<unsigned char>(key);
}

// The values of records. Writing and reading take them in the same order.

void put(BinaryOutputStream& stream, bool value)
{
    stream.writeBoolean(value);
}

void put(BinaryOutputStream& stream, StringMode mode)
{
    stream.writeByte(mode);
}

void put(BinaryOutputStream& stream, char const* text)
{
    ComponentRegistry::writeOString(stream, SCRAMBLED, text, -1);
}

void put(BinaryOutputStream& stream, unsigned short const* text)
{
    ComponentRegistry::writeOString(stream, SCRAMBLED, text, -1);
}

template<typename Number>
void put(BinaryOutputStream& stream, Number value)
    requires(sizeof(Number) == 4)
{
    stream.writeDword(static_cast<unsigned int>(value));
}

template<typename... Values>
void writeRecord(BinaryOutputStream& stream, RecordType type, Values... values)
{
    stream.beginRecord(RECORD_TYPES[type]);
    (put(stream, values), ...);
    stream.endRecord();
}

/// Whether the open record has that many more bytes: the stream itself would read on behind its end. Without an open record the stream
/// notices its own end.
bool canRead(BinaryInputStream& stream, int count)
{
    return !*stream.recordType() || stream.available() >= count;
}

bool get(BinaryInputStream& stream, bool& value)
{
    return canRead(stream, 1) && stream.readBoolean(&value);
}

bool get(BinaryInputStream& stream, StringMode& mode)
{
    unsigned char byte;
    if (!canRead(stream, 1) || !stream.readByte(&byte) || byte > SCRAMBLED)
        return false;
    mode = static_cast<StringMode>(byte);
    return true;
}

template<typename Number>
bool get(BinaryInputStream& stream, Number& value)
    requires(sizeof(Number) == 4)
{
    unsigned int number;
    if (!canRead(stream, 4) || !stream.readDword(&number))
        return false;
    value = static_cast<Number>(number);
    return true;
}

/// Throws "Corrupt COMS record", or whatever the type of the open record is.
template<typename... Values>
void readValues(BinaryInputStream& stream, Values&... values)
{
    if (!(get(stream, values) && ...))
        throw Exception(ERR_READ_OR_WRITE, String("Corrupt ").append(stream.recordType()).append(" record"));
}

void writeLibraryRecord(BinaryOutputStream& stream, File const& file, File const& directory)
{
    WString path;
    file.relativePath(directory, path);
    WString windowsPath;
    ComponentRegistry::ConvertPathToWindows(path, windowsPath);
    WString unixPath;
    ComponentRegistry::ConvertPathToUnix(path, unixPath);
    auto const withSuffix = [&](char const* suffix) { return WString(unixPath).append(suffix); };
    // A name such as "libvq_ab.so.1" is stored unchanged in the place that is read on this system.
    bool const hasForms = path.endsWith(".dll") || path.endsWith(".so") || path.endsWith(".sl") || path.endsWith(".bundle");
    WString const ownPath = hasForms ? withSuffix(".so") : path;
    writeRecord(stream, LIBRARY, windowsPath.value(), ownPath.value(), withSuffix(".sl").value(), withSuffix(".bundle").value());
}

void writeComponentRecords(BinaryOutputStream& stream, ComponentInfo& info, int library)
{
    Identifier const& id = info.identifier();
    writeRecord(stream, COMPONENT, id.uid(), id.name(), id.description(), id.version(), id.company(), 0, library);
    for (Parameter const* p : all(info.parameters()))
        writeRecord(stream, PARAMETER, p->id(), p->type(), p->isRequired(), p->name().value());
    for (Interface const* i : all(info.interfaces()))
        writeRecord(stream, INTERFACE, i->port(), i->protocol(), i->formatId());
    for (Interface const* r : all(info.references()))
        writeRecord(stream, REFERENCE, r->port(), r->protocol(), r->formatId(), r->isRequired());
}

/// For components whose library is unknown.
void* CRDummyCreateProc(char const*, void*, void*)
{
    return nullptr;
}

}

void ComponentRegistry::write(OutputStream& stream, File const& directory)
{
    DataBufferOutputStream file;
    BinaryOutputStream records(file);
    {
        ProcessLock const guard;
        write(records, directory);
    }
    writeFully(stream, file.dataBuffer(), file.dataBufferSize() - 1); // without its final zero
    stream.flush();
}

void ComponentRegistry::write(BinaryOutputStream& stream, File const& directory)
{
    stream.write(SIGNATURE, SIGNATURE_SIZE);
    writeRecord(stream, REGISTRY, SCRAMBLED, VERSION);
    stream.beginRecord(RECORD_TYPES[UIDS]);
    m_uids.write(stream);
    stream.endRecord();

    ArrayList<ComponentLibrary*> written;
    for (ComponentLibrary* const library : m_libraries) {
        // Components with the same uids may have replaced all those of the library.
        auto const isIts = [&](REGCOMPONENTtag const& entry) { return entry.library == library; };
        if (!library->file() || std::none_of(m_entries.begin(), m_entries.end(), isIts))
            continue;
        writeLibraryRecord(stream, *library->file(), directory);
        written.add(library);
    }
    for (REGCOMPONENTtag const& entry : m_entries) {
        try {
            ComponentInfoImpl::check(*entry.info);
            writeComponentRecords(stream, *entry.info, written.indexOf(entry.library));
        } catch (IllegalArgumentException const& e) {
            String message("Component '");
            throw IllegalArgumentException(
                message.append(entry.info->identifier().uid()).append("' can't be stored: ").append(e.message()));
        }
    }
    writeRecord(stream, END);
}

void ComponentRegistry::writeOString(BinaryOutputStream& stream, int mode, char const* text, int length)
{
    if (mode != PLAIN && mode != SCRAMBLED)
        return;
    if (length < 0 || !text)
        length = String::lengthOf(text);
    if (length > LONGEST_STRING)
        throw IllegalArgumentException("A text has more than 16384 bytes");
    unsigned char bytes[LONGEST_STRING];
    std::copy_n(text, length, bytes);
    if (mode == SCRAMBLED)
        scramble(bytes, length);
    stream.writeDword(static_cast<unsigned int>(length));
    stream.write(bytes, length);
}

void ComponentRegistry::writeOString(BinaryOutputStream& stream, int mode, unsigned short const* text, int length)
{
    if (length < 0 || !text)
        length = WString::lengthOf(text);
    // writeOString() refuses longer ones. This saves the memory for them.
    length = std::min(length, LONGEST_STRING + 1);
    std::vector<unsigned char> bytes(6 * static_cast<std::size_t>(length));
    int const count = UTF8Encoder().encode(bytes.data(), static_cast<int>(bytes.size()), text, length);
    writeOString(stream, mode, reinterpret_cast<char const*>(bytes.data()), count);
}

void ComponentRegistry::readOString(BinaryInputStream& stream, int mode, String& text)
{
    if (mode != PLAIN && mode != SCRAMBLED)
        return;
    unsigned char bytes[LONGEST_STRING];
    int count;
    if (!get(stream, count) || count < 0 || count > LONGEST_STRING || !canRead(stream, count) || readFully(stream, bytes, count) < count)
        throw IOException(ERR_READ_OR_WRITE, "Component registry string is corrupt");
    if (mode == SCRAMBLED) {
        scramble(bytes, count);
        // A zero would end the text for callers that read value().
        count = static_cast<int>(std::remove(bytes, bytes + count, 0) - bytes);
    }
    text.setLength(0);
    text.append(reinterpret_cast<char const*>(bytes), count);
}

void ComponentRegistry::readOString(BinaryInputStream& stream, int mode, WString& text)
{
    String bytes;
    readOString(stream, mode, bytes);
    text.setLength(bytes.length());
    text.setLength(UTF8Decoder().decode(text.value(), text.length(), bytes.bytes(), bytes.length()));
}

/// Reads one file into the registry.
class ComponentRegistry::FileReader {
public:
    FileReader(ComponentRegistry& registry, BinaryInputStream& stream, File const& directory)
        : m_registry(registry)
        , m_stream(stream)
        , m_directory(directory)
        , m_firstLibrary(registry.m_libraries.size())
    {
    }

    void readFile();

private:
    void readHead();
    void readRecord(int type);
    void readLibrary();
    void readComponent();
    void readParameter(ComponentInfoImpl& component);
    void readInterface(ComponentInfoImpl& component);
    void readReference(ComponentInfoImpl& component);
    ComponentInfoImpl& openComponent();
    void endComponent();
    template<typename Text>
    void readText(Text& text)
    {
        readOString(m_stream, m_mode, text);
    }

    ComponentRegistry& m_registry;
    BinaryInputStream& m_stream;
    File const& m_directory;
    int const m_firstLibrary;
    StringMode m_mode = PLAIN;
    /// The component whose declarations are being read. Null before the first one and behind a library.
    ComponentInfoImpl* m_component = nullptr;
    // These are fields so that each record reuses their memory.
    String m_uid;
    WString m_texts[4];
};

void ComponentRegistry::read(InputStream& stream, File const& directory)
{
    ProcessLock const guard;
    BinaryInputStream records(stream);
    read(records, directory);
}

void ComponentRegistry::read(BinaryInputStream& stream, File const& directory)
{
    FileReader(*this, stream, directory).readFile();
}

void ComponentRegistry::FileReader::readFile()
{
    for (int type = 0; type < static_cast<int>(std::size(RECORD_TYPES)); ++type)
        m_stream.registerRecordType(RECORD_TYPES[type], type);
    readHead();
    int type;
    do {
        if (!m_stream.beginRecord())
            throw Exception(ERR_READ_OR_WRITE, "Component registry file has been truncated or corrupted");
        type = m_stream.recordTypeId();
        readRecord(type);
        m_stream.endRecord();
    } while (type != END);
}

void ComponentRegistry::FileReader::readHead()
{
    unsigned char signature[SIGNATURE_SIZE];
    if (readFully(m_stream, signature, SIGNATURE_SIZE) < SIGNATURE_SIZE || !std::equal(signature, std::end(signature), SIGNATURE))
        throw IOException(ERR_READ_OR_WRITE, "Component registry signature not present");

    m_stream.beginRecord(REGISTRY);
    readValues(m_stream, m_mode);
    String version;
    readText(version);
    if (!version.equals(VERSION))
        throw IOException(ERR_READ_OR_WRITE, "Incompatible component registry file version");
    m_stream.endRecord();

    // The stored trie is only checked. It may lack some components, so the registry makes its own from the records that follow.
    m_stream.beginRecord(UIDS);
    IntegerTrie(-1, KeyStringMap::urnMap, nullptr).read(m_stream);
    m_stream.endRecord();
}

/// Ignores records of an unknown type, and those that belong at the start of the file.
void ComponentRegistry::FileReader::readRecord(int type)
{
    switch (type) {
    case END:
        return endComponent();
    case LIBRARY:
        endComponent();
        return readLibrary();
    case COMPONENT:
        endComponent();
        return readComponent();
    case PARAMETER:
        return readParameter(openComponent());
    case INTERFACE:
        return readInterface(openComponent());
    case REFERENCE:
        return readReference(openComponent());
    }
}

void ComponentRegistry::FileReader::endComponent()
{
    if (ComponentInfoImpl* const component = std::exchange(m_component, nullptr))
        component->endSetup();
}

ComponentInfoImpl& ComponentRegistry::FileReader::openComponent()
{
    if (!m_component)
        throw Exception(ERR_READ_OR_WRITE, String("Unexpected ").append(m_stream.recordType()).append(" record"));
    return *m_component;
}

void ComponentRegistry::FileReader::readLibrary()
{
    for (WString& path : m_texts)
        readText(path);
    WString const& path = m_texts[1]; // the others are for other systems
    File const file = *path.value() == File::SEPARATOR_CHAR ? File(path) : File(m_directory, path);
    addOwned(m_registry.m_libraries, std::make_unique<ComponentLibrary>(file));
}

void ComponentRegistry::FileReader::readComponent()
{
    readText(m_uid);
    for (WString& text : m_texts)
        readText(text);
    int unused;
    int index;
    readValues(m_stream, unused, index);

    auto const& [name, description, version, company] = m_texts;
    ComponentLibrary* library = nullptr;
    if (index >= 0 && index < m_registry.m_libraries.size() - m_firstLibrary) {
        library = m_registry.m_libraries[m_firstLibrary + index];
        m_component = library->createComponent(m_uid.value(), name.value(), description.value(), version.value(), company.value());
    } else {
        addOwned(m_registry.m_ownInfos,
            std::make_unique<ComponentInfoImpl>(
                m_uid.value(), name.value(), description.value(), version.value(), company.value(), CRDummyCreateProc));
        m_component = m_registry.m_ownInfos.last();
    }
    bool const isKnown = m_registry.find(m_uid.value()) >= 0 || (library && m_registry.findLibrary(*library->file(), m_firstLibrary));
    if (!isKnown)
        m_registry.addComponent(*m_component, library);
    m_component->beginSetup();
}

void ComponentRegistry::FileReader::readParameter(ComponentInfoImpl& component)
{
    unsigned int id;
    UQOptionTypetag type;
    bool isRequired;
    readValues(m_stream, id, type, isRequired);
    WString& name = m_texts[0];
    readText(name);
    if (isRequired)
        component.addRequiredParameter(id, type, name.value());
    else
        component.addOptionalParameter(id, type, name.value());
}

void ComponentRegistry::FileReader::readInterface(ComponentInfoImpl& component)
{
    UQComponentPorttag port;
    UQProtocoltag protocol;
    unsigned int formatId;
    readValues(m_stream, port, protocol, formatId);
    component.addInterface(port, protocol, formatId);
}

void ComponentRegistry::FileReader::readReference(ComponentInfoImpl& component)
{
    UQComponentPorttag port;
    UQProtocoltag protocol;
    unsigned int formatId;
    bool isRequired;
    readValues(m_stream, port, protocol, formatId, isRequired);
    if (isRequired)
        component.addRequiredReference(port, protocol, formatId);
    else
        component.addOptionalReference(port, protocol, formatId);
}

}
