#pragma once

#include "backend/local/Codes.h"
#include "backend/local/sessions/Pace.h"
#include "backend/local/store/LocalUsers.h"
#include "backend/protocol/Accounts.h"
#include "net/tcp/TcpLine.h"

namespace game::tessel {

class LocalBackend;

// Whether a device is one of the account that it asks for. Ids and tokens prove nothing: every host knows those of his
// guests. A player's own backend, which only his device reaches, believes them all the same: no lost key costs him his
// save.
class DeviceCheck {
 public:
  enum class Call { Meant, Unknown, Elsewhere };  // unknown: perhaps this backend, by an address that it should know

  explicit DeviceCheck(LocalBackend& backend) : m_Backend(backend) {}

  // Whether it has signed this connection's challenge, and meant this backend. Gives what is wrong.
  std::optional<ErrorResponse> Verify(int connection, const Shared<DeviceProof>& proof);
  // Whether the device has called this backend, of which players are told the endpoint. `line` is the backend's view.
  static Call Judge(const net::TcpLine& line, const DeviceProof& proof, const Text& endpoint);
  // Whether it did so with one of the account's keys. An account without any takes it.
  std::optional<ErrorResponse> Recognize(LocalUser& user, LocalUsers::Identity identity,
                                         const Shared<DeviceProof>& proof);
  // From now on this device may log in by it, and others must ask the host.
  void Trust(LocalUser& user, LocalUsers::Identity identity, const Bytes& key);

 private:
  void TellHost(const Text& line);

  LocalBackend& m_Backend;
  const Text m_Seed = SecretKey();
  Pace m_Lines;
};

}  // namespace game::tessel
