/*
 * Writes messages and payloads into writers that are reused, and reads the number that starts a
 * message. Both kinds of entry share `WriteBody`; a message only puts its class's number in front.
 */
#include "backend/client/messaging/MessageSerializer.h"

#include "foundation/fastio/ArrayPool.h"

namespace game::tessel {
namespace {

IdleStack<FastWriter>& IdleWriters() {
  static auto& writers = *new IdleStack<FastWriter>();  // threads may outlive `main`
  return writers;
}

template <class TType>
void WriteBody(FastWriter& writer, const TType& type, const void* value) {
  // The length is known only after packing, so its place is filled with 0 and set later. With
  // `start` at 2 and a body of 10 bytes, the writer ends at 16, and 16 - 2 - 4 gives 10.
  int start = writer.Length();
  writer.WriteInt32(0);
  Pack(writer.Buffer(), type, value);
  writer.SetInt32(start, writer.Length() - start - int(sizeof(int32_t)));
}

}  // namespace

MessageSerializer::RentedWriter MessageSerializer::RentWriter() {
  FastWriter* idle = IdleWriters().Pop();
  return RentedWriter(idle ? idle : new FastWriter());
}

void MessageSerializer::Return::operator()(FastWriter* writer) const {
  // Cleared before it is pushed, as another thread may take it at once.
  writer->Clear();
  IdleWriters().Push(writer);
}

uint16_t MessageSerializer::ReadIdPrefix(FastReader& reader) {
  if (reader.Position() + 2 <= reader.Length()) return reader.ReadUInt16();
  // A single stray byte is skipped, so that loops up to the end of the stream finish.
  reader.SetPosition(reader.Length());
  return 0;
}

void MessageSerializer::WriteMessage(FastWriter& writer, const ClassInfo& type, const Message& item) {
  writer.WriteUInt16(TypeIdProvider::GetId(type));
  WriteBody(writer, type, &item);
}

Bytes MessageSerializer::SerializeWithIdPrefix(const ClassInfo& type, const Message& value) {
  RentedWriter writer = RentWriter();
  WriteMessage(*writer, type, value);
  // The array is made before `writer` goes back to the idle ones.
  return writer->ToArray();
}

void MessageSerializer::Serialize(FastWriter& writer, const Type& type, const void* value) {
  WriteBody(writer, type, value);
}

}  // namespace game::tessel
