#include "missions/MissionContainer.h"

#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/UserInventory.h"
#include "engine/base/Log.h"
#include "engine/base/MessagePack.h"
#include "engine/storage/Sha1.h"
#include "engine/world/Random.h"
#include "engine/world/TimeZone.h"
#include "foundation/prefs/PersistentObject.h"
#include "missions/MissionExtensions.h"
#include "missions/MissionManager.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/data/TesselTime.h"
#include "online/data/Title.h"
#include "online/records/MissionBucket.h"

namespace game {

namespace {

constexpr int64_t kMinute = 60'000, kDay = 1440 * kMinute;  // ms

int64_t PeriodOf(int minutes) { return minutes < 1 ? kDay : minutes * kMinute; }

// By the missions' ids. It is kept at once, as the account hears of it only later.
PersistentObject<Map<Text, int>> ProgressHere(const Text& saveKey) {
  return {saveKey + "_progress", Map<Text, int>::Empty()};
}

}  // namespace

void MissionContainer::Generate() {
  if (Draw()) Commit();
}

// An account has the same ones on each of its devices, so that what is done on one counts on all.
bool MissionContainer::Draw() {
  Shared<MissionBucket> bucket = Title::Missions->Value.Get(SaveKey);
  if (!bucket) {
    Log::Error("Unable to find the Mission Bucket of type " + SaveKey);
    return false;
  }
  collection->nextResetUTC = NextReset(bucket->resetPeriod);
  // std::hash may differ between them.
  const Text lot = Sha1(Format("{0} {1} {2}", LocalPlayerInfo::PlayerID(), SaveKey, collection->nextResetUTC));
  const uint64_t seed = std::stoull(lot.Str().substr(0, 16), nullptr, 16);
  const RandomStream others = std::exchange(Random::Stream(), RandomStream(seed));
  collection->missions = bucket->Generate();
  Random::Stream() = others;
  if (collection->missions.IsEmpty()) Log::Info("No missions were generated! " + SaveKey);
  return true;
}

// Periods are counted on the player's wall clock, from 1970 on.
int64_t MissionContainer::NextReset(int periodInMinutes) const {
  constexpr int64_t kSundayToThursday = 4 * kDay;  // 1970 began on a Thursday, weeks begin on Sunday
  int64_t period = PeriodOf(periodInMinutes);
  int64_t now = TesselTime::ServerUtc(), offset = TimeZone::OffsetMsAt(now);
  int64_t local = now + offset + (SaveKey == WEEKLY_MISSIONS ? kSundayToThursday : 0);
  int64_t end = now + period - local % period;
  // Summer time may begin or end before. Where it begins at midnight, there is none: the day begins with it.
  int64_t corrected = end + offset - TimeZone::OffsetMsAt(end);
  return TimeZone::OffsetMsAt(corrected) == TimeZone::OffsetMsAt(end) ? corrected : end;
}

// A clock that is a period behind for a while must not take finished missions with their rewards.
bool MissionContainer::IsOver() const {
  Shared<MissionBucket> bucket = Title::Missions->Value.Get(SaveKey);
  return TesselTime::IsOver(collection->nextResetUTC, bucket ? 2 * PeriodOf(bucket->resetPeriod) : INT64_MAX / 2);
}

bool MissionContainer::TryRegenerate() {
  if (!IsOver()) return false;
  if (!Draw()) return true;
  savedVersion = Bytes::Empty();
  Manager()->Reload();
  RaiseOnUpdated();
  return true;
}

void MissionContainer::Deserialize(const Bytes& bytes) {
  const Shared<tessel::MissionCollection> former = collection;
  const bool isFormerOver = IsOver();
  try {
    collection = Shared<tessel::MissionCollection>::Make(Unpack<tessel::MissionCollection>(bytes));
  } catch (const FormatFault&) {  // or the player would never have missions again
    Log::Error("Unable to read the saved " + SaveKey);
    return Generate();
  }
  collection->missions.RemoveIf([](const Shared<tessel::Mission>& mission) { return !mission; });
  Know(savedVersion = bytes);
  // Another device may have saved them since, or the game has ended before this one did: what was done here counts all
  // the same.
  const Map<Text, int> here = ProgressHere(SaveKey);
  for (const Shared<tessel::Mission>& mission : collection->missions)
    mission->progress = std::max(mission->progress, here.Get(ToText(mission->id)));
  if (IsOver() && isFormerOver) return Generate();
  if (IsOver()) collection = former;  // those of today, which the account has yet to get
  RaiseOnUpdated();
}

Bytes MissionContainer::Serialize() const {
  std::vector<uint8_t> bytes;
  Pack(bytes, *collection);
  return Bytes(std::move(bytes));
}

const Bytes& MissionContainer::NoteSaved() {
  Know(savedVersion = Serialize());
  return savedVersion;
}

bool MissionContainer::HasSaved(const Bytes& version) const { return version.IsEmpty() || m_Known.Contains(version); }

// Of those whose answer was lost the account has any.
void MissionContainer::Know(const Bytes& version) {
  constexpr int kMost = 20;
  if (m_Known.Contains(version)) return;
  if (m_Known.Count() == kMost) m_Known.RemoveAt(0);
  m_Known.Add(version);
}

void MissionContainer::RaiseOnUpdated() {
  auto progress = Map<Text, int>::Empty();
  for (const Shared<tessel::Mission>& mission : collection->missions)
    progress.Set(ToText(mission->id), mission->progress);
  const bool isLoaded = collection->nextResetUTC > 0;
  if (isLoaded) ProgressHere(SaveKey).SetValue(progress);
  OnCollectionUpdated->RaiseGuarded(Shared(collection));
}

void MissionContainer::Commit() {
  Manager()->Save({SaveKey});
  RaiseOnUpdated();
}

void MissionContainer::Buy(Token token, const tessel::HeldPrice& price, const Shared<tessel::Mission>& mission,
                           int replacedId) const {
  TesselManager& session = *TesselManager::Inst();
  if (!session.Client->Auth->SellsMissions()) return session.Inventory->Spend(price);
  session.Client->Inventory->BuyMission.Insist({.token = token,
                                                .saveKey = SaveKey,
                                                .nextResetUTC = collection->nextResetUTC,
                                                .mission = mission,
                                                .replacedId = replacedId},
                                               {}, {}, price);
}

Shared<tessel::Mission> MissionContainer::DrawAnother(const Text& unwantedTracker) const {
  Shared<MissionBucket> bucket = Title::Missions->Value.Get(SaveKey);
  if (!bucket || collection->nextResetUTC < 1) return {};
  List<Text> present = {unwantedTracker};
  for (const Shared<tessel::Mission>& mission : collection->missions) present.Add(mission->tracker);
  for (const List<Text>& unwanted : {present, List<Text>{unwantedTracker}, List<Text>()}) {
    List<Shared<MissionGenerator>> generators = bucket->generators;
    generators.RemoveIf([&](const auto& generator) {
      return !generator || unwanted.Contains(generator->tracker) ||
             !MissionExtensions::CanBeDoneNow(generator->tracker);
    });
    if (Shared<tessel::Mission> mission = MissionBucket::GenerateSingle(generators)) return mission;
  }
  return {};
}

void MissionContainer::ReplaceImpossible() {
  bool isChanged = false;
  for (Shared<tessel::Mission>& mission : collection->missions) {
    if (MissionExtensions::IsFinished(*mission) || MissionExtensions::CanBeDoneNow(mission->tracker)) continue;
    Shared<tessel::Mission> other = DrawAnother(mission->tracker);
    if (!other) continue;
    mission = other;
    isChanged = true;
  }
  if (isChanged) Commit();
}

bool MissionContainer::IsModified() const {
  if (IsOver() || IsDrawnUnasked()) return false;
  // Without missions only what failed is sent again: the last claim has to stay claimed.
  return collection->missions.IsEmpty() ? savedVersion.IsAbsent() : savedVersion != Serialize();
}

}  // namespace game
