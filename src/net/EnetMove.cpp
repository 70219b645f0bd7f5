#include "net/EnetMove.h"

#include <enet/enet.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include <array>
#include <cstring>
#include <utility>

namespace net {
namespace {

// No peer has this number, so ENet passes it over, as do hosts from before.
const uint16_t kMark = htons(ENET_PROTOCOL_MAXIMUM_PEER_ID - 1);

struct Word {
  uint16_t mark = kMark;
  uint16_t peer = 0;  // at the host
  uint32_t connection = 0;
  uint64_t proof = 0;  // that the client is heard at its address: the host has sent it there
};

void Send(ENetSocket socket, const ENetAddress& to, Word& word) {
  ENetBuffer buffer{.data = &word, .dataLength = sizeof word};
  enet_socket_send(socket, &to, &buffer, 1);
}

bool Read(const ENetHost& host, Word& word) {
  if (host.receivedDataLength != sizeof word) return false;
  std::memcpy(&word, host.receivedData, sizeof word);
  return word.mark == kMark;
}

uint64_t ProofOf(const ENetAddress& address) {
  static const auto secret = [] {
    std::array<uint8_t, 32> bytes{};
    RAND_bytes(bytes.data(), int(bytes.size()));
    return bytes;
  }();
  const uint32_t where[] = {address.host, address.port};
  uint8_t code[EVP_MAX_MD_SIZE];
  HMAC(EVP_sha256(), secret.data(), int(secret.size()), reinterpret_cast<const uint8_t*>(where), sizeof where, code,
       nullptr);
  uint64_t proof;
  std::memcpy(&proof, code, sizeof proof);
  return proof;
}

int HeedClients(ENetHost* host, ENetEvent*) {
  Word word;
  if (!Read(*host, word)) return 0;
  if (word.peer >= host->peerCount || word.connection == 0) return 1;
  ENetPeer& peer = host->peers[word.peer];
  if (peer.connectID != word.connection) return 1;
  const uint64_t proof = ProofOf(host->receivedAddress);
  if (word.proof == proof) {
    peer.address = host->receivedAddress;
  } else if (word.proof == 0) {  // a first word: another host that got this answer would go on answering, too
    word.proof = proof;
    Send(host->socket, host->receivedAddress, word);
  }
  return 1;
}

int HeedHost(ENetHost* client, ENetEvent*) {
  Word word;
  if (!Read(*client, word)) return 0;
  Send(client->socket, client->receivedAddress, word);
  return 1;
}

// A socket keeps the address with which it has begun, also when the device has lost it.
void TakeNewAddress(ENetHost& client, const ENetAddress& host) {
  const ENetSocket socket = enet_socket_create(ENET_SOCKET_TYPE_DATAGRAM);
  ENetAddress old{}, now{};
  const bool isNew = socket != ENET_SOCKET_NULL && enet_socket_connect(socket, &host) == 0 &&
                     enet_socket_get_address(socket, &now) == 0 && enet_socket_get_address(client.socket, &old) == 0 &&
                     now.host != old.host;
  if (isNew) {
    enet_socket_set_option(socket, ENET_SOCKOPT_NONBLOCK, 1);
    enet_socket_set_option(socket, ENET_SOCKOPT_RCVBUF, ENET_HOST_RECEIVE_BUFFER_SIZE);
    enet_socket_set_option(socket, ENET_SOCKOPT_SNDBUF, ENET_HOST_SEND_BUFFER_SIZE);
  }
  const ENetSocket useless = isNew ? std::exchange(client.socket, socket) : socket;
  if (useless != ENET_SOCKET_NULL) enet_socket_destroy(useless);
}

}  // namespace

void EnetMove::Heed(ENetHost& host, bool isClient) {
  host.intercept = isClient ? &HeedHost : &HeedClients;
  // A connection's number comes from it. Whoever guesses that one takes the player's place, and ENet's is the time.
  if (isClient) RAND_bytes(reinterpret_cast<uint8_t*>(&host.randomSeed), sizeof host.randomSeed);
}

void EnetMove::Announce(ENetHost& client) {
  const ENetPeer& host = client.peers[0];
  TakeNewAddress(client, host.address);
  Word word{.peer = host.outgoingPeerID, .connection = host.connectID};
  Send(client.socket, host.address, word);
}

}  // namespace net
