#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/iface/SharedRecords.h"

#include <cstddef>

// What a component library exports: its components as flat records.

/// Makes a component. `context` is a qel::ComponentContext*, the result a qel::Component* or null: component/ComponentInfoImpl.h shows the
/// casts.
using CREATECOMPONENTINSTANCEPROC = void* (*)(char const* uid, void* userData, void* context);
/// Deletes what the other procedure made.
using DELETECOMPONENTINSTANCEPROC = void (*)(void* component, char const* uid, void* userData);

/// What is known of a kind of component and how it is made. All texts and rows stay with the library.
struct UQCOMPONENTINFOtag {
    struct ParameterRow {
        unsigned int id;
        UQOptionTypetag type;
        unsigned short isRequired;
        unsigned short const* name;
    };
    struct InterfaceRow {
        UQComponentPorttag port;
        UQProtocoltag protocol;
        unsigned int formatId;
        unsigned short isRequired; ///< 0 for what the component offers
    };

    UQIDENTIFIERtag identifier;
    unsigned int reserved; ///< 0
    ParameterRow const* parameters;
    unsigned int parameterCount;
    InterfaceRow const* interfaces;
    unsigned int interfaceCount;
    InterfaceRow const* references;
    unsigned int referenceCount;
    CREATECOMPONENTINSTANCEPROC createInstance;
    DELETECOMPONENTINSTANCEPROC deleteInstance;
    void* userData;
};
static_assert(offsetof(UQCOMPONENTINFOtag::ParameterRow, name) == 16 && sizeof(UQCOMPONENTINFOtag::ParameterRow) == 24);
static_assert(sizeof(UQCOMPONENTINFOtag::InterfaceRow) == 16);
static_assert(offsetof(UQCOMPONENTINFOtag, reserved) == 40 && offsetof(UQCOMPONENTINFOtag, parameters) == 48
    && offsetof(UQCOMPONENTINFOtag, interfaces) == 64 && offsetof(UQCOMPONENTINFOtag, references) == 80
    && offsetof(UQCOMPONENTINFOtag, createInstance) == 96 && sizeof(UQCOMPONENTINFOtag) == 120);

/// Every component library exports this one: the description of a component, or null behind the last.
///
///     UQCOMPONENTINFOtag const* UQGetComponentInfo(unsigned int index)
///     {
///         static ReaderInfo s_reader; // see component/ComponentInfoImpl.h
///         return index == 0 ? &s_reader.toStruct() : nullptr;
///     }
extern "C" [[gnu::visibility("default")]] UQCOMPONENTINFOtag const* UQGetComponentInfo(unsigned int index);
