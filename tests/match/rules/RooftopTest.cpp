/*
 * Hosts whole matches on the rooftop scene and checks where heroes stand, how lost points scatter,
 * and whether the navigation mesh links the spawn points to both decks. The first two tests host a
 * match, let it run for 3 seconds and save pictures beside their checks. The last one needs no
 * match: it queries the mesh and the spawn points straight from the loaded scene.
 */
#include "engine/graphics/Camera.h"
#include "engine/navigation/Navigation.h"
#include "match/HomeMatch.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/net/NetworkSpawnPoint.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/rules/GameMode.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/SceneData.h"
#include "match/rules/modes/brawl/BrawlPointObject.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"

namespace game {
namespace {

struct RooftopTest : HomeMatch {
  RooftopTest() : HomeMatch(1280, 720) {}
};

// build/pictures/rooftop.png
TEST_F(RooftopTest, HostsAMatch) {
  Host();
  Run(3);
  Save("rooftop");
  EXPECT_EQ(ModeManagerBase::Inst()->MatchStatus(), MatchStatus::Active);
  ASSERT_EQ(Hero::Spawned->Count(), 6);
  for (Hero& hero : *Hero::Spawned) {
    // The pelvis is measured, not the feet: a height between 0.4 and 0.7 means upright, neither
    // lying nor fallen off the roof.
    Vector3 place = hero.Body->Pelvis.Position();
    EXPECT_NEAR(place.y, 0.55, 0.15) << "it stands";
    EXPECT_TRUE(VolumeExtension::IsInside(SceneData::Inst()->Settings()->walkable, place));
    uint8_t team = hero.Character()->TeamID();
    // Team 1 belongs on the negative side of x, team 2 on the other.
    EXPECT_EQ(place.x < 0 ? 1 : 2, team);
  }
}

// Somebody has lost seven points: build/pictures/points-*.png.
TEST_F(RooftopTest, IsStrewnWithPoints) {
  GameModeSettings& rules = *SceneData::Inst()->GetStartMode()->Settings();
  // The durations are cut before hosting, so that the 3 seconds below aren't spent on intros.
  rules.modeIntroDuration = rules.teamIntroDuration = 0;
  Host();
  Run(3);
  PlayerData &ann = *PlayerData::FindById("ann"), &bot = *PlayerData::FindById("0");
  ann.SetScore(7);
  // The kill is announced by hand, without a fight; the listeners then scatter as many points as
  // ann's score, here 7.
  ModeEventsBase::Instance()->RaiseOnPlayerKilled({&bot, &ann, DamageType::RightPunch});
  Run(0.3);
  Save("points-flying");
  Run(0.9);
  Save("points-lying");
  EXPECT_EQ(BrawlPointObject::ActivePoints->Count(), 7);
}

TEST_F(RooftopTest, CanBeWalked) {
  Vector3 west(-7.1f, 1, 4.4f), east(7.1f, 1, -4.4f);  // the decks
  for (NetworkSpawnPoint& point : *NetworkSpawnPoint::Spawned)
    for (Vector3 goal : {west, east}) {
      NavPath path;
      ASSERT_TRUE(Navigation::FindPath(point.GetTransform()->Position(), goal, -1, path));
      EXPECT_EQ(path.status, NavPath::Complete) << goal.x;
    }
  Vector3 onMesh;
  EXPECT_FALSE(Navigation::Nearest({0, 0, 0}, 1, -1, onMesh)) << "the shaft";
}

}  // namespace
}  // namespace game
