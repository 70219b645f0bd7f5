/*
 * Polls the match each frame until it has been active for both intros together, then opens once.
 * The collider goes before the event is raised, so listeners find the way clear.
 */
#include "match/rules/modes/race/RaceStartGate.h"

#include "engine/physics/Collider.h"
#include "match/rules/ModeManagerBase.h"
#include "online/records/GameModeSettings.h"

namespace game {

REGISTER(RaceStartGate);

void RaceStartGate::OnEachFrame() {
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  if (!match || match->MatchStatus() != MatchStatus::Active) return;
  const GameModeSettings& rules = *match->Settings();
  if (match->ElapsedSinceStatusChange() < rules.modeIntroDuration + rules.teamIntroDuration) return;
  SetEnabled(false);
  Get<Collider>()->SetEnabled(false);
  onOpened.Raise();
}

}  // namespace game
