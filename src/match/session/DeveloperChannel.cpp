/*
 * Lets clients sign up as developers and sign off again. A request reaches OnServerReceive, which
 * updates the world's DeveloperClients and answers with one byte.
 */
#include "match/session/DeveloperChannel.h"

#include "engine/world/App.h"
#include "match/session/GameNetworkManager.h"

namespace game {
namespace {

PerWorld<DeveloperChannel> s_Channel;
// Touching the per-world channel has it constructed, and so registered as a listener, before the
// first scene.
const LoadHook s_Start = BeforeFirstScene([] { *s_Channel; });

}  // namespace

DeveloperMessage::DeveloperMessage(DeveloperMessageType type, std::span<const uint8_t> bytes)
    : type(type), args(RentedArray<uint8_t>::RentArray(int(bytes.size()))) {
  args->AddRange(bytes);
}

// Deserialize must read in this same order, type before args.
void DeveloperMessage::Serialize(net::Writer& writer) const {
  writer.Write(type);
  writer.Write(args.get());
}
void DeveloperMessage::Deserialize(net::Reader& reader) {
  type = reader.Read<DeveloperMessageType>();
  args.reset(reader.Read<RentedArray<uint8_t>*>());
}
void DeveloperMessage::Reset() {
  type = DeveloperMessageType::None;
  args = nullptr;
}

DeveloperChannel::DeveloperChannel() { Register(this); }

bool DeveloperChannel::IsAdmitted(const net::Connection& connection) {
  Ref<GameNetworkManager> manager = *GameNetworkManager::Inst;
  return connection.IsLocalClient() || connection.address == "127.0.0.1" || (manager && manager->admitsDevelopers);
}

void DeveloperChannel::OnServerReceive(net::Connection& connection, const DeveloperMessage& message) {
  bool isRegistering = message.type == DeveloperMessageType::ServerRegisterDeveloper;
  if (!isRegistering && message.type != DeveloperMessageType::ServerUnregisterDeveloper) return;
  // Removed in either case, so whoever registers twice is listed once, and whoever is refused now
  // loses an earlier admission.
  DeveloperClients->Remove(&connection);
  // 1 for signing off or being admitted, 0 only for a refused registration.
  uint8_t isDone = !isRegistering || IsAdmitted(connection);
  if (isRegistering && isDone) DeveloperClients->Add(&connection);
  ServerSend(DeveloperMessage(DeveloperMessageType::ServerBooleanResponse, {&isDone, 1}), connection);
}

}  // namespace game
