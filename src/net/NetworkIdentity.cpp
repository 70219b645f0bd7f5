/*
 * Gives an object its id in the match and carries it from the host to the clients with its owner,
 * pose and state. WriteSpawn and ReadSpawn mirror each other field by field, as do WriteStates and
 * ReadStates, so each pair must change together. A client takes an object placed in the scene or
 * clones a template, lets Number give the behaviours their places, reads the states by these
 * places, and then calls Enter, which makes the id known to Find. Leave takes it out again.
 */
#include "net/NetworkIdentity.h"

#include "engine/world/Object.h"
#include "engine/world/Resources.h"
#include "engine/world/Scenes.h"
#include "net/Connection.h"
#include "net/Log.h"
#include "net/NetworkBehaviour.h"
#include "net/NetworkClient.h"
#include "net/NetworkServer.h"
#include "net/Reader.h"

namespace net {

REGISTER(NetworkIdentity);

// The template learns its own path here, which WriteSpawn sends and ReadSpawn loads from.
const bool NetworkIdentity::s_LearnsPath = Resources::OnTemplate([](Object& root, const Text& path) {
  if (Ref<NetworkIdentity> identity = root.Get<NetworkIdentity>()) identity->path = path;
});

NetworkIdentity* NetworkIdentity::Find(uint32_t netId) {
  auto found = Spawned->find(netId);
  return found == Spawned->end() ? nullptr : found->second.Get();
}

const List<Connection*>& NetworkIdentity::Observers() const {
  static const List<Connection*> none;
  // Every ready connection observes every spawned object; there is no choice by distance or owner.
  return m_IsSpawned && NetworkServer::IsActive() ? NetworkServer::ReadyConnections() : none;
}

void NetworkIdentity::Number() {
  // Numbers once, an object's own components before its children: two behaviours on the root and
  // one on a child get 0, 1 and 2. Host and client need the same structure, as states are
  // addressed by these places.
  if (std::exchange(m_IsNumbered, true)) return;
  // What is below another identity is that one's.
  auto number = [&](auto&& self, const Object& object) -> void {
    if (&object != GetObject() && object.Get<NetworkIdentity>()) return;
    for (Component* component : object.Components())
      if (auto behaviour = dynamic_cast<NetworkBehaviour*>(component)) {
        behaviour->m_Identity = this;
        behaviour->m_Place = uint32_t(m_Behaviours.size());
        m_Behaviours.push_back(behaviour);
      }
    for (Transform* child : object.GetTransform()->Children()) self(self, *child->GetObject());
  };
  number(number, *GetObject());
}

// Each behaviour with its place and length, so that a fault costs only its own.
void NetworkIdentity::WriteStates(Writer& writer, bool full) const {
  static PerWorld<Writer> state;
  for (const Ref<NetworkBehaviour>& behaviour : m_Behaviours) {
    // An empty reference is passed over but stays in the list, so the places of the others don't
    // shift.
    if (!behaviour || !(full ? behaviour->HasState() : behaviour->HasChanges())) continue;
    // Written aside first, because the length has to stand before the bytes.
    state->Clear();
    behaviour->WriteState(*state, full);
    writer.Write(behaviour->m_Place);
    writer.WritePacked(uint64_t(state->Length()));
    writer.WriteRaw(state->Bytes());
  }
}

void NetworkIdentity::ReadStates(Reader& reader, bool full) {
  Ref<Connection> host = NetworkClient::Connection();
  // Asked before each state, as reading one may end the connection.
  while (reader.Remaining() > 0 && host && !host->HasEnded()) {
    uint32_t place = reader.Read<uint32_t>();
    // The bytes are taken off before the place is checked, so a place that is not here costs
    // nothing but its own state.
    Reader state(reader.ReadRaw(reader.ReadCount()));
    if (place < m_Behaviours.size() && m_Behaviours[place])
      host->GuardReading("a replicated state", [&] { m_Behaviours[place]->ReadState(state, full); });
  }
}

bool NetworkIdentity::HasChanges() const {
  return std::ranges::any_of(m_Behaviours, [](auto& behaviour) { return behaviour && behaviour->HasChanges(); });
}

void NetworkIdentity::ClearChanges() {
  for (const Ref<NetworkBehaviour>& behaviour : m_Behaviours)
    if (behaviour) behaviour->ClearChanges();
}

// ---- Spawned or not

void NetworkIdentity::Enter() {
  // netId has to be set by now, as it is the key. The entry is made before OnSpawned, so that
  // listeners can find the object by its id.
  m_IsSpawned = true;
  (*Spawned)[netId] = this;
  OnSpawned->RaiseGuarded(this);
  if (!m_IsPlayer) return;
  // A copy, since the code called here may destroy the object and its list with it.
  for (const Ref<NetworkBehaviour>& behaviour : std::vector(m_Behaviours))
    if (behaviour) Guard("OnStartLocalPlayer", [&] { behaviour->OnStartLocalPlayer(); });
}

void NetworkIdentity::Leave(bool isClosed) {
  // A second call does nothing, so the end is told once.
  if (!std::exchange(m_IsSpawned, false)) return;
  Spawned->erase(netId);
  NetworkServer::TellEnd(netId, isClosed);
}

void NetworkIdentity::EndAll() {
  // Walks a copy, as Leave erases from Spawned.
  for (auto& [id, spawned] : std::map(*Spawned)) {
    if (!spawned) continue;
    spawned->Leave(true);
    spawned->netId = 0;
    spawned->m_IsOwned = spawned->m_IsPlayer = false;
    // What the scene has placed stays, without id or owner, and can be spawned again; the rest is
    // destroyed.
    if (!spawned->m_ScenePlace) DestroyNow(Ref(spawned->GetObject()));
  }
  // Removes the entries whose object was already gone, which the loop passed over.
  Spawned->clear();
}

std::vector<Ref<NetworkIdentity>>& NetworkIdentity::ScenePlaced() {
  static PerWorld<std::vector<Ref<NetworkIdentity>>> placed;
  return *placed;
}

bool NetworkIdentity::IsScenePlaced() const {
  // Places count from 1, so place 3 is at index 2 and 0 means none. An object kept from an earlier
  // scene still has its old number; only the entry in the present list proves it.
  return m_ScenePlace && m_ScenePlace <= ScenePlaced().size() && ScenePlaced()[m_ScenePlace - 1] == this;
}

void NetworkIdentity::OnSceneBuilt() {
  // The order of this walk has to be the same on host and client, since a spawn names a placed
  // object by its number alone.
  ScenePlaced().clear();
  for (const Ref<Object>& root : Scenes::Roots())
    for (const Ref<NetworkIdentity>& identity : root->GetAllInChildren<NetworkIdentity>()) {
      ScenePlaced().push_back(identity);
      identity->m_ScenePlace = uint32_t(ScenePlaced().size());
    }
  if (NetworkClient::IsActive() && !NetworkServer::IsActive()) HoldBack();
}

void NetworkIdentity::HoldBack() {
  // A copy, as switching an object off may run code that changes the list.
  for (const Ref<NetworkIdentity>& identity : std::vector(ScenePlaced()))
    if (identity && !identity->m_IsSpawned) identity->GetObject()->SetActive(false);
}

// ---- On the wire

namespace {
enum Flags : uint8_t { Active = 1, Owned = 2, Player = 4 };
}

void NetworkIdentity::WriteSpawn(Writer& writer, const Connection& to) const {
  bool isOwned = connectionToClient == &to;
  // The flags depend on the receiver: for an active player object its owner gets 1 + 2 + 4 = 7,
  // everybody else 1.
  writer.Write(uint8_t((GetObject()->IsActive() ? Active : 0) | (isOwned ? Owned : 0) |
                       (isOwned && to.identity == this ? Player : 0)));
  writer.Write(IsScenePlaced() ? m_ScenePlace : 0);
  writer.Write(IsScenePlaced() ? Text() : path);
  writer.Write(GetTransform()->Position());
  writer.Write(GetTransform()->Rotation());
  writer.Write(GetTransform()->LocalScale());
  WriteStates(writer, true);
}

void NetworkIdentity::ReadSpawn(uint32_t id, Reader& reader) {
  auto flags = reader.Read<uint8_t>();
  auto place = reader.Read<uint32_t>();
  auto path = reader.Read<Text>();
  auto position = reader.Read<Vector3>();
  auto rotation = reader.Read<Quaternion>();
  auto scale = reader.Read<Vector3>();
  // Checked before anything is created or changed.
  if (!IsFinite(position) || !IsFinite(rotation) || !IsFinite(scale)) throw FormatFault("A pose that is no pose.");
  // For a known id only the states are taken; its pose and flags stay as they are.
  if (NetworkIdentity* known = Find(id)) return known->ReadStates(reader, true);  // both have kept it

  Ref<NetworkIdentity> identity;
  if (place > 0 && place <= ScenePlaced().size())
    identity = ScenePlaced()[place - 1];
  else if (Ref<NetworkIdentity> source = Resources::Load<NetworkIdentity>(path))
    identity = CloneInactive(source, position, rotation);
  else if (NetworkClient::Connection()->IsFirst("no template"))
    Log::Error("The host has spawned \"" + path + "\", which is no template with a NetworkIdentity.");
  if (!identity) return;

  Ref<Object> object = identity->GetObject();
  identity->netId = id;
  identity->m_IsOwned = flags & Owned;
  identity->m_IsPlayer = flags & Player;
  if (place) object->SetActive(true);  // created where the scene has it; then it moves to where the host has it
  // Asked again at each step, because waking the object may run code that destroys it.
  if (object) object->GetTransform()->SetPose(position, rotation);
  if (object) object->GetTransform()->SetLocalScale(scale);
  if (object) object->SetActive(true);
  if (!identity) return;
  // The order matters: states need the places from Number, and whoever hears of the spawn in Enter
  // should find the values there.
  identity->Number();
  identity->ReadStates(reader, true);
  if (identity) identity->Enter();
  // It was active until now so that it could start; here it becomes what the host has.
  if (identity) identity->GetObject()->SetActive(flags & Active);
}

}  // namespace net
