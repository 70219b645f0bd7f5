#include "backend/local/accounts/DeviceCheck.h"

#include "backend/local/LocalBackend.h"
#include "backend/local/accounts/RemoteFiles.h"
#include "backend/local/store/Packed.h"
#include "engine/base/Json.h"
#include "engine/storage/Sha1.h"
#include "engine/storage/Signature.h"
#include "engine/web/LocalNetwork.h"
#include "engine/web/PublicAddress.h"

namespace game::tessel {
namespace {

constexpr int kCodeOfDevice = 12;  // characters that a player reads out to his host
constexpr int kMostLines = 2;
constexpr const char* kOtherVersion = "#otherVersion";  // a text that games of all versions have
constexpr const char* kNeedsAddress = "#error_needs_address";

constexpr const char* kLoopback = "127.0.0.1";

Text HostOf(const Text& endpoint) { return endpoint.Split(':').front(); }

bool Has(const Bytes& keys, const Bytes& key) {
  for (int at = 0; at + key.Count() <= keys.Count(); at += Signature::kKeyLength)
    if (std::equal(key.begin(), key.end(), keys.begin() + at)) return true;
  return false;
}

// Of what a device says that it has called, and that anybody may have written. Empty where it is no host's name.
Text HostIn(const Text& endpoint) {
  constexpr int kLongest = 253;
  auto isOfName = [](char c) { return std::isalnum(uint8_t(c)) || c == '.' || c == '-' || c == '_'; };
  const Text host = HostOf(endpoint);
  return host.Size() <= kLongest && std::ranges::all_of(host.View(), isOfName) ? host : Text();
}

ErrorResponse Refusal(ErrorCode code, const char* message, const LogInObstacle& obstacle) {
  return ToResponse(code, message, Bytes(Packed(obstacle)));
}

}  // namespace

std::optional<ErrorResponse> DeviceCheck::Verify(int connection, const Shared<DeviceProof>& proof) {
  if (!m_Backend.settings.isShared) return {};
  const Text challenge = Sha1(Format("{0} {1}", m_Seed, connection));  // no connection's number comes twice
  if (!proof)
    return Refusal(ErrorCode::Unauthorized, kOtherVersion, {.challenge = challenge});  // whoever can't sign reads it
  if (!Signature::IsGood(proof->signature, proof->publicKey, proof->Statement(challenge)))
    return ToResponse(ErrorCode::Unauthorized, "The device's signature is wrong.");

  const net::TcpLine line = m_Backend.server.Line(connection);
  const Call call = Judge(line, *proof, m_Backend.Endpoint());
  if (call == Call::Meant) return {};
  const Text caller = m_Backend.server.GetClientAddress(connection), called = HostIn(proof->dialled);
  if (call == Call::Unknown && !called.IsEmpty()) {
    TellHost(Format(
        "Somebody from {0} was refused: this backend doesn't know the address that he has called. If {1} is the one by "
        "which friends outside reach you now, start the backend with -address {1}.",
        caller, called));
    return ToResponse(ErrorCode::Forbidden, kNeedsAddress);
  }
  TellHost(Format(
      "Somebody from {0} was refused: his game called another address. Players must start it with "
      "-endpoint {1}, which your -address decides. If this machine has a new address, start the backend with that.",
      caller, m_Backend.Endpoint()));
  return Refusal(ErrorCode::Forbidden, "The device has called another address.", {.endpoint = m_Backend.Endpoint()});
}

// Routers give the ends of a line other addresses on each side.
DeviceCheck::Call DeviceCheck::Judge(const net::TcpLine& line, const DeviceProof& proof, const Text& endpoint) {
  const bool isHere = !line.near.empty() && proof.far == line.near;
  if ((isHere && proof.near == line.far) || proof.dialled.ToLower() == endpoint.ToLower()) return Call::Meant;
  // A router of his own, or his virtual machine's, has changed only the device's end. But strangers' networks have the
  // same private addresses, and each machine the loopback one.
  const Text called = HostOf(proof.far), known = HostOf(endpoint);
  const bool isStranger = !LocalNetwork::IsNear(HostOf(line.far));
  if (isHere && called != kLoopback && !(isStranger && LocalNetwork::IsNear(called))) return Call::Meant;
  const bool isOnlyKnownAtHome = isStranger && LocalNetwork::IsNear(known);
  const bool hasMoved = known != called && IsPublicAddress(known) && IsPublicAddress(called);
  // The host has a router of his own, or a container, and his friend is before it. Whoever comes by this machine, or by
  // the very one that he has called, as at a thief's, gets the known address.
  const Text from = HostOf(line.far);
  const bool isPassedOn = from == HostOf(line.near) || from == called;
  const bool isInner = !isPassedOn && known != called && LocalNetwork::IsNear(known) && LocalNetwork::IsNear(called);
  return isOnlyKnownAtHome || hasMoved || isInner ? Call::Unknown : Call::Elsewhere;
}

std::optional<ErrorResponse> DeviceCheck::Recognize(LocalUser& user, LocalUsers::Identity identity,
                                                    const Shared<DeviceProof>& proof) {
  if (!m_Backend.settings.isShared) return {};
  const Bytes& key = proof->publicKey;
  bool isNew = true, isKnown = false;
  for (const auto& [kind, keys] : user.keys) {
    isNew = isNew && keys.IsEmpty();
    isKnown = isKnown || Has(keys, key);
  }
  const Text code = Sha1({reinterpret_cast<const char*>(key.begin()), size_t(key.Count())}).Cut(kCodeOfDevice);
  if (isNew || isKnown || IsNewDeviceOf(user.Id(), code)) {
    Trust(user, identity, key);
    return {};
  }
  TellHost(
      Format("{0} was refused: the device has another key than before. If the player tells you the code {1}, write "
             "this into {2}: {3}",
             m_Backend.users.NameOf(user.Id()), code, kNewDevices, ToJson(Map<Text, Text>{{user.Id(), code}})));
  return Refusal(ErrorCode::Forbidden, "The device has another key than before.", {.deviceCode = code});
}

// A device has one key, while an account elsewhere is used from several devices.
void DeviceCheck::Trust(LocalUser& user, LocalUsers::Identity identity, const Bytes& key) {
  Bytes& keys = m_Backend.users.KeysOf(user, identity);
  if (Has(keys, key)) return;
  if (identity == &UserAccountInfo::androidId || identity == &UserAccountInfo::iosId) keys.Clear();
  keys.Append(key);
}

void DeviceCheck::TellHost(const Text& line) {
  if (m_Lines.Take(1, kMostLines)) Log::Warning(line);
}

}  // namespace game::tessel
