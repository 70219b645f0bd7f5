#pragma once

#include "backend/client/modules/Price.h"
#include "backend/protocol/Missions.h"
#include "engine/base/Event.h"
#include "engine/base/PerWorld.h"
#include "foundation/core/ModuleBase.h"
#include "models/Currency.h"

namespace game {

class MissionManager;

// The missions of the day or of the week, and when others take their place.
class MissionContainer : public ModuleBase<MissionManager> {
 public:
  static constexpr const char *DAILY_MISSIONS = "daily_missions", *WEEKLY_MISSIONS = "weekly_missions";
  static constexpr const char* ALL_KEYS[] = {DAILY_MISSIONS, WEEKLY_MISSIONS};
  static inline PerWorld<Event<Shared<tessel::MissionCollection>>> OnCollectionUpdated;  // of either container

  explicit MissionContainer(Text saveKey) : SaveKey(std::move(saveKey)) {}

  const Text SaveKey;  // in the cloud save, and of its bucket
  Shared<tessel::MissionCollection> collection = Fresh;
  Bytes savedVersion;  // as it was last sent or loaded; absent after a failure, empty until the account is asked

  void Generate();  // new missions, saved at once; the old ones go with their progress and rewards
  // If their time is up. What another device has made of the new ones meanwhile takes their place.
  bool TryRegenerate();
  bool IsOver() const;
  bool IsDrawnUnasked() const { return !savedVersion.IsAbsent() && savedVersion.IsEmpty(); }
  void Deserialize(const Bytes& bytes);
  Bytes Serialize() const;
  const Bytes& NoteSaved();                   // as it is now
  bool HasSaved(const Bytes& version) const;  // this device, or nobody; else another one has saved its own since
  void RaiseOnUpdated();                      // for whoever has changed the collection, too
  void Commit();                              // saves a change at once, and tells of it
  // Pays for one that is shown at once, with the price of the purchase that is being made. Whatever ends the game, the
  // account has both or neither.
  void Buy(Token token, const tessel::HeldPrice& price, const Shared<tessel::Mission>& mission,
           int replacedId = 0) const;

  Shared<tessel::Mission> Find(int missionId) const { return collection->Find(missionId); }
  // One that can be done now: of a kind that it lacks, else of another than that, else of any. Absent when its bucket
  // has none, and until it is loaded.
  Shared<tessel::Mission> DrawAnother(const Text& unwantedTracker = {}) const;
  void ReplaceImpossible();  // such as the day's gift, if it was taken before the road opened missions
  bool IsModified() const;   // the backend has yet to get it as it is

 private:
  void Know(const Bytes& version);
  bool Draw();
  int64_t NextReset(int periodInMinutes) const;

  List<Bytes> m_Known;  // the last versions that the account had or was sent
};

}  // namespace game
