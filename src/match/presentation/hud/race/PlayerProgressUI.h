#pragma once

#include "match/presentation/hud/UIModule.h"
#include "online/records/MatchTypes.h"

namespace game {

class GameUI;
class PlayerData;
class PlayerProgressElementUI;

// The standings of a race. Whoever joins a team after they have appeared gets the row of who has gone, if any.
class PlayerProgressUI : public UIModule<GameUI> {
  DESCRIBED(PlayerProgressUI, UIModule<GameUI>)

 public:
  FIELD(elements, List<Ref<PlayerProgressElementUI>>) = List<Ref<PlayerProgressElementUI>>::Empty();
  FIELD(disabled, bool) = false;
  FIELD(sortSiblings, bool) = true;
  FIELD(reverseSorting, bool) = false;  // the last one on top

  bool TryActivate();  // false while somebody has no team
  void Stop();
  void Refresh();

 protected:
  void OnInitialize() override;

 private:
  void OnMatchStatusChange(MatchStatus status, MatchStatus old);
  void OnPlayerTeamChanged(PlayerData* player, uint8_t teamId);
  void AddRow(PlayerData& player);
  bool IsAnybodyGone() const;

  bool active = false;
};

}  // namespace game
