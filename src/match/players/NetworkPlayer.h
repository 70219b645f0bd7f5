#pragma once

#include "match/net/NetworkObject.h"
#include "net/EndReason.h"

namespace game {

class NetworkInput;
class PlayerData;

// A connection's player object: who it is, and how a client joins the match.
class NetworkPlayer : public NetworkObject<NetworkPlayer> {
  DESCRIBED(NetworkPlayer, NetworkObject<NetworkPlayer>)

 public:
  static inline PerWorld<Ref<NetworkPlayer>> Local;  // this client's own
  static bool HasLocal() { return bool(*Local); }
  static bool IsAnybodyThere();                        // a connection that hasn't said who it is keeps no match alive
  static inline PerWorld<Event<>> OnResetClientInput;  // the local player shall let go of all controls

  Ref<NetworkInput> Input;  // what he does, on his own machine
  Event<> OnLocal;          // it is this client's own

  const Text& PlayerID() const { return m_PlayerID; }  // empty until the host has accepted him
  void SetPlayerID(const Text& id);
  Ref<PlayerData> Data() const;  // the record with the same player id
  bool HasData() const { return bool(Data()); }
  bool IsControlledLocally() const { return IsLocalPlayer(); }

  // Host: ends the record and the connection.
  void ServerKickOut(net::EndReason reason = net::EndReason::Expelled);

  void OnFirstFrame() override;
  void OnDestroying() override;
  void OnStartLocalPlayer() override;

 private:
  void OnPlayerIdSync(const Text& id);
  void AssignPlayerData(const Text& playerID, const Text& ticketId, const Text& heroId, const Text& selectedSkinsJson,
                        const Text& selectedRagdollActionsJson);
  void CutOff(net::EndReason reason = net::EndReason::Expelled);
  bool TakePlaceOf(NetworkPlayer& former, const Text& playerID);
  void ChatSay(uint16_t id);
  void ResetClientInput();

  SyncVar<Text> m_PlayerID{this, &NetworkPlayer::OnPlayerIdSync};
  mutable Ref<PlayerData> m_Data;
  double m_NextChatTime = 0;  // game time

 public:
  Command<Text, Text, Text, Text, Text> CmdAssignPlayerData{this, "CmdAssignPlayerData",
                                                            &NetworkPlayer::AssignPlayerData};
  Command<uint16_t> CmdChatSay{this, "CmdChatSay", &NetworkPlayer::ChatSay};
  OwnerRpc<> TargetRpcResetClientInput{this, "TargetRpcResetClientInput", &NetworkPlayer::ResetClientInput};
};

}  // namespace game
