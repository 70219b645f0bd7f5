/*
 * Counts how often a trigger fires under conditions, delays and repeats that it reads from JSON.
 * AddTrigger returns a reference to the count, so a test can let time pass and simply look again.
 */
#include <deque>

#include "devtools/connection/KadraActionTrigger.h"
#include "engine/base/Json.h"
#include "net/NetworkManager.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct ActionTriggerTest : TestWorld {
  // How often it has fired.
  const int& AddTrigger(const char* members) {
    Object* object = NewObject();
    // Kept inactive until its members are read and its target is set, as activation may fire it at
    // once.
    object->SetActive(false);
    KadraActionTrigger* trigger = object->AddComponent<KadraActionTrigger>();
    ReadMembers(*trigger, ParseJson(members));
    int& count = counts.emplace_back(0);
    trigger->target.Add([&count] { ++count; });
    object->SetActive(true);
    return count;
  }
  // A deque keeps earlier elements in place when it grows at the end, so the references handed out
  // stay valid.
  std::deque<int> counts;
};

TEST_F(ActionTriggerTest, FiresOnceWhenAllItsConditionsHold) {
  const int& always = AddTrigger(R"({ "method": 6 })");
  const int& never = AddTrigger(R"({ "method": 0 })");
  const int& tooEarly = AddTrigger(R"({ "statement": 4 })");
  const int& asHost = AddTrigger(R"({ "method": 8, "statement": 12 })");
  EXPECT_EQ(always, 1);
  Frame();
  auto* manager = Add<net::NetworkManager>();
  manager->StartServer(0);
  Run(0.1);
  EXPECT_EQ(asHost, 0);
  manager->StopServer();
  manager->StartHost(0);
  Frame();
  EXPECT_EQ(asHost, 1);
  Run(0.1);
  EXPECT_EQ((std::vector{always, never, tooEarly, asHost}), (std::vector{1, 0, 0, 1}));
}

TEST_F(ActionTriggerTest, WaitsAndRepeats) {
  const int& late = AddTrigger(R"({ "useDelay": true, "delaySeconds": 1 })");
  const int& thrice =
      AddTrigger(R"({ "repeat": true, "repeatIntervalSeconds": 0.6, "repeatCount": 3, "delaySeconds": 9 })");
  const int& lateTwice = AddTrigger(R"({ "repeat": true, "repeatCount": 2, "useDelay": true, "delaySeconds": 1 })");
  Run(0.9);
  // By now `thrice` has fired at 0 and 0.6, with 1.2 to come; its delay of 9 has no effect without
  // useDelay.
  EXPECT_EQ((std::vector{late, thrice, lateTwice}), (std::vector{0, 2, 0}));
  Run(3);
  EXPECT_EQ((std::vector{late, thrice, lateTwice}), (std::vector{1, 3, 2}));
}

}  // namespace
}  // namespace game
