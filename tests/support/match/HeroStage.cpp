/*
 * Lays a floor and heroes into the current world without a match, and records how far their bodies
 * bend and come apart while a test steers them. AddHero fills m_Heroes, and Measure, which the
 * constructor hooks to Frame::OnStepped, goes through that list and widens the public extremes.
 * They keep growing until Forget resets them, so a test calls it before the part it wants to
 * judge.
 */
#include "support/match/HeroStage.h"

#include "engine/world/Frame.h"
#include "foundation/core/Prefabs.h"

namespace game {

REGISTER(TeamCharacter);

HeroStage::HeroStage() {
  *Hero::IsSimulatedOffline = true;
  // The floor's upper side lies at y = 0: with a thickness of 2 its middle goes to y = -1.
  AddGround({}, {200, 2, 200});
  // Sets straightestKnee to 90. From 0, a minimum could show nothing but bends below 0.
  Forget();
  Frame::OnStepped->Add(this, &HeroStage::Measure);
}

BoxCollider* HeroStage::AddGround(Vector3 top, Vector3 size, Vector3 rotation) {
  auto* box = NewObject("Ground")->AddComponent<BoxCollider>();
  box->GetObject()->SetLayer(Layers::Index("Environment"));
  box->size = size;
  // The step down follows the box's own up, not the world's, so that `top` stays the middle of a
  // tilted upper side.
  box->GetTransform()->SetPose(top - Euler(rotation) * Vector3(0, size.y / 2, 0), Euler(rotation));
  return box;
}

Hero& HeroStage::AddHero(Vector3 position, float turn, const Text& id, uint8_t team) {
  // Inactive, so that the character can be swapped and get its team before the hero wakes.
  Hero* hero = CloneInactive(Prefabs::GetCharacter<Hero>(id), position, Euler(0, turn, 0));
  // Gone at once, since TeamCharacter is a NetworkCharacter too and a lookup by that type could
  // otherwise find the old one.
  DestroyNow(Ref<Component>(hero->Get<NetworkCharacter>()));
  hero->GetObject()->AddComponent<TeamCharacter>()->team = team;
  hero->GetObject()->SetActive(true);
  m_Heroes.push_back(hero);
  return *hero;
}

void HeroStage::Stick(Hero& hero, float x, float z) {
  hero.Input->Horizontal = x;
  hero.Input->Vertical = z;
}

Vector3 HeroStage::Velocity(Hero& hero) {
  Vector3 momentum;
  float mass = 0;
  // Weighted by mass, so that a fast hand counts for less than a slow trunk.
  for (BodyPart* part : hero.Body->All) {
    momentum += part->rigid->Velocity() * part->rigid->mass;
    mass += part->rigid->mass;
  }
  return momentum / mass;
}

float HeroStage::Lean(Hero& hero) { return Angle(hero.Body->Breast.trans->Up(), Vector3::Up()); }

float HeroStage::Facing(Hero& hero, Vector3 way) {
  Vector3 front = hero.Body->Breast.trans->Forward();
  return Angle(Vector3(front.x, 0, front.z), way);
}

bool HeroStage::IsUpright(Hero& hero) { return Lean(hero) < 45 && hero.Body->Head.Position().y - At(hero).y > 0.25f; }

void HeroStage::Measure() {
  for (const Ref<Hero>& hero : m_Heroes) {
    if (!hero || !hero->IsActive()) continue;
    BodyParts& body = *hero->Body;
    for (auto [femur, knee] : {std::pair(&body.LeftFemur, &body.LeftKnee), {&body.RightFemur, &body.RightKnee}}) {
      Vector3 right = -femur->trans->Right();  // its bone hangs upside down
      float bend = SignedAngle(femur->trans->Up(), knee->trans->Up(), right);
      // A knee bent the wrong way gives a negative angle, which shows up here.
      straightestKnee = std::min(straightestKnee, bend);
      mostBentKnee = std::max(mostBentKnee, bend);
    }
    for (auto [part, parent, length] :
         std::initializer_list<std::tuple<BodyPart*, BodyPart*, float>>{{&body.LeftHand, &body.LeftArm, 0.2f},
                                                                        {&body.RightHand, &body.RightArm, 0.2f},
                                                                        {&body.LeftFoot, &body.LeftKnee, 0.2226f},
                                                                        {&body.Head, &body.Breast, 0.235f}})
      widestGap = std::max(widestGap, Distance(part->Position(), parent->trans->ToWorld({0, length, 0})));
  }
}

}  // namespace game
