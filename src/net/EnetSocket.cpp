// ENet's two ways to its socket. The program's own functions take the place of those that the library has, also for its
// calls; where a library doesn't let them, hosts answer from the address that the system chooses.
#include <enet/enet.h>

#include <unordered_map>

#include "engine/base/PerWorld.h"
#include "engine/web/UdpCaller.h"
#include "net/Forward.h"

namespace net {
namespace {

constexpr size_t kMostCallers = 10'000;  // strangers included; players are known again with their next word

// Where each one called last.
PerWorld<std::unordered_map<uint64_t, in_addr>> s_Called;

uint64_t KeyOf(const ENetAddress& address) { return uint64_t(address.host) << 16 | address.port; }

}  // namespace
}  // namespace net

int enet_socket_receive(ENetSocket socket, ENetAddress* address, ENetBuffer* buffers, size_t count) {
  engine::UdpCaller caller;
  const ssize_t size = caller.Receive(socket, {reinterpret_cast<iovec*>(buffers), count});
  if (size < 0) return 0;
  *address = {caller.sin_addr.s_addr, ntohs(caller.sin_port)};
  if (caller.called.s_addr != INADDR_ANY) {
    auto& called = *net::s_Called;
    if (called.size() >= net::kMostCallers) called.clear();
    called[net::KeyOf(*address)] = caller.called;
  }
  // At an empty or cut off one ENet would stop reading. One byte means nothing to it.
  return size == 0 || size_t(size) > buffers->dataLength ? 1 : int(size);
}

int enet_socket_send(ENetSocket socket, const ENetAddress* address, const ENetBuffer* buffers, size_t count) {
  engine::UdpCaller to{{.sin_family = AF_INET, .sin_port = htons(address->port), .sin_addr = {address->host}}};
  const auto& called = *net::s_Called;
  if (auto known = called.find(net::KeyOf(*address)); known != called.end()) to.called = known->second;
  const ssize_t sent = to.Answer(socket, {reinterpret_cast<iovec*>(const_cast<ENetBuffer*>(buffers)), count});
  return sent < 0 ? 0 : int(sent);  // it is lost: after a fault ENet would leave out all other peers
}
