#include "backend/local/accounts/DeviceCheck.h"

#include "backend/local/LocalBackend.h"
#include "backend/local/accounts/RemoteFiles.h"
#include "backend/local/store/Packed.h"
#include "engine/base/Json.h"
#include "engine/storage/Sha1.h"
#include "engine/storage/Signature.h"

namespace game::tessel {
namespace {

constexpr int kCodeOfDevice = 12;  // characters that a player reads out to his host
constexpr int kMostLines = 2;

ErrorResponse Refusal(ErrorCode code, const char* message, const LogInObstacle& obstacle) {
  return ToResponse(code, message, Bytes(Packed(obstacle)));
}

}  // namespace

std::optional<ErrorResponse> DeviceCheck::Verify(int connection, const Shared<DeviceProof>& proof) {
  if (!m_Backend.settings.isShared) return {};
  const Text challenge = Sha1(Format("{0} {1}", m_Seed, connection));  // no connection's number comes twice
  if (!proof)
    return Refusal(ErrorCode::Unauthorized, "It wants the device's signature: newer versions of the game give it.",
                   {.challenge = challenge});
  if (!Signature::IsGood(proof->signature, proof->publicKey, proof->Statement(challenge)))
    return ToResponse(ErrorCode::Unauthorized, "The device's signature is wrong.");

  // Behind a router the ends have other names on each side. Then it must have been called as players are told to.
  const net::TcpLine line = m_Backend.server.Line(connection);
  bool isDirect = !line.near.empty() && proof->near == line.far && proof->far == line.near;
  if (isDirect || proof->dialled.ToLower() == m_Backend.Endpoint().ToLower()) return {};
  TellHost(
      Format("Somebody from {0} was refused: his game called another address. Players must start it with "
             "-endpoint {1}, which your -address decides.",
             m_Backend.server.GetClientAddress(connection), m_Backend.Endpoint()));
  return Refusal(ErrorCode::Forbidden, "The device has called another address.", {.endpoint = m_Backend.Endpoint()});
}

std::optional<ErrorResponse> DeviceCheck::Recognize(LocalUser& user, LocalUsers::Identity device,
                                                    const Shared<DeviceProof>& proof) {
  if (!m_Backend.settings.isShared) return {};
  Bytes& known = m_Backend.users.KeyOf(user, device);
  if (known == proof->publicKey) return {};
  const Text code = Sha1({reinterpret_cast<const char*>(proof->publicKey.begin()), size_t(proof->publicKey.Count())})
                        .Cut(kCodeOfDevice);
  if (known.IsEmpty() || IsNewDeviceOf(user.Id(), code)) {
    known = proof->publicKey;
    return {};
  }
  TellHost(
      Format("{0} was refused: the device has another key than before. If the player tells you the code {1}, write "
             "this into {2}: {3}",
             m_Backend.users.NameOf(user.Id()), code, kNewDevices, ToJson(Map<Text, Text>{{user.Id(), code}})));
  return Refusal(ErrorCode::Forbidden, "The device has another key than before.", {.deviceCode = code});
}

void DeviceCheck::TellHost(const Text& line) {
  if (m_Lines.Take(1, kMostLines)) Log::Warning(line);
}

}  // namespace game::tessel
