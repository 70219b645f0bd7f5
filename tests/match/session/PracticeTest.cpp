/*
 * Runs the practice room in a drawn world joined to a test network line, with ann as the local
 * player. The choices for the room are static values of `PracticeRoomManager`, so a test sets them
 * before `Enter` starts the scene and clones the session prefab. The tests then follow them into
 * ann's record and hero, watch what the room does with dummies and a crate, and leave by the exit
 * button.
 */
#include "engine/graphics/Painter.h"
#include "engine/world/Resources.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/power/Superpower.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/rules/modes/practice/PracticeModeManager.h"
#include "match/session/PracticeRoomManager.h"
#include "missions/MissionManager.h"
#include "models/SharedCatalog.h"
#include "models/ShippedData.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "support/PictureWorld.h"
#include "support/net/TestLine.h"
#include "ui/core/UIButton.h"

namespace game {
namespace {

struct PracticeTest : PictureWorld {
  net::TestLine line{1};

  PracticeTest() : PictureWorld(1280, 720) {
    line.Join(world);
    SharedCatalog::Update(ShippedData::Catalog());
    LocalPlayerInfo::SetPlayerID("ann");
    net::NetworkServer::OverrideHeadlessValue(false);
  }
  void Enter() {
    world.Start("PracticeRoom");
    Clone(Resources::Load<TesselManager>("Prefabs/Services/Session"));
  }
  // The cast result is dereferenced unchecked, so this may be called only while the practice mode
  // is the current mode manager.
  static PracticeModeManager& Mode() { return *dynamic_cast<PracticeModeManager*>(ModeManagerBase::Inst().Get()); }
};

// build/pictures/practice.png
TEST_F(PracticeTest, AHeroMeetsDummies) {
  *PracticeRoomManager::SelectedHero = "h_wolf";
  *PracticeRoomManager::SelectedSkins = {"s_top_hat"};
  *PracticeRoomManager::ExtraRagdollActions = {"double_jump"};
  Enter();
  Run(3);
  Save("practice");
  PlayerData& ann = *PlayerData::FindById("ann");
  EXPECT_EQ(ann.HeroId(), "h_wolf");
  EXPECT_EQ(ann.TeamID(), Team::BLUE);
  ASSERT_EQ(ann.skins.Count(), 1);
  EXPECT_EQ(ann.skins[0], "s_top_hat");
  EXPECT_TRUE(ann.ragdollActions.Contains("double_jump"));
  ASSERT_TRUE(ann.HasCharacter());
  EXPECT_TRUE(ann.Character()->Hero()->SpawnSuperpower);
  // The expected line is announced before the call that logs it. The second spawn must hand back
  // the character ann already has.
  ExpectLine("Can't spawn charatcer, Player already has one PlayerID : ann");
  EXPECT_TRUE(Mode().SpawnCharacter(&ann) == ann.Character());

  ASSERT_EQ(Hero::Spawned->Count(), 4);
  // Positions are kept per hero, so that after two more seconds each is measured against its own
  // start; ann, whom no one steers, must stand still as well.
  std::map<Hero*, Vector3> places;
  for (Hero& hero : *Hero::Spawned) places[&hero] = hero.Body->Pelvis.Position();
  Run(2);
  for (auto [hero, place] : places) {
    EXPECT_LT(Length(hero->Body->Pelvis.Position() - place), 0.2) << "nobody has told it to go";
    if (hero->Character()->IsAI()) EXPECT_EQ(hero->Character()->TeamID(), Team::RED);
    if (hero->Character()->IsAI()) EXPECT_FALSE(hero->SpawnSuperpower);
  }

  // The superpower is put together by hand. Owner and config have to be in place before
  // `OnInitialized` is raised, because listeners receive the object as it is at that moment.
  auto* rage = Add<Superpower>();
  rage->SetCharacterNetId(ann.Character()->NetId());
  rage->Config = Shared<SuperpowerConfig>::Make();
  rage->Config->id = "rage";
  Superpower::OnInitialized->Raise(rage);
  // The count includes ann, so 2 means one friend.
  EXPECT_EQ(Teams::GetTeam(Team::BLUE)->Players.Count(), 2) << "a friend to share it with";
}

TEST_F(PracticeTest, ACrateThrownOverTheWallComesBack) {
  Enter();
  Painter::Current->isBlind = true;
  Run(1);
  Transform& crate = *Scenes::FindObject("Crate")->GetTransform();
  // Taken after a second of running, so that home is where the crate has come to rest and not
  // where the scene file put it.
  const Vector3 home = crate.Position();
  crate.SetPosition({0, 1, -9});
  Run(3);
  EXPECT_LT(Length(crate.Position() - home), 0.5f);
}

TEST_F(PracticeTest, ItsExitLeadsToTheMenu) {
  // The callback appends, so the comparison below also proves that it ran once: a second call
  // would give "MainMenuMainMenu".
  std::string story;
  *PracticeRoomManager::SelectedSkins = {"s_top_hat"};
  *PracticeRoomManager::ExtraRagdollActions = {"double_jump"};
  *PracticeRoomManager::onPracticeFinished = [&] { story += Scenes::ActiveName().Str(); };
  Enter();
  Run(2);
  EXPECT_TRUE(GD::IDs::HERO_IDS.Contains(PlayerData::FindById("ann")->HeroId())) << "any hero";
  Ref<Object> missions = NewObject("Missions");  // the menu counts on the account's
  // The exit loads another scene, and an object that belongs to the practice scene would go with
  // it.
  KeepAcrossScenes(missions.Get());
  missions->AddComponent<MissionManager>();
  PracticeRoomManager::Inst()->practiceExitButton->Press();
  Run(0.5);
  EXPECT_EQ(story, "MainMenu");
  EXPECT_FALSE(net::NetworkServer::IsActive());
  // Leaving empties the chosen hero and the extra actions, while the chosen skins remain.
  EXPECT_TRUE(PracticeRoomManager::SelectedHero->IsEmpty());
  EXPECT_TRUE(PracticeRoomManager::ExtraRagdollActions->IsEmpty());
  EXPECT_EQ(PracticeRoomManager::SelectedSkins->Count(), 1);
}

}  // namespace
}  // namespace game
