#pragma once

#include <map>

#include "engine/base/Event.h"
#include "engine/base/List.h"
#include "engine/base/PerWorld.h"
#include "engine/world/Component.h"
#include "net/Forward.h"

namespace net {

// Makes an object one that all peers share. The first component of its template:
//   "NetworkIdentity": {}
class NetworkIdentity : public Component {
  DESCRIBED(NetworkIdentity, Component)

 public:
  static inline PerWorld<Event<NetworkIdentity*>> OnSpawned;
  static inline PerWorld<std::map<uint32_t, Ref<NetworkIdentity>>> Spawned;  // by id; one may have just ended
  static NetworkIdentity* Find(uint32_t netId);

  uint32_t netId = 0;                  // 0: not spawned
  Ref<Connection> connectionToClient;  // of its owner, on the host

  bool IsLocalPlayer() const { return m_IsPlayer; }  // the player object of this machine
  bool HasAuthority() const { return m_IsOwned; }    // this machine's player owns it
  const List<Connection*>& Observers() const;        // all that are ready
  const Text& Path() const { return path; }          // of its template

  void OnCreate() override { Number(); }
  void OnDestroying() override { Leave(true); }

 private:
  friend class NetworkClient;
  friend class NetworkManager;
  friend class NetworkServer;
  friend class RemoteCall;

  FIELD(path, Text);
  static const bool s_LearnsPath;  // when the template is loaded

  void Number();              // its behaviours, before anything can strip some
  void Enter();               // has its id, owner and state
  void Leave(bool isClosed);  // or about to, with the frame; a host tells its clients at once

  // Those that the present scene's file placed; a client finds them by their place among them.
  static std::vector<Ref<NetworkIdentity>>& ScenePlaced();
  static void OnSceneBuilt();
  static void HoldBack();  // until the host says what they are like
  bool IsScenePlaced() const;

  void WriteSpawn(Writer& writer, const Connection& to) const;
  static void ReadSpawn(uint32_t id, Reader& reader);
  void WriteStates(Writer& writer, bool full) const;
  void ReadStates(Reader& reader, bool full);
  bool HasChanges() const;
  void ClearChanges();
  static void EndAll();

  std::vector<Ref<NetworkBehaviour>> m_Behaviours;
  uint32_t m_ScenePlace = 0;  // from 1; kept when it outlives its scene
  bool m_IsNumbered = false;
  bool m_IsSpawned = false;
  bool m_IsOwned = false;
  bool m_IsPlayer = false;
};

}  // namespace net
