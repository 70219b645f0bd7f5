/*
 * Builds the worlds of a network test and runs them together. A peer joins the line before its
 * network manager is added, so that the manager finds the test transport in place of a real one.
 */
#include "support/net/TestMatch.h"

namespace net {

TestMatch::Peer::Peer(const WorldSettings& settings, TestLine& line, const Text& scene, const ClassInfo& manager)
    : world(settings) {
  World::Use use(world);
  // Before the scene starts, so that errors from loading it are noticed.
  m_Log.emplace(lines);
  line.Join(world);
  world.Start(scene);
  this->manager = static_cast<NetworkManager*>(NewObject("Network")->AddComponent(manager));
}

TestMatch::Peer::~Peer() {
  World::Use use(world);
  world.Close();  // its last lines count, too
  m_Log.reset();
}

TestMatch::Peer& TestMatch::AddPeer(const Text& scene) {
  WorldSettings settings = TestWorld::Settings();
  settings.content = m_Content;
  // The third peer gets the base seed plus 2, so the worlds don't draw the same random numbers.
  settings.seed += peers.size();
  bool wouldSignIn = scene.IsEmpty() && m_Content == "content";  // as the game's first scene does
  return peers.emplace_back(settings, line, wouldSignIn ? Text("Empty") : scene, m_Manager);
}

TestMatch::Peer& TestMatch::AddClient(const Text& scene) {
  Peer& client = AddPeer(scene);
  client.In([&] { client.manager->StartClient("localhost", client.manager->sett->defaultPort); });
  return client;
}

void TestMatch::Run(double seconds) {
  std::vector<World*> worlds;
  for (Peer& peer : peers) worlds.push_back(&peer.world);
  World::RunAll(worlds, seconds);
}

}  // namespace net
