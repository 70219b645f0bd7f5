/*
 * Makes the record of a message from its class's description alone, either new or unpacked from a
 * body.
 */
#include "backend/client/messaging/AnyMessage.h"

#include "engine/base/MessagePack.h"

namespace game::tessel {

// The description also supplies the deleter, since a `void` pointer can't be deleted by itself.
AnyMessage::AnyMessage(const ClassInfo& type) : m_Class(&type), m_Record(type.make(), type.destroy) {}

AnyMessage::AnyMessage(const ClassInfo& type, std::span<const uint8_t> body, uint64_t mostEntries)
    : m_Class(&type), m_Record(Unpack(body, type, mostEntries)) {}

}  // namespace game::tessel
