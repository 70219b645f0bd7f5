/*
 * Offers typed templates over a few functions that work from a class's description, so packing is
 * compiled once. Writing goes through a rented writer or one the caller supplies; reading takes
 * the length, cuts out the body and unpacks it. The reader must use the form that was written: a
 * payload read as a message would have its length taken for a number.
 */
#pragma once

#include "backend/client/utility/FastWriter.h"
#include "backend/protocol/TypeIdProvider.h"
#include "engine/base/MessagePack.h"

namespace game::tessel {

// Turns messages into entries, and back: the class's number (2 bytes), the body's length (4 bytes) and the body in
// MessagePack. Other values, such as a member's status, travel as payloads, which lack the number.
class MessageSerializer {
 public:
  // Lets `RentedWriter` give its writer back when it goes out of scope, also when packing throws.
  struct Return {
    void operator()(FastWriter* writer) const;
  };
  using RentedWriter = std::unique_ptr<FastWriter, Return>;
  // Comes empty. What `ToArraySegment` shows of it must be used before it goes back, for the next
  // user writes over it.
  static RentedWriter RentWriter();  // any thread

  template <std::derived_from<Message> T>
  static void WriteMessage(FastWriter& writer, const T& item) {
    WriteMessage(writer, ClassOf<T>(), item);
  }
  static void WriteMessage(FastWriter& writer, const ClassInfo& type, const Message& item);
  static uint16_t ReadIdPrefix(FastReader& reader);  // 0 when the bytes end

  template <class T>
  static void Serialize(FastWriter& writer, const T& value) {
    Serialize(writer, TypeOf<T>(), &value);
  }
  // Leaves the reader behind the body, so several payloads can be read in turn. Expects no number
  // in front.
  template <class T>
  static T Deserialize(FastReader& reader) {
    return Unpack<T>(ReadBody(reader));
  }
  // The length is read first, as the argument, and then that many bytes. The result is a view of
  // the reader's bytes, so it lasts no longer than they do.
  static std::span<const uint8_t> ReadBody(FastReader& reader) { return reader.ReadBytesSegment(reader.ReadInt32()); }

  template <class T>
  static Bytes Serialize(const T& value) {
    RentedWriter writer = RentWriter();
    Serialize(*writer, value);
    return writer->ToArray();
  }
  template <std::derived_from<Message> T>
  static Bytes SerializeWithIdPrefix(const T& value) {
    return SerializeWithIdPrefix(ClassOf<T>(), value);
  }
  static Bytes SerializeWithIdPrefix(const ClassInfo& type, const Message& value);
  // Reads the first payload only; bytes after it are ignored.
  template <class T>
  static T Deserialize(const Bytes& bytes) {
    FastReader reader({bytes.begin(), bytes.end()});
    return Deserialize<T>(reader);
  }

  // For several; absent if the values are.
  template <class T>
  static List<Bytes> SerializeAll(const List<T>& values) {
    return Each<Bytes>(values, [](const T& value) { return Serialize(value); });
  }
  template <std::derived_from<Message> T>
  static List<Bytes> SerializeAllWithIdPrefix(const List<T>& values) {
    return Each<Bytes>(values, [](const T& value) { return SerializeWithIdPrefix(value); });
  }
  // A fault in one array leaves the whole call, so there is no partial list.
  template <class T>
  static List<T> DeserializeAll(const List<Bytes>& arrays) {
    return Each<T>(arrays, [](const Bytes& bytes) { return Deserialize<T>(bytes); });
  }

 private:
  static void Serialize(FastWriter& writer, const Type& type, const void* value);

  template <class To, class From, class Change>
  static List<To> Each(const List<From>& from, Change change) {
    // Absent and empty stay different: an absent list gives an absent one, while an empty list
    // gives one that is present with no items.
    if (from.IsAbsent()) return {};
    auto to = List<To>::Empty();
    for (const From& item : from) to.Add(change(item));
    return to;
  }
};

}  // namespace game::tessel
