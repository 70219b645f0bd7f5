#include "net/EnetProof.h"

#include <enet/enet.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include <array>
#include <cstring>
#include <map>
#include <utility>

#include "engine/base/PerWorld.h"
#include "net/Forward.h"

namespace net {
namespace {

constexpr int kMostUnproven = 8;           // on their way in; whoever else asks has to prove his address
constexpr size_t kMostQuestions = 10'000;  // that wait for a proof

// No peer has this number, so ENet passes it over, as do hosts from before.
const uint16_t kMark = htons(ENET_PROTOCOL_MAXIMUM_PEER_ID - 1);

constexpr uint16_t kNobody = 0xFFFF;  // somebody who still asks to come in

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

// ENet's first word, as it came, by the sender's address.
using Question = std::array<uint8_t, sizeof(ENetProtocolHeader) + sizeof(ENetProtocolConnect)>;
PerWorld<std::map<std::pair<uint32_t, uint16_t>, Question>> s_Questions;

bool IsQuestion(const ENetHost& host) {
  uint16_t peer = 0;
  std::memcpy(&peer, host.receivedData, std::min(sizeof peer, host.receivedDataLength));
  return (ntohs(peer) & ENET_PROTOCOL_MAXIMUM_PEER_ID) == ENET_PROTOCOL_MAXIMUM_PEER_ID;
}

bool IsCrowded(const ENetHost& host) {
  auto isComing = [](const ENetPeer& peer) { return peer.state == ENET_PEER_STATE_ACKNOWLEDGING_CONNECT; };
  return std::ranges::count_if(std::span(host.peers, host.peerCount), isComing) >= kMostUnproven;
}

void KeepQuestion(const ENetHost& host) {
  const ENetAddress& from = host.receivedAddress;
  Question question;
  if (host.receivedDataLength != question.size()) return;
  std::memcpy(question.data(), host.receivedData, question.size());
  if (s_Questions->size() >= kMostQuestions) s_Questions->clear();  // who is there asks again
  (*s_Questions)[{from.host, from.port}] = question;
  Word word{.peer = kNobody, .proof = ProofOf(from)};
  Send(host.socket, from, word);
}

// ENet gets it now, as if it had just come.
bool TakeUpQuestion(ENetHost& host) {
  const auto found = s_Questions->extract({host.receivedAddress.host, host.receivedAddress.port});
  if (!found) return false;
  std::ranges::copy(found.mapped(), host.receivedData);
  host.receivedDataLength = found.mapped().size();
  return true;
}

int HeedClients(ENetHost* host, ENetEvent*) {
  Word word;
  if (!Read(*host, word)) {
    if (!IsQuestion(*host) || !IsCrowded(*host)) return 0;
    KeepQuestion(*host);
    return 1;
  }
  const uint64_t proof = ProofOf(host->receivedAddress);
  if (word.peer == kNobody) return word.proof == proof && TakeUpQuestion(*host) ? 0 : 1;
  if (word.peer >= host->peerCount || word.connection == 0) return 1;
  ENetPeer& peer = host->peers[word.peer];
  if (peer.connectID != word.connection) return 1;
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

void EnetProof::Heed(ENetHost& host, bool isClient) {
  host.intercept = isClient ? &HeedHost : &HeedClients;
  // A connection's number comes from it. Whoever guesses that one takes the player's place, and ENet's is the time.
  if (isClient) RAND_bytes(reinterpret_cast<uint8_t*>(&host.randomSeed), sizeof host.randomSeed);
}

void EnetProof::AnnounceMove(ENetHost& client) {
  const ENetPeer& host = client.peers[0];
  TakeNewAddress(client, host.address);
  Word word{.peer = host.outgoingPeerID, .connection = host.connectID};
  Send(client.socket, host.address, word);
}

}  // namespace net
