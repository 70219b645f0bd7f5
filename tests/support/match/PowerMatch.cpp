/*
 * Puts ann and bob on the roof, each with a hero, and gives tests the means to play, compare and
 * film them. Begin sets up the peers for the chosen Stage, lends powers, fills in bots for missing
 * players and ends in Respawn, which sets `ann` and `bob` on the host. Afterwards input goes
 * either straight into a hero's buttons on the host or through fingers on ann's HUD. Each action
 * enters the world of the peer concerned, and time passes only through Frame and Run. Film
 * collects pictures in m_Shots and SaveFilm joins them into one.
 */
#include "support/match/PowerMatch.h"

#include "engine/audio/AudioSource.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/UiRect.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Window.h"
#include "engine/graphics/rig/VirtualCamera.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "foundation/core/Prefabs.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/AimDriver.h"
#include "match/hero/BodyParts.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/WalkAction.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/power/Superpower.h"
#include "match/hero/rig/HeroTransformSyncher.h"
#include "match/net/NetworkSceneObject.h"
#include "match/players/Players.h"
#include "match/powers/bomber/BomberBomb.h"
#include "match/powers/planted/PlantedObject.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/GameplayUI.h"
#include "match/presentation/visuals/PlayerSkinnedMesh.h"
#include "match/rules/modes/brawl/BrawlPointObject.h"
#include "match/session/PracticeRoomManager.h"
#include "models/HeroConfig.h"
#include "online/TesselManager.h"
#include "support/PictureWorld.h"
#include "support/match/HeroStage.h"
#include "ui/core/UIElement.h"

namespace game {

namespace {

constexpr int kWidth = 640, kHeight = 400, kInRow = 3;

Vector2 PlaceOf(const std::string& control) {
  // Corners 0 and 2 lie opposite each other, so half their sum is the control's middle.
  auto corners =
      GameUI::Inst()->GetTransform()->FindChild("Fight/Hud/Controls/" + control)->Get<UiRect>()->WorldCorners();
  return Vector2((corners[0] + corners[2]) / 2);
}

// Bombs and what was planted stay for their next use. That leaves no trace while nobody can see or touch them.
bool IsPutAway(Component& part) {
  Ref<BomberBomb> bomb = part.Get<BomberBomb>();
  Ref<IPlanted> planted = part.Get<IPlanted>();
  // Anything that is neither an idle bomb nor an idle planted object counts as a trace.
  if (!(bomb && bomb->State() == BomberBomb::BombState::Idle) && !(planted && !planted->IsBusy())) return false;
  auto isOn = [](const auto& component) { return component->IsActiveAndEnabled(); };
  // The server looks for colliders that could be touched, a mere client for renderers that could
  // be seen.
  return net::NetworkServer::IsActive() ? std::ranges::none_of(part.GetAllInChildren<Collider>(), isOn)
                                        : std::ranges::none_of(part.GetAllInChildren<Renderer>(), isOn);
}

// A hand keeps its joint for its next grab.
bool IsIdleGrip(const Joint& joint) {
  Ref<BodyPartController> part = joint.Get<BodyPartController>();
  return part && part->grabCheck && !joint.IsHolding();
}

}  // namespace

// ---- The stage

void PowerMatch::Adapt(GameModeSettings& rules) {
  // The base goes first, since the lines below add to its rules.
  RoofMatch::Adapt(rules);
  rules.maxWaitTimeElapsedAction = InvalidMatchAction::KillServer;  // no bots come
  rules.minRequiredPlayersPerTeam = 100;
}

PowerMatch::Peer& PowerMatch::AddPlayer(const Text& playerId, const Text& heroId, bool watches) {
  Peer& client = Join(playerId, heroId);
  // A watching client has no window here, so it must be told that it is not headless.
  client.In([&] { net::NetworkServer::OverrideHeadlessValue(!watches); });
  return client;
}

void PowerMatch::Begin(const Text& heroId, Stage stage, float distance, const char* properties) {
  m_Stage = stage;
  m_Distance = distance;
  const Text bobsHero = armedOpponent.heroId ? armedOpponent.heroId : "h_wolf";
  // A hosting ann starts without a scene, because her window has to be open before the arena
  // loads.
  host = &AddPeer(stage == Hosted ? Text("") : arena);
  if (stage == Hosted)
    (annsPeer = host)->In([&] {  // the window first: who sees nothing has nothing to show
      EXPECT_TRUE(Window::Open({.width = kWidth, .height = kHeight, .isHidden = true}));
      // Nothing is painted until Film lifts this for single frames.
      Painter::Current->isBlind = true;
      SecurePlayerPrefs::SetString("selected_character", heroId);
      // Loading the arena would otherwise take the manager away with the scene it came from.
      KeepAcrossScenes(host->manager->GetObject());
      Scenes::Load(arena);
      // Start reads the arena's SceneData, so the load gets a frame first.
      host->world.Frame();
    });
  Start(*host, stage == Hosted ? "ann" : "");
  if (stage == Dedicated || stage == Watched) {
    // Ann's client counts as headless in Watched only; bob's watches in both stages.
    annsPeer = &AddPlayer("ann", heroId, stage == Dedicated);
    bobsPeer = &AddPlayer("bob", bobsHero, true);
  }
  Run(0.3);
  // Each peer has its own configs, so each gets the change. When ann hosts, it is made twice in
  // the same world, with the same result.
  for (Peer* peer : {host, annsPeer, bobsPeer})
    if (peer) peer->In([&] { LendPower(heroId); });
  host->In([&] {
    if (!ModeManagerBase::HasInstance()) GameplayManager::Inst()->StartDefaultMode();
    for (NetworkSceneObject& prop : *NetworkSceneObject::Spawned) prop.SetActivity(false);
    // A null tuning keeps the catalogue's properties. If both play the same hero, bob's come
    // second and hold for both.
    for (const auto& [kind, tuning] : {std::pair(heroId, properties), {bobsHero, armedOpponent.properties}})
      if (tuning) SuperpowerConfig::Get(kind, 0)->data.Set("properties", Text(tuning));
    // Whoever has no record by now gets a bot's: both in Bare, bob in Hosted.
    for (const auto& [id, kind] : {std::pair<Text, Text>("ann", heroId), {"bob", bobsHero}})
      if (!PlayerData::FindById(id)) GameplayManager::Inst()->SpawnAIData(id, "", kind, 0, 0);
  });
  Run(0.1);
  Respawn();
  // The other stages have no HUD to touch.
  if (stage != Hosted && stage != Dedicated) return;
  annsPeer->In([] {
    GameUI::Inst()->gameplayUI->uiElement->Show();
    GameUI::Inst()->gameplayUI->ShowGameplayUI();
  });
  Run(0.2);
}

void PowerMatch::LendPower(const Text& heroId) {
  // Without a powerId the hero keeps its own power.
  if (!powerId) return;
  if (Shared<SuperpowerConfig> config = SuperpowerConfig::Get(heroId, 0)) config->id = powerId;  // clients have none
}

Hero& PowerMatch::Spawn(const Text& playerId, uint8_t team, Vector3 place, float turn) {
  PlayerData& record = *PlayerData::FindById(playerId);
  // A bot's controller would otherwise steer the hero away from where the test put it.
  if (Ref<AI_Controller> bot = record.Get<AI_Controller>()) bot->disableUntil = 1e9;
  if (Ref<NetworkCharacter> former = record.Character()) former->NetworkDestroy();
  record.SetTeamID(team);
  // Chance must not change the damage that a test expects.
  record.HeroConfig->critChance = {0, 0};
  // Inactive until the controller and both flags are set, so that the hero wakes up with them.
  NetworkCharacter* character =
      CloneInactive(Prefabs::GetCharacter<NetworkCharacter>(record.HeroId()), kMiddle + place, Euler(0, turn, 0));
  character->SetControllerID(record.ControllerID());
  // Only ann listens to the network, and not even she in Watched, where the test writes her Input
  // on the host.
  character->IgnoreNetworkInput = playerId != "ann" || m_Stage == Watched;
  // Bob gets a power only if armedOpponent names a hero; others stand without one.
  character->Hero()->SpawnSuperpower = playerId == "ann" || (playerId == "bob" && armedOpponent.heroId);
  character->GetObject()->SetActive(true);
  character->SetControllerEnabled(true);
  net::NetworkServer::Spawn(character->GetObject());
  return *character->Hero();
}

// An unknown id becomes a bot first and has 0.1 s to settle before its hero comes. For a known
// player, heroId is ignored and the record's own hero is used. The reference is to the hero on the
// host.
Hero& PowerMatch::AddHero(const Text& playerId, uint8_t team, Vector3 place, float turn, const Text& heroId) {
  host->In([&] {
    if (!PlayerData::FindById(playerId)) GameplayManager::Inst()->SpawnAIData(playerId, "", heroId, 0, 0);
  });
  Run(0.1);
  Hero& hero = host->In([&]() -> Hero& { return Spawn(playerId, team, place, turn); });
  Run(0.2);
  return hero;
}

PowerMatch::Peer& PowerMatch::JoinLate(uint8_t team) {
  Peer& late = AddPlayer("cat", "h_wolf", true);
  // Her own client must know her record and be ready before the host gives her a team.
  EXPECT_TRUE(RunUntil([&] { return Record(late, "cat") && Record(late, "cat")->IsReady(); }, 1));
  host->In([&] { PlayerData::FindById("cat")->SetTeamID(team); });
  Run(0.2);
  return late;
}

void PowerMatch::AddWall(Vector3 place, Vector3 size) {
  // AddGround wants the middle of the upper side, so half the height is added: a wall 2 high with
  // its middle at y = 1 has its top at y = 2.
  host->In([&] { HeroStage::AddGround(kMiddle + place + Vector3(0, size.y / 2, 0), size); });
}

void PowerMatch::Respawn() {
  host->In([] {
    for (const char* id : {"ann", "bob"})
      if (Ref<NetworkCharacter> former = PlayerData::FindById(id)->Character()) former->NetworkDestroy();
  });
  // The old heroes get a frame to disappear before new ones take their places.
  Frame();
  host->In([&] {
    // Turned by 90 and -90 degrees, the two face each other along x.
    ann = &Spawn("ann", 1, {}, 90);
    bob = &Spawn("bob", 2, {m_Distance, 0, 0}, -90);
    ann->Status->SetEnergy(100);
  });
  // The power needs this time to start; the check below stops a test whose power did not.
  Run(0.4);
  ASSERT_TRUE(ann->Status->superpower && ann->Status->superpower->IsReady) << "her power has started";
}

Ref<Hero> PowerMatch::On(Peer& peer, const Ref<Hero>& hero) {
  // The net id is the same on each peer, while the object behind it is not. The result is null
  // where the character has not arrived or is gone already.
  uint32_t id = hero->Character()->NetId();
  return peer.In([&] {
    Ref<NetworkCharacter> character = NetworkCharacter::Find(id);
    return character ? character->Hero() : nullptr;
  });
}

// ---- What happens on it

void PowerMatch::Set(DigitalState& button, bool isDown) {
  host->In([&] { button.Set(isDown); });
}

void PowerMatch::Press(DigitalState& button, double seconds) {
  Set(button, true);
  Run(seconds);
  Set(button, false);
}

void PowerMatch::Touch(const char* button, bool isDown) {
  // The first letter serves as the finger's number, so "Super" and "Jump" can be held together.
  // The stick has finger 1.
  int finger = button[0];
  annsPeer->In([&] { isDown ? Input::Press(finger, PlaceOf(button)) : Input::Release(finger); });
}

void PowerMatch::Tap(const char* button) {
  for (bool isDown : {true, false}) {
    Touch(button, isDown);
    Run(0.06);
  }
}

void PowerMatch::Steer(Vector2 way) {
  annsPeer->In([&] {
    // Lifting the finger first makes each way count from the stick's middle and not from the last
    // one.
    Input::Release(1);
    if (way == Vector2()) return;
    Input::Press(1, PlaceOf("Stick"));
    // A way of {1, 0} drags the finger 100 to the right.
    Input::MoveTo(1, PlaceOf("Stick") + way * 100);
  });
}

bool PowerMatch::RunUntil(const std::function<bool()>& isSo, double atMost) {
  // A condition that holds already costs no frame. It is asked once more after the last frame, so
  // that one's effect counts too.
  for (double time = 0; time < atMost; time += kStep) {
    if (isSo()) return true;
    Frame();
  }
  return isSo();
}

void PowerMatch::KnockOut(const Ref<Hero>& hero) {
  host->In([&] { hero->Status->KnockOut(DamageInfo::Create({}, DamageType::KnockOutCollider)); });
}

void PowerMatch::Kill(const Ref<Hero>& hero) {
  host->In([&] { hero->Status->Kill(DamageInfo::Create({}, DamageType::DeadlyCollider)); });
}

void PowerMatch::Revive(const Ref<Hero>& hero) {
  host->In([&] { hero->Status->SetHealth(hero->Status->maxHealth); });
}

std::string PowerMatch::TracesOn(Hero& hero) {
  PlayerData& record = *hero.Character()->Data();
  // The scale is rounded to whole percents, so a remainder such as 1.004 still reads 100 and does
  // not spoil a comparison.
  Text text = Format("{0}: attack {1} drawn {2}", record.PlayerID(), record.AttackMultipliers.Value(),
                     std::round(hero.Syncher()->Scale() * 100));
  // An inactive hero leaves these factors out, so texts compare well only when taken in the same
  // state.
  if (hero.IsActive())
    text += Format(" body {0} speed {1} stunned {2} earns {3} ignored {4} kinematic {5}", hero.Body->scale,
                   hero.Movement->walking->WalkSpeedMultiplier.Value(), hero.Movement->disableUntil > Clock::Now(),
                   hero.Status->collectEnergy, AimDriver::IgnoredHeroes->Contains(&hero),
                   hero.Body->Pelvis.rigid->IsKinematic());
  if (Ref<PlayerSkinnedMesh> mesh = hero.Refs->playerSkinnedMesh)
    text += Format(" shown {0} outline {1} {2} opacity {3}", mesh->Renderer().IsEnabled(), mesh->OutlineWidth(),
                   mesh->OutlineColor().r, mesh->BodyMaterial().MainColor().a);
  return text.Str() + "\n";
}

std::string PowerMatch::Traces(Peer& peer) {
  return peer.In([] {
    int bodies = 0, joints = 0, endless = 0;
    // Sorted, so the order of spawning does not matter, yet two objects of the same name still
    // give two lines.
    std::multiset<std::string> shared;
    for (const auto& [id, identity] : *net::NetworkIdentity::Spawned)
      if (identity && !IsPutAway(*identity) && !identity->Get<BrawlPointObject>())  // those are the mode's
        shared.insert("shared " + identity->Name().Str() + "\n");
    for (const Ref<RigidBody>& body : Scenes::FindAll<RigidBody>()) bodies += !IsPutAway(*body);
    for (const Ref<Joint>& joint : Scenes::FindAll<Joint>()) joints += !IsIdleGrip(*joint);
    for (const Ref<AudioSource>& source : Scenes::FindAll<AudioSource>())
      endless += source->Loop() && source->IsPlaying() && source->mixerGroup != "Music Volume";
    // A set, unlike the one above, merges equal lines: several heroes without a record show as
    // one.
    std::set<std::string> heroes;
    for (Hero& hero : *Hero::Spawned) heroes.insert(hero.Character()->Data() ? TracesOn(hero) : "nobody's hero\n");
    std::string text = Format("bodies {0} joints {1} endless sounds {2}\n", bodies, joints, endless).Str();
    for (const std::string& name : shared) text += name;
    for (const std::string& hero : heroes) text += hero;
    return text;
  });
}

// ---- Pictures

void PowerMatch::Film(int pictures, double interval) {
  for (int i = 0; i < pictures; ++i) {
    // One step less, because the drawn frame below is a step too: pictures lie exactly one
    // interval apart.
    Run(interval - kStep);
    host->In([&] {
      Vector3 centre = ann && bob ? (ann->BreastPosition() + bob->BreastPosition()) / 2 : kMiddle;
      float apart = ann && bob ? Distance(ann->BreastPosition(), bob->BreastPosition()) : 0;
      centre += Vector3(0.2f, 0.1f, 0);  // clear of the buttons
      // The rig would move the camera back to its own view.
      if (Ref<VirtualCamera> rig = Scenes::Find<VirtualCamera>()) rig->SetEnabled(false);
      Camera& camera = *Camera::MainOrAny();
      camera.fieldOfView = 30;
      // The direction is about 1 long, so the factor is the distance: heroes 3 apart are filmed
      // from 9, the default, and heroes 5 apart from 13.
      camera.GetTransform()->SetPosition(centre + Vector3(0, 0.55f, -0.83f) * std::max(filmDistance, 2.6f * apart));
      camera.GetTransform()->LookAt(centre);
      Painter::Current->isBlind = false;
    });
    Frame();
    host->In([&] {
      m_Shots.push_back(Screen::Capture());
      Painter::Current->isBlind = true;
    });
  }
}

void PowerMatch::SaveFilm(const std::string& name) {
  // Rounded up: 7 pictures need (7 + 2) / 3 = 3 rows.
  int count = int(m_Shots.size()), rows = (count + kInRow - 1) / kInRow;
  Picture strip(kInRow * kWidth, rows * kHeight);
  // The first row gets the highest y: of 3 rows, picture 0 goes into row 2 and picture 6 into row
  // 0. Each line of a picture is copied as a whole.
  for (int i = 0; i < count; ++i)
    for (int y = 0; y < kHeight; ++y)
      std::copy_n(&m_Shots[size_t(i)].At(0, y), kWidth,
                  &strip.At(i % kInRow * kWidth, (rows - 1 - i / kInRow) * kHeight + y));
  PictureWorld::Save("power-" + name, strip);
}

}  // namespace game
