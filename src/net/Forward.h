#pragma once

#include <cstdint>

namespace engine {
class Object;
}
namespace game {
template <class T>
class RentedArray;
}

// The match layer: a host and its clients share objects, values, calls and messages.
namespace net {

using namespace engine;
using game::RentedArray;

class Connection;
class NetworkBehaviour;
class NetworkIdentity;
class Reader;
class Writer;
struct Message;

enum Channel : uint8_t {
  DefaultReliable,    // arrives, in order
  DefaultUnreliable,  // may be lost; up to kMostUnreliable bytes
  Reliable = DefaultReliable,
  Unreliable = DefaultUnreliable,
};
inline constexpr int kMostUnreliable = 1200;

}  // namespace net
