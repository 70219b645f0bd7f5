#pragma once

#include <typeinfo>
#include <vector>

#include "engine/base/FunctionRef.h"
#include "engine/world/Component.h"
#include "net/Forward.h"

namespace net {

class RemoteCall;

// A component whose variables, lists and calls all peers share. They are members, declared in wire order:
//   class NetworkCharacter : public NetworkBehaviour {
//     SyncVar<uint8_t> m_Energy{this, &NetworkCharacter::OnEnergySync};
//     SyncList<Text> skins{this};
//     ClientRpc<uint16_t> RpcChatSay{this, "RpcChatSay", &NetworkCharacter::OnChatSay};
class NetworkBehaviour : public Component {
  DESCRIBED(NetworkBehaviour, Component)

 public:
  NetworkIdentity* Identity() const { return m_Identity.Get(); }  // none before its object was created
  uint32_t NetId() const;                                         // 0: not spawned
  bool IsLocalPlayer() const;
  bool HasAuthority() const;

  virtual void OnStartLocalPlayer() {}  // on the machine of the player whose object this is

  // Full: everything, in order. Else what was marked since the last ClearChanges.
  void WriteState(Writer& writer, bool full) const;
  void ReadState(Reader& reader, bool full);
  bool HasState() const { return !m_Variables.empty() || !m_Lists.empty(); }
  bool HasChanges() const { return m_ChangedVariables || m_ChangedLists; }
  void ClearChanges() { m_ChangedVariables = m_ChangedLists = 0; }

 private:
  friend class NetworkIdentity;
  friend class RemoteCall;
  template <class>
  friend class SyncList;
  template <class>
  friend class SyncVar;

  struct Entry {
    void* member;
    void (*write)(const void* member, Writer& writer);
    void (*read)(void* member, Reader& reader);
    const std::type_info* level = nullptr;  // of a variable: the class that declares it
  };
  static uint64_t AddTo(std::vector<Entry>& entries, const Entry& entry);  // returns its bit
  bool CallsHooks() const;                                                 // not where a host runs
  static void GuardHook(FunctionRef<void()> hook);  // the host may cause the same fault again and again

  Ref<NetworkIdentity> m_Identity;
  uint32_t m_Place = 0;  // among its identity's behaviours
  uint64_t m_ChangedVariables = 0;
  uint64_t m_ChangedLists = 0;
  std::vector<Entry> m_Variables;
  std::vector<Entry> m_Lists;
  std::vector<RemoteCall*> m_Calls;
};

}  // namespace net
