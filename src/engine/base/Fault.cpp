/*
 * Records where faults are made and turns them into log entries. A Fault stores raw return
 * addresses when constructed, which is cheap; Stack resolves them to readable names later, through
 * a cache shared by all threads. LogCurrentFault picks the form of the entry by the type of the
 * exception being handled, and Guard relies on it.
 */
#include "engine/base/Fault.h"

#include <cxxabi.h>
#include <execinfo.h>

#include <chrono>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <typeinfo>
#include <unordered_map>

#include "engine/base/DeviceFault.h"
#include "engine/base/Log.h"
#include "engine/base/PerWorld.h"

namespace engine {
namespace {

std::string Demangled(const char* name) {
  int status = 0;
  std::unique_ptr<char, void (*)(void*)> readable(abi::__cxa_demangle(name, nullptr, nullptr, &status), std::free);
  // A name that isn't a mangled C++ symbol gives a nonzero status and a null pointer, so the raw
  // name is answered.
  return status == 0 ? readable.get() : name;
}

// "./brawl(_ZN4game4Hero4JumpEv+0x1f) [0x55...]" becomes "game::Hero::Jump()".
std::string ReadableFrame(const std::string& frame) {
  // A frame without a symbol, such as "./brawl(+0x1f)", has its plus right after the bracket and
  // is returned whole.
  size_t from = frame.find('('), to = frame.find_first_of("+)", from);
  if (from == std::string::npos || to == std::string::npos || to == from + 1) return frame;
  return Demangled(frame.substr(from + 1, to - from - 1).c_str());
}

// Finding a name searches all symbols of the program. They are the same for all worlds and threads.
std::string NameOf(void* address) {
  struct Known {
    std::mutex mutex;
    std::unordered_map<void*, std::string> names;
  };
  static Known& known = *new Known;  // threads may outlive `main`
  std::lock_guard lock(known.mutex);
  std::string& name = known.names[address];
  if (name.empty()) {
    std::unique_ptr<char*, void (*)(void*)> frame(backtrace_symbols(&address, 1), std::free);
    if (frame) name = ReadableFrame(*frame);
  }
  return name;
}

// It fails each write until there is room again.
bool IsTimeForFullDisk() {
  using Real = std::chrono::steady_clock;
  static PerWorld<Real::time_point> s_Next;
  // The time of the next report is kept per world, so without a current world nothing is held
  // back.
  if (!WorldValues::HasCurrent()) return true;
  if (Real::now() < *s_Next) return false;
  *s_Next = Real::now() + std::chrono::minutes(1);
  return true;
}

}  // namespace

Fault::Fault(std::string message) : m_Message(std::move(message)), m_Stack(32) {
  // The vector starts with room for 32 addresses and shrinks to the number that backtrace really
  // wrote.
  m_Stack.resize(size_t(backtrace(m_Stack.data(), int(m_Stack.size()))));
}

std::string Fault::Stack() const {
  std::string stack;
  // Entry 0 lies in the Fault constructor itself and would tell the reader nothing.
  for (size_t i = 1; i < m_Stack.size(); ++i) stack += NameOf(m_Stack[i]) + "\n";
  return stack;
}

void ThrowIndexFault(long long index, long long count) {
  throw IndexFault("Index " + std::to_string(index) + " is outside the " + std::to_string(count) + " entries.");
}

void ThrowKeyNotFound(std::string_view key) { throw KeyNotFound("There is no key \"" + std::string(key) + "\"."); }

void ThrowDeadObject(const std::type_info& type, bool wasDestroyed) {
  throw DeadObject("The " + ReadableName(type) + (wasDestroyed ? " was destroyed." : " was never set."));
}

void LogCurrentFault(std::string_view place) {
  std::string where = " (in " + std::string(place) + ")";
  try {
    // Rethrowing needs an exception in flight: called outside a catch block, this would terminate
    // the program. The handlers must run from the most derived type to the base, as the first
    // match wins.
    throw;
  } catch (const DeviceFault& fault) {  // whoever has the device can mend it, and needs no stack for that
    if (fault.trouble != DeviceTrouble::NoRoom || IsTimeForFullDisk()) Log::Error(fault.what() + where);
  } catch (const Fault& fault) {
    Log::Exception(ReadableName(typeid(fault)) + ": " + fault.what() + where, fault.Stack());
  } catch (const std::exception& fault) {
    Log::Exception(ReadableName(typeid(fault)) + ": " + fault.what() + where, "");
  } catch (...) { Log::Exception("Unknown exception" + where, ""); }
}

std::string ReadableName(const std::type_info& type) { return Demangled(type.name()); }

}  // namespace engine
