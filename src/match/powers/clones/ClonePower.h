#pragma once

#include "match/hero/power/Superpower.h"
#include "match/powers/clones/CloneProperties.h"

namespace game {

class AI_BehaviourBase;
class CloneController;
class PlayerData;

// Summons a copy of its hero, which a bot steers. Each copy needs a record: its owner has a few of them, which outlive
// his heroes. While all are out, a press costs nothing.
class ClonePower : public Superpower {
  DESCRIBED(ClonePower, Superpower)

 public:
  CloneProperties Props;

  Ref<PlayerData> Owner() const;
  List<Ref<CloneController>> SpawnedControllers() const;  // its owner's
  bool UIReadyToUse() override;

  void OnEachFrame() override;

 protected:
  void GetReady();  // once `Props` are read

  virtual std::unique_ptr<AI_BehaviourBase> MakeBehaviour() const = 0;
  virtual std::optional<Vector3> FindFreeOffset() const { return {}; }  // none: it steps out of its owner

 private:
  void SpawnAIData();
  void FillRecord(PlayerData& record, const Text& id) const;
  void OnPlayerTeamChanged(PlayerData* player, uint8_t teamId);

  Ref<CloneController> FreeController() const;
  bool Spawn();
  game::Hero& SpawnCharacter(PlayerData& record, Vector3 pelvis) const;
  void SetBodyPartSettings(game::Hero& clone, Vector3 pelvis) const;
  void LetPassThroughOwner(game::Hero& clone) const;

  FIELD(dataPrefab, Ref<CloneController>);
};

}  // namespace game
