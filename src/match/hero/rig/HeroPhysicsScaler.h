#pragma once

#include "foundation/core/MonoSpawnable.h"
#include "match/hero/BodyParts.h"

namespace game {

class HumanoidRagdollPreset;
class RigPreset;

// Lets a simulated hero change its size. A jointed body can't be stretched while it moves, so there is one for each
// size, made once and swapped for the other. What is drawn is scaled by HeroTransformSyncher.
class HeroPhysicsScaler : public AutoRefMonoSpawnable<HeroPhysicsScaler> {
  DESCRIBED(HeroPhysicsScaler, AutoRefMonoSpawnable<HeroPhysicsScaler>)

 public:
  static Ref<HeroPhysicsScaler> Get(game::Hero* hero);  // found or made

  const Ref<game::Hero>& Hero() const { return m_Hero; }
  void Init(game::Hero* hero);

  // Sizes count to two decimals; 1 is the body that the hero was built with.
  void CreateScaledBody(float scale);
  bool HasScaledBody(float scale) const { return ScaledBodies.Find(KeyOf(scale)); }
  bool IsItSafeToScale(float scale, Vector3& pelvisPosition) const;  // and where the pelvis belongs then
  void ScaleBody(float scale, Vector3 pelvisPosition);               // to one that was made

  // Of what it holds, of those who hold it, and of what it was about to strike with.
  static void LetGo(game::Hero& hero);
  static void Still(const BodyParts& body);                                                 // no part moves or turns
  static void ForEachBody(game::Hero& hero, const std::function<void(BodyParts&)>& visit);  // of every size that it has

  void OnCreate() override {}  // it is registered with its hero
  void OnDestroying() override;

 private:
  static float KeyOf(float scale);

  Ref<game::Hero> m_Hero;
  Ref<HumanoidRagdollPreset> ragdollPreset;
  std::shared_ptr<RigPreset> rigPreset;
  Map<float, std::shared_ptr<BodyParts>> ScaledBodies;
};

}  // namespace game
