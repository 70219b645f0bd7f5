#pragma once

#include "foundation/core/Engine.h"
#include "support/TestWorld.h"

namespace game {

class OnlineTest;
class TesselManager;
namespace tessel {
class LocalBackend;
}

// A device with the services that last, and with pop-ups, but with neither menu nor window.
// The arrow makes his world the current one until the statement ends, so no other player's may stand in its arguments.
//   kim->Teams->SendInvite(lou.id);
class OnlinePlayer {
 public:
  class Turn {
   public:
    Turn(World& world, TesselManager& session) : m_Use(world), m_Session(session) {}
    TesselManager* operator->() const { return &m_Session; }

   private:
    World::Use m_Use;
    TesselManager& m_Session;
  };

  OnlinePlayer(OnlineTest& test, const WorldSettings& settings);
  ~OnlinePlayer();

  World world;
  Text id, name;
  std::vector<std::string> lines;  // all that he has logged
  bool isAsleep = false;           // his frames stand still

  Turn operator->() { return {world, *m_Session}; }
  template <class Work>
  auto In(Work work) {
    World::Use use(world);
    return work();
  }

  void Launch();    // signs in with the device's account, and waits for it
  void Quit();      // what the device has stored stays
  void DropLine();  // he connects again by himself
  bool IsSignedIn();
  void ExpectLine(std::string_view part) { m_Log->Expect(part); }  // see TestWorld

 private:
  friend class OnlineTest;

  OnlineTest& m_Test;
  Ref<Object> m_Account;
  Ref<TesselManager> m_Session;
  std::optional<TestWorld::LogWatch> m_Log;
};

// Several signed-in players at one backend, which runs in the test's own world. The sockets are real.
//   OnlinePlayer &kim = AddPlayer("Kim"), &lou = AddPlayer("Lou");
//   FormTeam({&kim, &lou});
class OnlineTest : public TestWorld {
 public:
  OnlineTest();
  ~OnlineTest() override;
  void TearDown() override;  // their last events still find the test whole

  OnlinePlayer& AddPlayer(const Text& name, const Text& endpoint = {});  // of another backend
  OnlinePlayer& AddDevice(OnlinePlayer& owner);                          // signed in to the same account
  tessel::LocalBackend& Backend() { return *m_Backend; }
  void RestartBackend();  // where it was, with its players

  void KeepRealTime() { m_Due = std::chrono::steady_clock::now(); }  // for a backend in another process
  void Frame();                                                      // for all
  void Run(double seconds);
  void Await(const std::function<bool()>& test);  // fails when it doesn't come
  void Settle();                                  // until all that is under way, and what follows from it, has arrived

  // As the screens do it. The first member leads.
  void Befriend(OnlinePlayer& asker, OnlinePlayer& other);
  void FormTeam(std::vector<OnlinePlayer*> members);
  void CreateRoom(OnlinePlayer& leader);  // two sides of three; doesn't wait
  void FormRoom(std::vector<OnlinePlayer*> members);

 private:
  std::unique_ptr<tessel::LocalBackend> m_Backend;
  std::vector<std::unique_ptr<OnlinePlayer>> m_Players;
  std::optional<std::chrono::steady_clock::time_point> m_Due;  // of the next frame
};

}  // namespace game
