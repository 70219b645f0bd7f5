/*
 * Fetches key presses and notices of typed text that IBus sends over its bus, with libdbus and
 * libibus looked up at run time so that the program starts without them. Listen opens the
 * connection in the background, Take empties it without waiting and Close drops it. Take gives a
 * ForwardedKey for a key press and an empty entry where text was committed. Listen can be called
 * again and again, and opens anew after the connection broke.
 */
#include "engine/input/ForwardedKeys.h"

#include <dbus/dbus.h>
#include <dlfcn.h>

#include "engine/base/Format.h"
#include "engine/base/LoadedLate.h"
#include "engine/world/Workers.h"

namespace engine {
namespace {

constexpr const char* kInterface = "org.freedesktop.IBus.InputContext";
constexpr const char *kForwarded = "ForwardKeyEvent", *kTyped = "CommitText";

void* FindInBus(const char* function) {
  // Looked for once; if the library is missing, every function comes back null from then on.
  static void* const library = dlopen("libdbus-1.so.3", RTLD_LAZY);
  return library ? dlsym(library, function) : nullptr;
}
#define LATE(function) LOADED_LATE(FindInBus, function)
LATE(dbus_bus_add_match)
LATE(dbus_bus_register)
LATE(dbus_connection_close)
LATE(dbus_connection_flush)
LATE(dbus_connection_get_is_connected)
LATE(dbus_connection_open_private)
LATE(dbus_connection_pop_message)
LATE(dbus_connection_read_write)
LATE(dbus_connection_set_exit_on_disconnect)
LATE(dbus_connection_unref)
LATE(dbus_message_get_args)
LATE(dbus_message_is_signal)
LATE(dbus_message_unref)
#undef LATE

// None where it isn't installed or doesn't run.
const char* AddressOfIbus() {
  static void* const library = dlopen("libibus-1.0.so.5", RTLD_LAZY);
  static void* const find = library ? dlsym(library, "ibus_get_address") : nullptr;
  return find ? reinterpret_cast<const char* (*)()>(find)() : nullptr;
}

std::shared_ptr<DBusConnection> Open(const std::string& address) {
  std::shared_ptr<DBusConnection> bus(dbus_connection_open_private(address.c_str(), nullptr), [](DBusConnection* open) {
    // A shared_ptr calls its deleter for null as well, so a failed open ends up here too.
    if (!open) return;
    dbus_connection_close(open);
    dbus_connection_unref(open);
  });
  if (!bus) return {};
  // Otherwise libdbus would end the whole program when the bus goes away.
  dbus_connection_set_exit_on_disconnect(bus.get(), false);
  if (!dbus_bus_register(bus.get(), nullptr)) return {};
  for (const char* signal : {kForwarded, kTyped})
    dbus_bus_add_match(bus.get(), Format("type='signal',interface='{0}',member='{1}'", kInterface, signal).c_str(),
                       nullptr);
  // Without an error to fill in, the match requests above don't wait for an answer, so they are
  // sent off here.
  dbus_connection_flush(bus.get());
  return bus;
}

// X has its own numbers for keys that type nothing.
std::optional<Key> KeyOf(uint32_t symbol) {
  switch (symbol) {
    case 0xFF08:
      return Key::Backspace;
    case 0xFF09:
      return Key::Tab;
    case 0xFF0D:
    case 0xFF8D:  // this one and those from 0xFF95 on are the number pad's
      return Key::Enter;
    case 0xFF1B:
      return Key::Escape;
    case 0xFF50:
    case 0xFF95:
      return Key::Home;
    case 0xFF51:
    case 0xFF96:
      return Key::Left;
    case 0xFF52:
    case 0xFF97:
      return Key::Up;
    case 0xFF53:
    case 0xFF98:
      return Key::Right;
    case 0xFF54:
    case 0xFF99:
      return Key::Down;
    case 0xFF57:
    case 0xFF9C:
      return Key::End;
    case 0xFFFF:
    case 0xFF9F:
      return Key::Delete;
    default:
      return {};
  }
}

// Of a key that types one, or 0.
char16_t LetterOf(uint32_t symbol) {
  if ((symbol >= 0x20 && symbol < 0x7F) || (symbol >= 0xA0 && symbol < 0x100)) return char16_t(symbol);
  // For example, 0xFFB5 & 0x7F is 0x35, the digit 5.
  if (symbol >= 0xFFAA && symbol <= 0xFFB9) return symbol & 0x7F;                         // the number pad's
  // 0x01000416 becomes 0x0416; what lies beyond 0xFFFF wouldn't fit a char16_t and gives 0.
  return symbol > 0x01000000 && symbol < 0x01010000 ? char16_t(symbol - 0x01000000) : 0;  // other writings
}

}  // namespace

ForwardedKey::ForwardedKey(uint32_t symbol, uint32_t state) : key(KeyOf(symbol)) {
  constexpr uint32_t kControl = 4, kAlt = 8;
  isWithControl = state & kControl;
  const char16_t letter = LetterOf(symbol);
  if (!letter) return;
  // In lower case, so that Shift doesn't make another key of it: A and a are both Key('a').
  if (letter < 0x7F) key = Key(std::tolower(letter));
  // With Control or Alt the letter keeps its key but types nothing.
  if (!(state & (kControl | kAlt))) typed = ToUtf8({&letter, 1});
}

void ForwardedKeys::Listen() {
  // While the bus is still being opened, or if it couldn't be, m_Bus is empty and no second try is
  // made until Close.
  if (m_IsListening && (!m_Bus || dbus_connection_get_is_connected(m_Bus.get()))) return;
  Close();
  m_IsListening = true;
  const char* address = FindInBus("dbus_connection_open_private") ? AddressOfIbus() : nullptr;
  if (!address) return;
  // IBus may hang: the game goes on.
  Workers::RunBlocking(
      this, [address = std::string(address)] { return Open(address); },
      [this, time = m_TimesClosed](const std::optional<std::shared_ptr<DBusConnection>>& bus) {
        // Close may have been called meanwhile; then the count differs and the late connection is
        // let go, which closes it.
        if (time == m_TimesClosed) m_Bus = bus.value_or(nullptr);
      });
}

std::vector<std::optional<ForwardedKey>> ForwardedKeys::Take() {
  std::vector<std::optional<ForwardedKey>> keys;
  if (!m_Bus) return keys;
  dbus_connection_read_write(m_Bus.get(), 0);
  while (DBusMessage* message = dbus_connection_pop_message(m_Bus.get())) {
    uint32_t symbol, place, state;
    constexpr uint32_t kIsUp = 1u << 30;
    // Tells that text was committed, without reading what it says.
    if (dbus_message_is_signal(message, kInterface, kTyped)) keys.emplace_back();
    if (dbus_message_is_signal(message, kInterface, kForwarded) &&
        dbus_message_get_args(message, nullptr, DBUS_TYPE_UINT32, &symbol, DBUS_TYPE_UINT32, &place, DBUS_TYPE_UINT32,
                              &state, DBUS_TYPE_INVALID) &&
        !(state & kIsUp))
      keys.emplace_back(std::in_place, symbol, state);
    // A popped message belongs to the caller, whether it was of use or not.
    dbus_message_unref(message);
  }
  return keys;
}

void ForwardedKeys::Close() {
  m_IsListening = false;
  ++m_TimesClosed;
  m_Bus = nullptr;
}

}  // namespace engine
