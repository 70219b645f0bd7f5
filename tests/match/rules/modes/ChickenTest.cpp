/*
 * Checks who gains and loses points when chickens enter or leave a pen, and how chickens walk,
 * flee and are fenced in. The host places the chickens and forges the record of who carried them,
 * then time runs so that the result reaches the client, where scores and events are read. Rules
 * about points use kinematic chickens that stay put, while those about behaviour use live ones.
 */
#include "Duel.h"
#include "engine/physics/RigidBody.h"
#include "match/hero/rig/HeroPhysicsScaler.h"
#include "match/rules/modes/chicken/ChickenArenaBase.h"
#include "match/rules/modes/chicken/ChickenController.h"
#include "match/rules/modes/chicken/ChickenModeEvents.h"
#include "match/rules/modes/chicken/ChickenObject.h"
#include "match/rules/modes/chicken/ChickenTarget.h"

namespace game {
namespace {

struct ChickenTest : Duel {
  // A spot outside the pen, so that a move from here to pen is an entry and the way back is an
  // exit.
  static constexpr Vector3 kFree{1, 0.4f, -4.5f};
  Vector3 pen;  // the blue one's middle, as high as a chicken is carried

  ChickenTest() {
    Begin("chicken");
    pen = host->In([] { return ChickenArenaBase::FindByOwner(Team::BLUE)->GetTransform()->Position(); }) +
          Vector3(0, 2.5f, 0);
  }

  Ref<ChickenObject> Put(Vector3 place) { return Spawn<ChickenObject>("Prefabs/Modes/Chicken/Chicken", place); }
  // It stays wherever the test puts it.
  Ref<ChickenObject> PutStuffed() {
    Ref<ChickenObject> chicken = Put(kFree);
    host->In([&] { chicken->Get<RigidBody>()->SetKinematic(true); });
    return chicken;
  }
  // A carrier alone means that the chicken is in that hero's hand; with droppedAgo it was let go
  // that many seconds ago. A droppedAgo above 0 needs a carrier, because the hero is looked up by
  // that name.
  void Move(Ref<ChickenObject> chicken, Vector3 place, const char* carrier = nullptr, double droppedAgo = 0) {
    host->In([&] {
      chicken->LiftedBy = {};
      if (carrier) chicken->LiftedBy.SetPickedUpBy(&HeroOf(carrier), HandSide::Left);
      if (droppedAgo > 0) chicken->LiftedBy.SetDroppedBy(&HeroOf(carrier), HandSide::Left);
      // The drop has just been stamped with the present, so it is shifted into the past. With 0
      // nothing changes.
      chicken->LiftedBy.PrevDroppedTimestamp -= droppedAgo;
      chicken->GetTransform()->SetPosition(place);
      // The controller's sphere is set as well, a little lower, so that both agree about the new
      // place.
      chicken->Get<ChickenController>()->sphere->GetTransform()->SetPosition(place - Vector3(0, 0.18f, 0));
    });
    // Gives the host time to notice the move and the client time to hear of it, before Score reads
    // the client's record.
    Run(0.2);
  }
  float Score(const char* id) { return Record(*client, id)->Score(); }
  Vector3 PlaceOf(Ref<ChickenObject> chicken) {
    return host->In([&] { return chicken->GetTransform()->Position(); });
  }
};

TEST_F(ChickenTest, PointsFollowTheChickens) {
  Join("cat");
  Run(1);
  // Blue now has two players, Ann and Cat, so shared points come in halves, while Bob is alone in
  // red.
  host->In([] { Player("cat").SetTeamID(Team::BLUE); });
  std::string heard;
  client->In([&] {
    auto note = [&](const char* sign) {
      // The sign is captured by value because the parameter of note is gone by the time the event
      // fires. A missing player leaves the name empty, as in "+1", where 1 is the pen's owner.
      return [&, sign](Ref<PlayerData> player, Ref<ChickenObject>, Ref<ChickenArenaBase> base) {
        heard += Format("{0}{1}{2} ", player ? player->PlayerID() : "", sign, base->ownerId).Str();
      };
    };
    ChickenModeEvents::OnChickenEnteredBase->Add(note("+"));
    ChickenModeEvents::OnChickenLeftBase->Add(note("-"));
  });
  const Ref<ChickenObject> hens[] = {PutStuffed(), PutStuffed(), PutStuffed()};
  // The steps build on one another, so their order matters. From the theft on, Ann's and Cat's
  // points add up to the number of hens in the pen: 1, 2, 3, 2, 1, 0. In the last step Cat has 0.5
  // and owes 1, so the missing half comes from Ann and both end at 0.
  const struct {
    const char* what;
    int hen;
    bool enters;
    const char* carrier;
    double droppedAgo;
    float ann, cat;
  } steps[] = {
      {"by itself it pays nobody", 0, true, nullptr, 0, 0, 0},
      {"nor when it was dropped too long ago", 1, true, "ann", 2, 0, 0},
      {"a theft from a team without points leaves equal shares", 1, false, "bob", 0, 0.5f, 0.5f},
      {"who has just thrown it gets it", 1, true, "ann", 1.8, 1.5f, 0.5f},
      {"an opponent's gift is shared", 2, true, "bob", 0, 2, 1},
      {"who carries it out of her own pen pays", 2, false, "ann", 0, 1, 1},
      {"an escape costs all alike", 1, false, nullptr, 0, 0.5f, 0.5f},
      {"nobody stays in debt", 0, false, "cat", 0, 0, 0},
  };
  for (const auto& step : steps) {
    // The hens lie at -0.8, 0 and 0.8 along x, so three fit side by side and still within the
    // distance at which a pen takes them in.
    Vector3 side(float(step.hen - 1) * 0.8f, 0, 0);
    Move(hens[step.hen], (step.enters ? pen : kFree) + side, step.carrier, step.droppedAgo);
    EXPECT_NEAR(Score("ann"), step.ann, 0.001f) << step.what;
    EXPECT_NEAR(Score("cat"), step.cat, 0.001f) << step.what;
    EXPECT_EQ(Score("bob"), 0) << step.what;
  }
  // The second entry has no name though Ann had dropped that hen 2 seconds before, while 1.8
  // seconds still earn her "ann+1".
  EXPECT_EQ(heard, "+1 +1 bob-1 ann+1 bob+1 ann-1 -1 cat-1 ");
}

TEST_F(ChickenTest, ADeliveryTellsOfNoScoreThatStaysAsItWas) {
  Join("cat");
  Run(1);
  std::string changed;
  Tracked listener;
  host->In([&] {
    Player("cat").SetTeamID(Team::BLUE);
    auto note = [&](PlayerData* player, float, float) { changed += player->PlayerID().Str(); };
    ModeEventsBase::OnPlayerScoreChange->Add({&listener, note});
  });
  Move(PutStuffed(), pen, "ann");
  // Cat is blue too but gains nothing from this delivery, so her name must not appear, and Ann's
  // must appear once.
  EXPECT_EQ(changed, "ann");
}

TEST_F(ChickenTest, TheFenceStopsNoHeroOfAnySize) {
  host->In([] {
    Hero& hero = HeroOf("ann");
    HeroPhysicsScaler::Get(&hero)->CreateScaledBody(0.6f);
    HeroPhysicsScaler::ForEachBody(hero, [](BodyParts& body) {
      for (const Ref<Collider>& part : body.PhysicsParent->GetAllInChildren<Collider>())
        EXPECT_FALSE(Layers::Meet(part->GetObject()->Layer(), Layers::Index("Pen"))) << part->Name().Str();
    });
  });
}

TEST_F(ChickenTest, ItLeavesFartherOutThanItEnters) {
  Ref<ChickenObject> hen = PutStuffed();
  // The order matters, as 1.38 gives both answers: coming from outside it is still too far, but
  // after the entry at 1.33 it is still inside. At 1.42 the hen is out.
  for (auto [distance, owner] : {std::pair{1.38f, 0u}, {1.33f, 1u}, {1.38f, 1u}, {1.42f, 0u}}) {
    Move(hen, pen + Vector3(distance, 0, 0), "ann");
    client->In([&] { EXPECT_EQ((*ChickenObject::Spawned->begin()).OwnerId(), owner) << distance; });
  }
}

TEST_F(ChickenTest, SoloThePensOwnerGainsAndLoses) {
  host->In([] {
    ModeManagerBase::Inst()->Settings()->gameplayType = GameplayType::Solo;
    ChickenArenaBase::FindByOwner(Team::RED)->ownerId = 1000;
  });
  // The owner is written by hand in each peer's world. The pen's place was looked up in the
  // constructor, while it still belonged to blue, so Move can go on using it.
  for (Peer& peer : peers) peer.In([] { ChickenArenaBase::FindByOwner(Team::BLUE)->ownerId = Player("ann").NetId(); });
  Ref<ChickenObject> hen = PutStuffed();
  // Bob carries it in, yet the point goes to Ann as the pen's owner.
  Move(hen, pen, "bob");
  EXPECT_EQ(Score("ann"), 1);
  Move(hen, kFree);
  EXPECT_EQ(Score("ann"), 0);
}

TEST_F(ChickenTest, ItStrollsUprightAndFleesFromHeroes) {
  Ref<ChickenObject> hen = Put(kFree + Vector3(1, 0, 0));
  // Over 4 seconds walked sums up the short steps, so that turning back doesn't cancel them out,
  // and tilt keeps the lowest value. An upward part of 0.7 is a lean of about 45 degrees.
  float walked = 0, tilt = 1;
  for (int i = 0; i < 40; ++i) {
    Vector3 before = PlaceOf(hen);
    Run(0.1);
    walked += Length(PlaceOf(hen) - before);
    tilt = std::min(tilt, host->In([&] { return hen->GetTransform()->Up().y; }));
  }
  EXPECT_GT(walked, 1.5f);
  EXPECT_LT(walked, 5);
  EXPECT_GT(tilt, 0.7f);

  // Ann's hero is spawned anew at a known place. The provider is put back before the lambda
  // returns, so that later spawns use the usual points again.
  const Vector3 danger = host->In([] {
    *NetworkSpawnPoint::Provide = [](uint8_t) { return std::pair(Vector3(1.5f, 0.1f, 4.5f), Quaternion()); };
    ModeManagerBase::Inst()->DestroyCharacters();
    Vector3 place = ModeManagerBase::Inst()->SpawnCharacter(&Player("ann"))->GetTransform()->Position();
    *NetworkSpawnPoint::Provide = &NetworkSpawnPoint::Next;
    return place;
  });
  // It starts about 1.2 from her and must end more than 3 away.
  hen = Put(danger + Vector3(-1.2f, 0.3f, 0));
  Run(2.2);
  EXPECT_GT(Length(PlaceOf(hen) - danger), 3);
}

TEST_F(ChickenTest, TheFenceKeepsItInAndTheShaftSwallowsIt) {
  Put(pen - Vector3(0, 0.5f, 0));
  Put({0, 1, 0});
  Run(6);  // it flees from those who stand there all the while
  for (Peer& peer : peers)
    peer.In([] {
      // A wrong count leaves the lambda here, so the next line doesn't read the first chicken of
      // an empty list.
      ASSERT_EQ(ChickenObject::Container->ItemsList.Count(), 1);
      EXPECT_EQ((*ChickenObject::Spawned->begin()).OwnerId(), Team::BLUE);
    });
}

}  // namespace
}  // namespace game
