/*
 * Checks how heroes look in a match: flashes, team colours, shaders behind walls, outlines, burns,
 * dust, sparks and glowing fists. Two heroes face each other, and ann is the local player's, so
 * many checks compare her with bob to show what is kept for the local hero or side. Hits and
 * events go in through the stage, and the tests read materials, particle systems and active
 * objects back. Where an effect fades, the waits are set to fall before and after its end.
 */
#include "BrawlStage.h"
#include "foundation/core/SceneTools.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/rig/Skin.h"
#include "match/net/InputState.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/visuals/FastShadowProjector.h"
#include "match/presentation/visuals/GameplayParticles.h"
#include "match/presentation/visuals/LocalTeamColorManager.h"
#include "match/presentation/visuals/LocalTeamGraphic.h"
#include "match/presentation/visuals/NetworkedVFX.h"
#include "match/presentation/visuals/PlayerParticles.h"
#include "match/presentation/visuals/PlayerSkinnedMesh.h"
#include "match/presentation/visuals/PlayerSkinnedMeshColorAnimator.h"

namespace game {
namespace {

struct LookTest : BrawlStage {
  LookTest() : BrawlStage(320, 180) {
    Join("bob");
    Run(0.5);
    ann = &AddHero("ann", 1, {-2, 0, 0}, 90);
    bob = &AddHero("bob", 2, {2, 0, 0}, -90);
    Run(0.5);
  }
  static PlayerSkinnedMesh& BodyOf(Hero* hero) { return *hero->Refs->playerSkinnedMesh; }
  static bool IsBlue(Color color) { return color.b > color.r; }

  Hero *ann, *bob;
};

TEST_F(LookTest, AHurtBodyFlashesAlone) {
  Hit("bob", "ann", DamageType::LeftPunch);
  Run(0.1);
  host.In([&] {
    // The colour depends on who is hurt: red for the local hero, white for the other one further
    // down. bob has struck but was not hit, so his body stays dark.
    EXPECT_EQ(BodyOf(ann).GetEmissionColor(), Color(255, 40, 40));
    EXPECT_EQ(BodyOf(bob).BodyMaterial().GetColor("_Emission"), Color::Black());
    ann->Character()->SetHealth(1000);  // healed: it goes on as it was
  });
  Hit("ann", "bob", DamageType::LeftPunch);
  Run(0.1);
  host.In([&] { EXPECT_EQ(BodyOf(bob).GetEmissionColor(), Color::White()); });
  // By now 0.4 seconds have passed since ann was hit and 0.3 since bob was, and both flashes must
  // be over.
  Run(0.2);
  host.In([&] {
    EXPECT_EQ(BodyOf(ann).GetEmissionColor(), Color::Black());
    EXPECT_EQ(BodyOf(bob).GetEmissionColor(), Color::Black());
  });
}

TEST_F(LookTest, TheLocalPlayersSideIsBlue) {
  host.In([&] {
    auto* flag = NewObject("Flag")->AddComponent<LocalTeamSwapScale>();
    // The scale tells which colour the flag took: 1 for blue, 2 for red.
    flag->trueBlue = true, flag->blue = Vector3(1), flag->red = Vector3(2);
    flag->Refresh();
    auto look = [&] {
      return std::tuple(IsBlue(BodyOf(ann).ClothingMaterial()->MainColor()),
                        IsBlue(BodyOf(bob).ClothingMaterial()->MainColor()), flag->GetTransform()->LocalScale().x);
    };
    EXPECT_EQ(look(), std::tuple(true, false, 1));
    // Colours follow the local player's side and not the team's number. With ann on team 2 both
    // heroes are blue and the flag of the first team turns red; once bob moves to team 1 he is red
    // and the flag stays so.
    ann->Character()->Data()->SetTeamID(2);
    EXPECT_EQ(look(), std::tuple(true, true, 2));
    bob->Character()->Data()->SetTeamID(1);
    EXPECT_EQ(look(), std::tuple(true, false, 2));
    EXPECT_TRUE(LocalTeamColorManager::Inst()->IsReversed);
  });
}

TEST_F(LookTest, OnlyTheLocalHeroShowsThroughWalls) {
  // A worn item has a renderer of its own, so it must change its shader along with the body.
  Ref<Renderer> hat = host.In([&] {
    Ref<SkinTarget> wearer = ann->Get<SkinTarget>();
    Skin::Spawn(wearer.Get(), {"s_viking_helmet"});
    return wearer->Applied[0]->elements[0]->Renderer();
  });
  auto shaders = [&] {
    return BodyOf(ann).BodyMaterial().shader->Name().Str() + " " + BodyOf(bob).ClothingMaterial()->shader->Name().Str();
  };
  Ref<Object> wall = host.In([] {
    Object* wall = NewObject("Wall");
    wall->SetLayer(Layers::Index("Environment"));
    wall->AddComponent<BoxCollider>()->size = {20, 4, 0.2f};
    // The wall is 20 wide and reaches from the floor to a height of 4, so it hides both heroes.
    // That bob keeps his plain shader is therefore not for want of a wall.
    wall->GetTransform()->SetPosition(kMiddle + Vector3(0, 2, -1));
    return Ref(wall);
  });
  Run(0.2);
  host.In([&] {
    EXPECT_EQ(shaders(), "CharacterSilhouette Clothing");
    EXPECT_EQ(hat->Materials()[0]->shader->Name(), "ClothingSilhouette");
    // An override wins over the silhouette. The wall goes while it is in force, so lifting it must
    // bring the shader that is due now and not the silhouette it once replaced.
    BodyOf(ann).OverrideBodyShader(Resources::Load<Shader>("Shaders/CharacterDissolve"));
    DestroyNow(wall);
  });
  Run(0.2);
  host.In([&] {
    EXPECT_EQ(shaders(), "CharacterDissolve Clothing");
    BodyOf(ann).OverrideBodyShader(nullptr);
    EXPECT_EQ(shaders(), "Character Clothing");
    EXPECT_EQ(hat->Materials()[0]->shader->Name(), "Clothing");
  });
}

TEST_F(LookTest, TheKillCamDrawsHeroesAsSketches) {
  host.In([&] {
    float width = BodyOf(ann).OutlineWidth();
    SuperCoolEffect& effect = *SuperCoolEffect::Inst();
    int plays = 0;
    Listener listener = SuperCoolEffect::OnPlay->Add([&] { ++plays; });
    effect.SetIsPlaying(true);
    // A repeated call with the same value must do nothing, so OnPlay is counted once.
    effect.SetIsPlaying(true);
    EXPECT_EQ(plays, 1);
    EXPECT_TRUE(BodyOf(bob).UseSketch());
    EXPECT_EQ(BodyOf(bob).BodyMaterial().GetFloat("_OutlineWidth"), width + 0.5f);
    // With a width of 1 the sketch draws 1.5. Setting 3 meanwhile must leave 3 when the effect
    // ends, not the 1 from before it began.
    BodyOf(bob).SetOutlineWidth(width += 2);  // a power's outline outlasts it
    effect.SetIsPlaying(false);
    EXPECT_FALSE(BodyOf(bob).UseSketch());
    EXPECT_EQ(BodyOf(bob).ClothingMaterial()->GetFloat("_OutlineWidth"), width);
    SuperCoolEffect::OnPlay->Remove(listener);
  });
}

TEST_F(LookTest, FireDarkensABodyForAWhile) {
  auto tint = [&] { return host.In([&] { return BodyOf(ann).BodyMaterial().MainColor().r; }); };
  float usual = tint();
  Hit("bob", "ann", DamageType::Fire);
  Run(1);
  float burned = tint();
  EXPECT_LT(burned, usual * 0.5f);
  Hit("bob", "ann", DamageType::Fire);  // burns on
  // This is 2.9 seconds after the first fire but 1.9 after the second, which must have started the
  // time anew. One second later the burn is over. The tint equals the first burn exactly, so a
  // second fire does not darken a body twice.
  Run(1.9);
  EXPECT_EQ(tint(), burned);
  Run(1);
  EXPECT_EQ(tint(), usual);
}

// Its shadow tells a hero that it has left the ground.
TEST_F(LookTest, JumpsAreNoticedAndARestingBodyRaisesNoDust) {
  // Collects the events in order. A question mark would mean that a hero other than the local one
  // was reported.
  std::string story;
  host.In([&] {
    PlayerParticles::OnJumpedStart->Add([&](PlayerParticles* hero) { story += hero->IsLocal() ? "up " : "? "; });
    PlayerParticles::OnJumpEnd->Add([&](PlayerParticles* hero) { story += hero->IsLocal() ? "down " : "? "; });
  });
  auto dust = [&] { return host.In([&] { return Tools::FindChild<ParticleSystem>(ann, {"Turn"})->IsPlaying(); }); };
  // Looks twenty times over two seconds, so that a short puff from a resting body is not missed.
  for (int i = 0; i < 20; ++i) {
    Run(0.1);
    EXPECT_FALSE(dust());
  }
  host.In([&] { ann->Input->Jump.Set(true); });
  Run(0.1);
  host.In([&] { ann->Input->Jump.Set(false); });
  Run(1.5);
  EXPECT_EQ(story, "up down ");
  host.In([&] { ann->Input->Horizontal = 1; });
  Run(0.5);
  EXPECT_TRUE(dust());
}

TEST_F(LookTest, SparksShowWhoStrikesAndAreUsedAgain) {
  // Counts the particle systems by name whether they are playing or not, so idle ones kept for
  // later use are included.
  auto sparks = [&](const char* name) {
    return host.In([&] {
      int count = 0;
      for (const auto& effect : Scenes::FindAll<ParticleSystem>()) count += effect->Name() == name;
      return count;
    });
  };
  // With a second between rounds one blue effect serves all three. The two headbutts below come at
  // once, so each needs its own, and they are red because bob strikes.
  for (int i = 0; i < 3; ++i) {
    Hit("ann", "bob", DamageType::LeftPunch);
    Hit("ann", "bob", DamageType::Magic);
    Run(1);
  }
  EXPECT_EQ(sparks("BlueHit"), 1);
  EXPECT_EQ(sparks("RedHit"), 0);
  for (int i = 0; i < 2; ++i) Hit("bob", "ann", DamageType::Headbutt);
  EXPECT_EQ(sparks("RedHit"), 2);
}

TEST_F(LookTest, EverybodySeesADrawnFist) {
  host.In([&] {
    // Gives the left fist first and the right one second.
    auto glows = [&](Hero* hero) {
      return std::pair(Tools::FindChild<Transform>(hero, {"left_power_punch"})->GetObject()->IsActive(),
                       Tools::FindChild<Transform>(hero, {"right_power_punch"})->GetObject()->IsActive());
    };
    for (Hero* hero : {ann, bob}) {
      NetworkedVFX::OnPowerPunchChange->Raise(hero, true, Side::Right);
      EXPECT_EQ(glows(hero), std::pair(false, true));
    }
    // The blow puts out the striker's glow alone. bob keeps his until he loses consciousness.
    Hit("ann", "bob", DamageType::RightPunch);
    EXPECT_EQ(glows(ann), std::pair(false, false)) << "it has struck";
    EXPECT_EQ(glows(bob), std::pair(false, true));
    bob->Character()->SetHealthState(HealthState::Unconscious);
    EXPECT_EQ(glows(bob), std::pair(false, false));
  });
}

}  // namespace
}  // namespace game
