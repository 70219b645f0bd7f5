/*
 * Runs the chicken mode's spawners and turns chickens entering or leaving pens into points. On the
 * host, OnCreate subscribes to both pen events; their handlers work out a signed amount and pass
 * it to Pay, which credits a solo player, a team member or the team as a whole. In team play Pay
 * ends in VerifyTeamScore, which brings the members' scores into line with the chickens now
 * penned. SetStatus and OnDestroying both steer the spawners through RunSpawners.
 */
#include "match/rules/modes/chicken/ChickenModeManager.h"

#include "engine/world/Object.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/rules/NetworkObjectSpawner.h"
#include "match/rules/SceneData.h"
#include "match/rules/modes/Protect.h"
#include "match/rules/modes/chicken/ChickenArenaBase.h"
#include "match/rules/modes/chicken/ChickenModeEvents.h"
#include "match/rules/modes/chicken/ChickenObject.h"
#include "match/rules/modes/chicken/ChickenTarget.h"
#include "online/records/GameModeSettings.h"

namespace game {

REGISTER(ChickenModeManager);

void ChickenModeManager::OnCreate() {
  ModeManagerBase::OnCreate();
  if (!net::NetworkServer::IsActive()) return;
  ChickenModeEvents::OnChickenEnteredBase->Add(this, &ChickenModeManager::OnChickenEnteredBase);
  ChickenModeEvents::OnChickenLeftBase->Add(this, &ChickenModeManager::OnChickenLeftBase);
}

void ChickenModeManager::OnDestroying() {
  ModeManagerBase::OnDestroying();
  if (!HasInstance()) RunSpawners(false);  // else the next match has begun
}

void ChickenModeManager::SetStatus(game::MatchStatus status) {
  ModeManagerBase::SetStatus(status);
  // Any status other than Active passes false, not just the end of the match.
  RunSpawners(status == game::MatchStatus::Active);
}

void ChickenModeManager::RunSpawners(bool run) {
  if (!SceneData::HasInstanceCheck()) return;
  NetworkObjectSpawnerBase::RunOrClear("chickenSpawner", SceneData::Inst()->chickenSpawner, run);
  NetworkObjectSpawnerBase::RunOrClear("chickenFoodSpawner", SceneData::Inst()->chickenFoodSpawner, run);
}

Ref<NetworkCharacter> ChickenModeManager::SpawnCharacter(PlayerData* record) {
  Ref<NetworkCharacter> character = ModeManagerBase::SpawnCharacter(record);
  if (!character) return {};
  // This makes every spawned hero something that chickens flee from. Priority 10 outranks the
  // default 0, so a fleeing chicken does not turn to an ordinary lure.
  auto* fright = character->GetObject()->AddComponent<HeroChickenTarget>();
  fright->targetType = ChickenTarget::TargetType::RunFrom;
  fright->priority = 10;
  fright->innerRadius = 3;
  fright->outerRadius = 4;
  return character;
}

// ---- Scores

void ChickenModeManager::OnChickenEnteredBase(Ref<PlayerData> player, Ref<ChickenObject> chicken,
                                              Ref<ChickenArenaBase> base) {
  // Without a player nothing is paid and nobody is protected.
  if (!player) return;
  Pay(*base, player, chicken->scorePointMultiplier * scorePointsPerChicken);
  Protect(player.Get(), 0.5);
}

void ChickenModeManager::OnChickenLeftBase(Ref<PlayerData> player, Ref<ChickenObject> chicken,
                                           Ref<ChickenArenaBase> base) {
  // The negated multiplier mirrors the entry: a multiplier of 2 at 1 point per chicken pays 2 on
  // entering and takes 2 on leaving. The player may be null here, as Pay checks its carrier.
  Pay(*base, player, -chicken->scorePointMultiplier * scorePointsPerChicken);
}

// The pen's owner gains or loses. In a team that is the carrier if he belongs to it, else all alike.
void ChickenModeManager::Pay(const ChickenArenaBase& base, const Ref<PlayerData>& carrier, float points) {
  if (Settings()->gameplayType == GameplayType::Solo) {
    if (Ref<PlayerData> owner = PlayerData::Find(base.ownerId)) owner->SetScore(owner->Score() + points);
    return;
  }
  // The pen's ownerId is read by game type: a player's id in Solo, a team's id otherwise.
  Team* team = Teams::GetTeam(uint8_t(base.ownerId));
  if (carrier && team->Players.Contains(carrier))
    carrier->SetScore(carrier->Score() + points);
  else if (points > 0)
    team->AddToTotalScore(points);
  else
    team->RemoveFromTotalScore(-points, std::numeric_limits<float>::lowest());
  VerifyTeamScore(team);
}

// Makes the team's total the number of chickens in its pen. Its members keep their shares, if they have any.
void ChickenModeManager::VerifyTeamScore(Team* team) {
  // Negative scores count as 0 in the total. With scores 3 and 1 but 2 chickens penned, the shares
  // 0.75 and 0.25 give 1.5 and 0.5. If nobody has points, the count is split evenly.
  const List<Ref<PlayerData>> members = team->Players;
  auto earned = [](const Ref<PlayerData>& member) { return std::max(member->Score(), 0.0f); };
  float total = 0, penned = 0;
  for (const Ref<PlayerData>& member : members) total += earned(member);
  // Each chicken counts 1 whatever its multiplier, by the OwnerId() it has at this moment.
  for (ChickenObject& chicken : ChickenObject::Container->ItemsList)
    penned += chicken.OwnerId() == Teams::GetID(team) ? 1 : 0;

  const bool isRight = std::abs(total - penned) <= 0.01f;
  for (const Ref<PlayerData>& member : members) {
    float share = total > 0 ? earned(member) / total : 1 / float(members.Count());
    const float score = isRight ? earned(member) : share * penned;
    if (score != member->Score()) member->SetScore(score);
  }
}

}  // namespace game
