#pragma once

#include "backend/protocol/Message.h"

namespace game::tessel {

// A message of a class that only the run knows, for code that is compiled once for all of them. Copies share it.
class AnyMessage {
 public:
  AnyMessage() = default;
  explicit AnyMessage(const ClassInfo& type);  // a new one
  // Throws FormatFault; also for more entries in its lists and maps.
  AnyMessage(const ClassInfo& type, std::span<const uint8_t> body, uint64_t mostEntries = UINT64_MAX);
  template <std::derived_from<Message> T>
  explicit AnyMessage(T message) : AnyMessage(ClassOf<T>()) {
    As<T>() = std::move(message);
  }

  const ClassInfo& Class() const { return *m_Class; }
  template <std::derived_from<Message> T>  // its class, or a base of that
  T& As() const {
    static_assert(Describe::IsOwn<T>, "A message has DESCRIBED(its name) in it.");
    return *static_cast<T*>(m_Record.get());
  }

 private:
  const ClassInfo* m_Class = nullptr;
  std::shared_ptr<void> m_Record;
};

}  // namespace game::tessel
