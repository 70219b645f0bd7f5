#pragma once

#include "menu/social/rooms/RoomSpotPanelUI.h"
#include "models/RoomExtensions.h"

namespace game {

class PotentialTeammateList;
class PotentialTeammateVisualizer;
class UIMaterialSwapper;

// For a free seat or a bot's: take it, seat a bot or send it away, invite a friend.
class RoomAddMemberUI : public RoomSpotPanelUI {
  DESCRIBED(RoomAddMemberUI, RoomSpotPanelUI)

 public:
  FIELD(teammateList, Ref<PotentialTeammateList>);
  FIELD(takeSpotButton, Ref<UIButtonBase>);  // in a row of its own
  FIELD(addBotButton, Ref<UIButtonBase>);    // these two share one
  FIELD(removeBotButton, Ref<UIButtonBase>);
  FIELD(botButtonMaterials, List<Ref<UIMaterialSwapper>>);

  void Open(RoomMemberUI* view) override;

 protected:
  void OnInitialize() override;
  void Visualize(const RoomMember& spot) override;

 private:
  void OnTakeSpot();
  void OnAddBot();
  void OnRemoveBot() { Seat({}); }
  void Seat(const Text& botId);
  void OnTeammateListUpdated(const List<Ref<PotentialTeammateVisualizer>>& list);
  void OnTeammateVisualizerSpawned(PotentialTeammateVisualizer* visualizer);

  RoomSpot m_Seat;     // for which it was opened
  Text m_WhoSatThere;  // a bot, or nobody
};

}  // namespace game
