/*
 * Checks who still sees h_chameleon after she vanishes, and what hitting, changing teams, a second
 * use and a slow connection do to that. Super switches the power on and, pressed again, off.
 * SeenBy turns one peer's view of her into a short text, so that a single comparison covers skin,
 * rim, shadow and status bars together.
 */
#include "match/powers/invisibility/Invisibility.h"

#include "EveryPower.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "match/hero/AimDriver.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/hud/status/PlayerStatusUI.h"
#include "match/presentation/visuals/FastShadowProjector.h"
#include "match/presentation/visuals/PlayerSkinnedMesh.h"

namespace game {
namespace {

// The limit lies just above the 0.35 that her own side sees, so it holds for friends and for
// opponents, who see 0.
bool HasFaded(Hero& user, Hero&) { return user.Refs->playerSkinnedMesh->BodyMaterial().MainColor().a < 0.36f; }

INSTANTIATE_TEST_SUITE_P(Invisibility, EveryPower,
                         testing::Values(PowerCase{.heroId = "h_chameleon", .shows = HasFaded}));

struct InvisibilityTest : PowerMatch {
  // Starts with the skin's alpha in percent and adds a word for each thing shown: "35 rim" is a
  // faint body with an outline but no shadow or bars. The hero is first looked up on that peer, as
  // each has its own.
  std::string SeenBy(Peer* peer) {
    Ref<Hero> hero = On(*peer, ann);
    return peer->In([&] {
      const HeroComponentReferences& refs = *hero->Refs;
      Material& body = refs.playerSkinnedMesh->BodyMaterial();
      std::string seen = std::to_string(std::lround(body.MainColor().a * 100));
      if (body.Has("_RimColor") && body.GetColor("_RimColor").a > 0.01f) seen += " rim";
      if (refs.shadow->IsEnabled()) seen += " shadow";
      if (refs.statusCanvas->IsEnabled()) seen += refs.statusUI->detailIcon->IsEnabled() ? " bars icon" : " bars";
      return seen;
    });
  }
};

TEST_F(InvisibilityTest, OnlyItsOwnSideSeesItUntilItHits) {
  Begin("h_chameleon", Dedicated);
  Tap("Super");
  EXPECT_TRUE(host->In([&] { return AimDriver::IgnoredHeroes->Contains(ann); }));
  Run(1.1);
  EXPECT_EQ(SeenBy(annsPeer), "35 rim shadow bars icon");
  EXPECT_EQ(SeenBy(bobsPeer), "0");

  // Her hit gives her away: bob now sees the faint body, though no shadow or bars, and her own
  // side loses the icon. It wears off again before the next look at bob's view.
  host->In([&] { bob->Status->AddDamage(DamageInfo::Create(ann, DamageType::LeftPunch, {}, 5)); });
  Run(0.8);
  EXPECT_EQ(SeenBy(annsPeer), "35 rim shadow bars");
  EXPECT_EQ(SeenBy(bobsPeer), "35 rim");
  bobsPeer->In([] { SuperCoolEffect::Inst()->Play(true, 0.2f, false, {}); });
  Run(0.7);
  EXPECT_EQ(SeenBy(bobsPeer), "0") << "also after a kill cam";

  // The change is made on the host only, and bob's client must follow it while the power is still
  // on.
  host->In([&] { Record(*host, "bob")->SetTeamID(1); });
  Run(0.5);
  EXPECT_TRUE(SeenBy(bobsPeer).starts_with("35")) << "a teammate";
  Tap("Super");
  Run(0.8);
  for (Peer* peer : {annsPeer, bobsPeer}) EXPECT_EQ(SeenBy(peer), "100 shadow bars");
  EXPECT_TRUE(host->In([&] { return AimDriver::IgnoredHeroes->IsEmpty(); }));
}

TEST_F(InvisibilityTest, WhoVanishesAgainJustAsHeIsVisibleStaysGone) {
  Begin("h_chameleon", Dedicated);
  // The delay lets ann's client and the host disagree for a moment about how visible she is.
  line.Way(annsPeer->world) = {.delay = 0.12f};
  Run(0.5);
  Tap("Super");
  Run(1.2);
  Tap("Super");
  Ref<Hero> seen = On(*annsPeer, ann);
  auto alpha = [&] { return annsPeer->In([&] { return PowerOf<Invisibility>(seen).Alpha(); }); };
  ASSERT_TRUE(RunUntil([&] { return alpha() > 0.05f; }, 1));
  // Nearly opaque in ann's own view: the third tap must fall into the very end of her return.
  ASSERT_TRUE(RunUntil([&] { return alpha() > 0.93f; }, 1));
  Tap("Super");
  Run(1.5);
  EXPECT_EQ(SeenBy(bobsPeer), "0");
}

TEST_F(InvisibilityTest, ChickensLoseSightOfIt) {
  using enum ChickenTarget::TargetType;
  Begin("h_chameleon");
  auto* fright = host->In([&] { return ann->GetObject()->AddComponent<HeroChickenTarget>(); });
  fright->targetType = WalkFrom;
  Press(ann->Input->Super);
  // The target is ignored only for an instant, then gets back the type it had been given.
  EXPECT_EQ(fright->targetType, Ignore);
  Run(0.04);
  EXPECT_EQ(fright->targetType, WalkFrom);
}

}  // namespace
}  // namespace game
