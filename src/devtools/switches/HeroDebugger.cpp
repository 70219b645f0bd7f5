/*
 * Clones a label onto the hero's object on the first frame and from then on rewrites its text each
 * frame from the hero's record and character. The accessors walk from the hero to its character to
 * its record; the two getters that read from the record give null while there is none, and the
 * label then stays empty.
 */
#include "devtools/switches/HeroDebugger.h"

#include "engine/base/Format.h"
#include "engine/canvas/Label.h"
#include "engine/world/Resources.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"
#include "models/HeroConfig.h"

namespace game {

REGISTER(HeroDebugger);

Ref<Hero> HeroDebugger::Hero() {
  // Kept once found; until then each call looks again.
  if (!hero) hero = Get<game::Hero>();
  return hero;
}

Ref<PlayerData> HeroDebugger::Data() { return Hero()->Character()->Data(); }
Ref<NetworkPlayer> HeroDebugger::NetPlayer() { return Data() ? Data()->NetPlayer() : nullptr; }
Shared<HeroConfig> HeroDebugger::Config() { return Data() ? Data()->HeroConfig : nullptr; }
// The caller must make sure that there is a record.
void HeroDebugger::SetConfig(const Shared<HeroConfig>& config) { Data()->HeroConfig = config; }
BodyParts& HeroDebugger::bodyParts() { return *Hero()->Body; }

void HeroDebugger::OnFirstFrame() {
  m_Label = Clone(Resources::Load<Object>("Prefabs/Tools/Kit/HeroLabel"), GetTransform())->GetInChildren<Label>();
}

void HeroDebugger::OnEachFrame() { m_Label->text = Data() ? Describe() : ""; }

Text HeroDebugger::Describe() {
  // Relies on the check in OnEachFrame that a record is there.
  const PlayerData& record = *Data();
  const NetworkCharacter& vitals = *Hero()->Character();
  // The casts drop fractions, so an energy of 99.9 reads 99.
  return Format("{0} {1}, team {2}\n{3} {4}/{5}, energy {6}\nattack {7}, speed {8}", NetPlayer() ? "player" : "bot",
                record.HeroId(), int(record.TeamID()), EnumText(vitals.HealthState()), int(vitals.Health()),
                int(record.Hitpoints()), int(vitals.Energy()), int(record.AttackValue),
                Config() ? Config()->walkSpeed : 0);
}

}  // namespace game
