#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/base/Text.h"
#include "engine/base/Tracked.h"
#include "engine/input/Input.h"

struct DBusConnection;

namespace engine {

// A key that an input method was given first and hands back, since it isn't its own.
struct ForwardedKey {
  std::optional<Key> key;
  Text typed = "";
  bool isWithControl = false;

  ForwardedKey(uint32_t symbol, uint32_t state);  // as X counts them
};

// IBus tells of them on a bus of its own, and SDL passes them over: a Korean would type neither spaces nor digits.
class ForwardedKeys : public Tracked {
 public:
  void Listen();  // does nothing while it does; without IBus it hears nothing
  bool IsOpen() const { return bool(m_Bus); }
  void Close();
  std::vector<std::optional<ForwardedKey>> Take();  // none where the method has typed something between them

 private:
  bool m_IsListening = false;
  int m_TimesClosed = 0;
  std::shared_ptr<DBusConnection> m_Bus;
};

}  // namespace engine
