/*
 * Plays a short fight between a panda and a shark and saves a picture of each stage: standing,
 * hit, hurt, running, jumping and hidden. The test itself compares nothing; the pictures are there
 * to be looked at. The short runs before each Save choose the moment that is caught.
 */
#include "BrawlStage.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/InputState.h"
#include "match/presentation/visuals/PlayerParticles.h"

namespace game {
namespace {

// What a player sees of a fight: build/pictures/brawl-*.png.
struct BrawlPictureTest : BrawlStage {};

TEST_F(BrawlPictureTest, AHitLooksLikeOne) {
  Join("bob", "h_shark");
  Run(0.5);
  Hero& panda = AddHero("ann", 1, {-0.45f, 0, 0}, 90);
  Hero& shark = AddHero("bob", 2, {0.45f, 0, 0}, -90, "h_shark");
  Run(1.2);
  Save("brawl-standing");
  Hit("ann", "bob", DamageType::RightPunch);
  Run(0.06);
  Save("brawl-hit");
  Run(0.8);
  Hit("bob", "ann", DamageType::LeftKick, DamageFlags::Critical);
  Run(0.06);
  Save("brawl-hurt");
  host.In([&] {
    panda.Input->Horizontal = -1;
    panda.Input->Vertical = 0.5f;
    // Hit only lowers health and raises the damage event, so the knockout is staged by hand: first
    // the state, then the event for those who listen.
    shark.Character()->SetHealthState(HealthState::Unconscious);
    ModeEventsBase::OnPlayerKnockedOut->Raise({nullptr, shark.Character()->Data(), DamageType::LeftPunch});
  });
  Run(0.5);
  host.In([&] { panda.Input->Vertical = -1; });
  Run(0.3);
  Save("brawl-run");
  host.In([&] { panda.Input->Jump.Set(true); });
  Run(0.14);
  Save("brawl-jump");
  host.In([&] {
    panda.Input->Jump.Set(false);
    panda.Input->Horizontal = panda.Input->Vertical = 0;
    Object* wall = NewObject("Wall");
    wall->SetLayer(Layers::Index("Environment"));
    wall->AddComponent<MeshRenderer>()->mesh = Resources::Load<Mesh>("Meshes/Gallery/Wall");
    wall->AddComponent<BoxCollider>()->size = {3, 3, 0.2f};
    // Stands 1 m from the panda's pelvis towards -z, for the picture of a hidden hero.
    wall->GetTransform()->SetPosition(panda.Body->Pelvis.Position() + Vector3(0, -0.4f, -1));
  });
  Run(1);
  Save("brawl-hidden");
}

}  // namespace
}  // namespace game
