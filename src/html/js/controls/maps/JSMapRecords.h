// The records that scripts and maps hand each other. A map keeps copies: what a script changes afterwards
// doesn't reach it.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "html/view/gps/GmapView.h"
#include "html/view/maps/MapMarkInfo.h"

/// A record behind a script object of its class.
template <class Record>
class JSMapRecord : public Object {
  public:
    explicit JSMapRecord(Record values = {}) : record(std::move(values)) {}
    /// A new script object.
    static ScriptValue of(const Record& values) { return scriptClass_.of(new JSMapRecord(values)); }

    Record record;
    static const ScriptClass scriptClass_;
};

using MapMark = JSMapRecord<MapMarkInfo>;
using AddrInfo = JSMapRecord<AddrInfoValue>;
using JSGmapInfo = JSMapRecord<AddressInfo>;

template <>
const ScriptClass MapMark::scriptClass_;
template <>
const ScriptClass AddrInfo::scriptClass_;
template <>
const ScriptClass JSGmapInfo::scriptClass_;
