/*
 * Checks component singletons of several kinds: ones that are only found, ones that are made on
 * demand, and ones that outlive their scene. Small components stand for the kinds, and ChangeScene
 * separates those that are kept from those that end. The tests also cover what happens to surplus
 * instances and to one asked for during its own end.
 */
#include "foundation/SceneWorld.h"
#include "foundation/core/DontDestroyOnLoad.h"
#include "foundation/core/MonoSingleton.h"

namespace game {
namespace {

class Referee : public MonoSingleton<Referee> {
  DESCRIBED(Referee, MonoSingleton<Referee>)
};
REGISTER(Referee);

class Radio : public MonoDontDestroySingleton<Radio> {
  DESCRIBED(Radio, MonoDontDestroySingleton<Radio>)

 public:
  int awakes = 0;
  void OnAwake() override { ++awakes; }
};
REGISTER(Radio);

class Ledger : public MonoSingletonCreateable<Ledger> {
  DESCRIBED(Ledger, MonoSingletonCreateable<Ledger>)

 public:
  int starts = 0;
  void OnSingletonInitialize() override { ++starts; }
};
REGISTER(Ledger);

class Courier : public MonoSingletonCreateableDontDestroyOnLoad<Courier> {
  DESCRIBED(Courier, MonoSingletonCreateableDontDestroyOnLoad<Courier>)
};
REGISTER(Courier);

// Asks for the referee while it ends.
class Player : public Component {
  DESCRIBED(Player, Component)

 public:
  static inline PerWorld<bool> FoundReferee;
  void OnDestroying() override { *FoundReferee = Referee::HasInstanceCheck(); }
};
REGISTER(Player);

struct SingletonTest : SceneWorld {};

TEST_F(SingletonTest, FirstOneFoundIsIt) {
  Referee *first = Add<Referee>(), *second = Add<Referee>();
  // HasInstance only reports what an earlier search found, while HasInstanceCheck searches itself.
  EXPECT_FALSE(Referee::HasInstance()) << "nobody has looked yet";
  EXPECT_TRUE(Referee::HasInstanceCheck());
  EXPECT_EQ(Referee::Inst(), first);
  DestroyNow(first->GetObject());
  EXPECT_FALSE(Referee::HasInstance());
  // The end of the first clears the memory of it, so this searches again and finds the second.
  EXPECT_EQ(Referee::Inst(), second);
  ChangeScene();
  EXPECT_EQ(Referee::Inst(), nullptr);
}

TEST_F(SingletonTest, OneThatEndsIsNotFoundAgain) {
  Referee* referee = Add<Referee>();
  referee->GetObject()->AddComponent<Player>();
  EXPECT_TRUE(Referee::HasInstanceCheck());
  *Player::FoundReferee = true;
  // The flag was true until now, so false afterwards shows both that OnDestroying ran and that the
  // ending referee wasn't found.
  DestroyNow(referee->GetObject());
  EXPECT_FALSE(Player::FoundReferee);
}

TEST_F(SingletonTest, KeptOneOutlivesItsSceneAndEndsLaterOnes) {
  Ref<Radio> radio = Add<Radio>();
  EXPECT_EQ(radio->awakes, 1);
  ChangeScene();
  Ref<Object> second = NewObject("Second");
  // A surplus radio takes its whole object with it at once, before its own OnAwake has run.
  EXPECT_EQ(second->AddComponent<Radio>()->awakes, 0);
  EXPECT_FALSE(second);
  EXPECT_EQ(Radio::Inst(), radio);
}

TEST_F(SingletonTest, BelowAnotherObjectItEndsWithItsScene) {
  // Only an object without a parent is kept; this one goes with the shelf.
  Ref<Radio> radio = Add<Radio>("Radio", NewObject("Shelf"));
  EXPECT_EQ(Radio::Inst(), radio);
  ChangeScene();
  EXPECT_FALSE(radio);
}

TEST_F(SingletonTest, MarkerKeepsServicesUntilLogout) {
  Ref<Referee> referee = Add<Referee>("Referee", Add<DontDestroyOnLoad>("Services"));
  ChangeScene();
  EXPECT_TRUE(referee);
  // RemoveAll takes away only the protection, so the services live until the next scene change.
  // DestroyAll below ends the objects themselves.
  DontDestroyOnLoad::RemoveAll();
  EXPECT_TRUE(referee);
  ChangeScene();
  EXPECT_FALSE(referee);

  Ref<Object> services = Add<DontDestroyOnLoad>("Services")->GetObject();
  DontDestroyOnLoad::DestroyAll();
  Frame();
  EXPECT_FALSE(services);
}

TEST_F(SingletonTest, MissingOneIsMade) {
  // Asking whether there is one makes none; Inst does, and initializes it just once.
  EXPECT_FALSE(Ledger::HasInstance());
  Ref<Ledger> ledger = Ledger::Inst();
  EXPECT_EQ(ledger->Name(), "[Ledger]");
  EXPECT_EQ(ledger, Ledger::Inst());
  EXPECT_EQ(ledger->starts, 1);
  Ref<Courier> courier = Courier::Inst();
  ChangeScene();
  EXPECT_FALSE(Ledger::HasInstance());
  EXPECT_EQ(Courier::Inst(), courier);
}

TEST_F(SingletonTest, SurplusOnesAreToldAndEnd) {
  Object* hall = NewObject("Hall");
  // Under an inactive parent none of the three wakes until all exist. Activating the hall then
  // wakes them in order, so the first stays and the others are reported and destroyed.
  hall->SetActive(false);
  Ref<Ledger> first = Add<Ledger>("First", hall), second = Add<Ledger>("Second", hall),
              third = Add<Ledger>("Third", hall);
  ExpectLine("More than one Singleton instance is found Ledger : Second");
  ExpectLine("More than one Singleton instance is found Ledger : Third");
  hall->SetActive(true);
  EXPECT_EQ(Ledger::Inst(), first);
  EXPECT_EQ(first->starts, 1);
  EXPECT_FALSE(second);
  EXPECT_FALSE(third);
}

}  // namespace
}  // namespace game
