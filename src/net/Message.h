#pragma once

#include "net/Reader.h"
#include "net/WireId.h"

namespace net {

// One that is sent as such, whole:
//   struct InputMessage : net::Message {
//     NET_MESSAGE("Match.InputMessage")
//     void Serialize(Writer& writer) const override { writer.Write(buttons); }
//     void Deserialize(Reader& reader) override { buttons = reader.Read<uint8_t>(); }
//     void Reset() override { buttons = 0; }
// The object that arrives is used again for the next one: copy what you keep.
struct Message {
  virtual ~Message() = default;
  virtual uint16_t MessageId() const = 0;
  virtual void Serialize(Writer&) const {}
  virtual void Deserialize(Reader&) {}
  virtual void Reset() {}  // after it was handled
};

// For raw ones: the same writer each time, with the type written.
Writer& BeginMessage(uint16_t type);

#define NET_MESSAGE(name)                                \
  static constexpr const char* kWireName = name;         \
  static constexpr uint16_t kWireId = net::WireId(name); \
  uint16_t MessageId() const override { return kWireId; }

}  // namespace net
