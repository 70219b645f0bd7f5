#pragma once

#include "match/powers/electric/ElectricStrike.h"
#include "match/powers/victims/VictimController.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace engine {
class AudioSource;
class LineRenderer;
}  // namespace engine

namespace game {

class ElectricStrikeSkeletonEffect;

enum class ElectricState { None, ProjectileCasting, Stunt };

// Holds its hero still under current, hurts it tick by tick, and passes the bolt on once.
class ElectricStrikeTargetController : public VictimController<ElectricStrikeTargetController, ElectricStrike> {
  DESCRIBED(ElectricStrikeTargetController, VictimController<ElectricStrikeTargetController, ElectricStrike>)

 public:
  ElectricState State() const { return state; }
  bool IsBusy() const { return state != ElectricState::None; }

  void SetUp();
  // From between the caster's two hands, or from one part of the hero who passes it on.
  void Strike(ElectricStrike* superpower, int maxInfectionCount, const List<Ref<Transform>>& originTrans);
  void Infect(ElectricStrikeTargetController& target);
  Ref<Transform> GetNearestOrgan(Vector3 worldPos) const;

  void OnPhysicsStep() override;
  void OnLateFrame() override;

 private:
  bool IsDirect() const { return originTransforms.Count() == 2; }
  Vector3 Origin() const;

  void SetState(ElectricState value);
  void OnStateChanged();
  void Stunt();
  void StartDamage();
  void InfectionCheck();
  void ShowState();

  FIELD(electricBeam, Ref<LineRenderer>);
  FIELD(electricStrikeContinuous, Ref<AudioSource>);
  FIELD(skeletonEffectPrefab, Ref<ElectricStrikeSkeletonEffect>);
  FIELD(electricStrikeShort, SoundIdentityReferenceArray);

  Ref<ElectricStrikeSkeletonEffect> skeletonEffect;
  ElectricState state = ElectricState::None;
  ElectricStrikeProperties props;
  int maxInfections = 0;
  double projectileCastTime = 0, startTime = 0, endTime = 0;  // game time
  List<Ref<Transform>> originTransforms;
  Ref<Transform> strikeOrgan;
  std::array<Vector3, 2> beamPositions;
  float defaultContineousVolume = 1;
};

}  // namespace game
