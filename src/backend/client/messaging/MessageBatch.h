#pragma once

#include "backend/client/messaging/MessageSerializer.h"

namespace game::tessel {

// Several messages for one frame:  client.Send(client.CreateBatch().Write(first).Write(second));
class MessageBatch {
 public:
  template <class T>
  MessageBatch& Write(const T& message) {
    MessageSerializer::WriteMessage(*m_Writer, message);
    return *this;
  }
  std::span<const uint8_t> ToArraySegment() const { return m_Writer->ToArraySegment(); }

 private:
  MessageSerializer::RentedWriter m_Writer = MessageSerializer::RentWriter();
};

// Several messages with an array each, as requests carry them.
class ByteMessageBatch {
 public:
  template <class T>
  ByteMessageBatch& Write(const T& message) {
    m_Messages.Add(MessageSerializer::SerializeWithIdPrefix(message));
    return *this;
  }
  const List<Bytes>& ToArray() const { return m_Messages; }

 private:
  List<Bytes> m_Messages = List<Bytes>::Empty();
};

}  // namespace game::tessel
