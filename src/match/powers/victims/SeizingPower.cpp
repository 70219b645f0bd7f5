/*
 * Picks the nearest fit opponent when the button goes down, takes the energy and passes the
 * victim's net id to the derived power. The id is used because clients look the hero up for
 * themselves, perhaps before he exists there. For that case a resumed hold waits until the hero is
 * ready or its time is over.
 */
#include "match/powers/victims/SeizingPower.h"

#include "match/hero/AimDriver.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/Players.h"
#include "match/powers/PowerTools.h"

namespace game {

Routine SeizingPower::StartUp() {
  co_await Superpower::StartUp();
  EnergyConsumer = std::make_unique<EnergyPerUsageConsumer>(*this);
  if (!net::NetworkServer::IsActive()) co_return;
  NetworkPlayer::OnSpawned->Add(this, [this](NetworkPlayer*) { TellOfVictims(); });  // he has got all objects
}

Routine SeizingPower::WhenThere(uint32_t characterNetId, double end,
                                std::function<void(const Ref<game::Hero>&, double)> resume) {
  // Looked up anew at each check, since the hero may appear or be replaced during the wait.
  auto isThere = [=, this] {
    Ref<game::Hero> victim = VictimOf(characterNetId);
    return victim && victim->IsReady();
  };
  co_await Until([=] { return Clock::Now() >= end || isThere(); });
  // Told of 3 seconds, with a hero who is ready after 1, it resumes with 2. If the time ran out
  // first, nothing happens.
  if (Clock::Now() < end) resume(VictimOf(characterNetId), end - Clock::Now());
}

void SeizingPower::OnEachFrame() {
  if (!IsReady || !Hero()->IsActive()) return;
  if (!Hero()->Input->Super.WentDown() || !CanBeUsed() || !EnergyConsumer->CanConsume()) return;
  // The victim is sought before paying, so a press with nobody to seize costs nothing.
  Ref<game::Hero> victim = NearestVictim();
  if (!victim) return;
  EnergyConsumer->Consume();
  Seize(victim->Character()->NetId());
}

Ref<Hero> SeizingPower::NearestVictim() {
  auto placeOf = [this](game::Hero& hero) -> std::optional<Vector3> {
    // An empty place takes the hero out of the search.
    if (!IsOpponent(hero) || !PowerTools::IsHealthy(hero)) return {};
    if (AimDriver::IgnoredHeroes->Contains(&hero) || IsSpared(hero)) return {};
    return hero.Body->Breast.Position();
  };
  return Nearest(*game::Hero::Spawned, Hero()->Body->Breast.Position(), placeOf);
}

bool SeizingPower::IsOpponent(game::Hero& hero) const {
  if (!Hero() || Hero() == &hero) return false;
  uint8_t team = Hero()->Character()->TeamID();
  return team == 0 || team != hero.Character()->TeamID();
}

void SeizingPower::WatchOpponents(std::function<void(game::Hero&)> prepare) {
  auto onSpawned = [this, prepare](game::Hero* hero) {
    if (IsOpponent(*hero)) prepare(*hero);
  };
  game::Hero::OnSpawned->Add(this, onSpawned);
  // Heroes already there get the same treatment as later ones, including the test for opponents.
  for (game::Hero& hero : *game::Hero::Spawned) onSpawned(&hero);
}

Ref<Hero> SeizingPower::VictimOf(uint32_t characterNetId) const {
  Ref<NetworkCharacter> character = NetworkCharacter::Find(characterNetId);
  return IsReady && character ? character->Hero() : nullptr;
}

}  // namespace game
