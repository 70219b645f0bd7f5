#pragma once

#include <functional>
#include <unordered_map>

#include "net/Message.h"

namespace net {

// Who takes which message, on one side. They stay as long as the world: a second match finds them.
class Handlers {
 public:
  using Raw = std::function<void(Connection&, Reader&)>;

  // A later one for the same name replaces the former. Two names with one id end the program.
  void Set(const char* name, Raw handler);

  template <class M>
  void Set(std::function<void(Connection&, M&)> handler) {
    auto message = std::make_shared<M>();
    Set(M::kWireName, [message, handler = std::move(handler)](Connection& from, Reader& reader) {
      struct Release {
        ~Release() { message.Reset(); }
        M& message;
      } release{*message};
      message->Deserialize(reader);
      handler(from, *message);
    });
  }

  bool Handle(Connection& from, uint16_t type, Reader& reader);  // false when nobody takes it
  std::vector<uint16_t> Types() const;                           // that somebody takes

 private:
  struct Entry {
    const char* name = nullptr;  // none: nobody takes it, and that was told
    std::shared_ptr<Raw> handler;
  };
  std::unordered_map<uint16_t, Entry> m_Entries;
};

}  // namespace net
