/*
 * Makes missions from weighted patterns. A bucket rolls how many it wants, Draw takes generators
 * out of a pool until it has that many, and TryGenerate copies a pattern into a new mission and
 * picks its heroes and modes through Select. A pattern whose filter finds nothing yields no
 * mission, and the next one is drawn in its place. What counts as unlocked is read from the
 * player's inventory and trophy road at that moment.
 */
#include "online/records/MissionBucket.h"

#include "backend/protocol/Missions.h"
#include "models/TrophyRoad.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"

namespace game {

REGISTER(MissionGenerator);
REGISTER(MissionBucket);

namespace {

using Filter = MissionGenerator::SelectionFilter;

// Judges one candidate by its lock alone; cutting the list down to one is left to Select. The last
// line lets everything through for All, Random and First, and nothing for None.
bool Passes(Filter filter, const Text& id, bool (*isUnlocked)(const Text&)) {
  using enum MissionGenerator::SelectionFilter;
  if (filter == AllUnlocked || filter == RandomUnlocked || filter == FirstUnlocked) return isUnlocked(id);
  if (filter == AllLocked || filter == RandomLocked || filter == FirstLocked) return !isUnlocked(id);
  return filter != None;
}

// False when the filter asks for some and finds none.
bool Select(Filter filter, const List<Text>& candidates, bool (*isUnlocked)(const Text&), List<Text>& chosen) {
  using enum MissionGenerator::SelectionFilter;
  for (const Text& id : candidates)
    if (!id.IsAbsent() && Passes(filter, id, isUnlocked)) chosen.Add(id);
  // With None an empty list is the wanted outcome, so the mission is still made, without heroes or
  // modes of its own.
  if (chosen.IsEmpty()) return filter == None;
  if (filter == Random || filter == RandomUnlocked || filter == RandomLocked) chosen = {Tools::RandomElement(chosen)};
  // Follows the order of the candidates: of a, b and c with only a locked, FirstUnlocked keeps b.
  if (filter == First || filter == FirstUnlocked || filter == FirstLocked) chosen.Resize(1);
  return true;
}

List<Shared<tessel::Mission>> Draw(const List<Shared<MissionGenerator>>& generators, int count) {
  RandomDrop<Shared<MissionGenerator>> pool;
  // A weight of 0 or less takes a generator out of the draw.
  for (const Shared<MissionGenerator>& generator : generators)
    if (generator && generator->dropWeight > 0) pool.Add(generator, generator->dropWeight);
  auto missions = List<Shared<tessel::Mission>>::Empty();
  // Each draw shrinks the pool, so the loop ends even if every generator fails. A failed one is
  // used up but does not count, and there may be fewer missions than asked for.
  while (pool.Count() > 0 && missions.Count() < count)
    if (Shared<tessel::Mission> mission; pool.DropAndRemove()->TryGenerate(mission)) missions.Add(mission);
  return missions;
}

}  // namespace

bool MissionGenerator::TryGenerate(Shared<tessel::Mission>& mission) const {
  auto made = Shared<tessel::Mission>::Make();
  made->id = engine::Random::Int(INT32_MIN, INT32_MAX);
  made->tracker = tracker;
  made->target = targetValue;
  made->descriptionKey = descriptionKey;
  made->sprite = sprite;
  made->video = video;
  for (const auto& [key, value] : parameters) made->parameters.Set(key, value);
  // Set after the generator's own parameters, so it wins over a "reroll" among them.
  if (disableReroll) made->parameters.Set("reroll", "false");
  for (const Shared<TheoreticalItem>& item : rewards)
    if (item) made->rewards.Add(Shared<tessel::MissionReward>::Make(*item));

  // An empty list stands for all heroes or modes there are. If no hero is found, the modes are not
  // tried.
  bool isMade = Select(selectHero, heroes.IsEmpty() ? GD::IDs::HERO_IDS : heroes, &IsHeroUnlocked, made->heroes) &&
                Select(selectMode, modes.IsEmpty() ? GD::Modes::IDs : modes, &IsModeUnlocked, made->modes);
  mission = isMade ? made : nullptr;
  return isMade;
}

// A hero missing from the inventory counts as locked.
bool MissionGenerator::IsHeroUnlocked(const Text& heroId) {
  Shared<InventoryHero> hero = TesselManager::Inst()->Inventory->Heroes.Find(heroId);
  return hero && hero->IsUnlocked();
}

bool MissionGenerator::IsModeUnlocked(const Text& modeId) {
  const Shared<UserDataModel>& data = TesselManager::Inst()->User->Data.Value;
  if (!data) return false;
  Shared<TrophyRoadRewardItem> gate = Title::TrophyRoad->Value->FindItem(GD::Prefix::GAME_EVENT, modeId);
  // A mode that the trophy road does not hold is open from the start. Otherwise the claimed
  // rewards decide: a gate at 300 is shut at 299 and open at 300.
  return !gate || gate->requiredTrophies <= data->playerInfo->trophyRoad->maxRewardClaimedTrophies;
}

List<Shared<tessel::Mission>> MissionBucket::Generate() const {
  // With the default drops this asks for 5, and the next draw for 0 to 2 more, so there are 7 at
  // most.
  List<Shared<tessel::Mission>> missions = Draw(generators, dropCount.Drop());
  missions.Append(Draw(impossibleGenerators, impossibleDropCount.Drop()));
  return missions;
}

Shared<tessel::Mission> MissionBucket::GenerateSingle(const List<Shared<MissionGenerator>>& generators) {
  // Draw goes on past generators that fail, so the result is absent only if none of them can make
  // a mission.
  List<Shared<tessel::Mission>> missions = Draw(generators, 1);
  return missions.IsEmpty() ? nullptr : missions.First();
}

}  // namespace game
