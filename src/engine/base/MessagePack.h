#pragma once

#include "engine/base/Described.h"

namespace engine {

// A record is an array that holds the member of KEY(k, ...) at place k; what has no key doesn't travel. Texts, lists,
// maps, optionals and Shared records may be absent; everything else, a record held by value too, is always there.

// Appends one value.
void Pack(std::vector<uint8_t>& out, const Type& type, const void* value);

// Reads one value; what follows it is ignored. A member that the bytes don't bring is zero or absent afterwards,
// whatever its constructor says. Throws FormatFault; the value is of no use then.
void Unpack(std::span<const uint8_t> bytes, const Type& type, void* freshValue);

template <class T>
void Pack(std::vector<uint8_t>& out, const T& value) {
  Pack(out, TypeOf<T>(), &value);
}
template <class T>
T Unpack(std::span<const uint8_t> bytes) {
  T value{};
  Unpack(bytes, TypeOf<T>(), &value);
  return value;
}

// For a class that only the run knows. An entry may come as one byte and take a thousand: with more than `mostEntries`
// in all its lists and maps together it isn't read.
void Pack(std::vector<uint8_t>& out, const ClassInfo& info, const void* record);
std::shared_ptr<void> Unpack(std::span<const uint8_t> bytes, const ClassInfo& info, uint64_t mostEntries = UINT64_MAX);

}  // namespace engine
