/*
 * Holds back set-ups until the network has started. WhenKnown runs a set-up directly if a server
 * or client is active, else it queues it in Waiting, which runs the queue on
 * NetworkManager::OnStarted.
 */
#include "match/net/NetworkRole.h"

#include "net/NetworkClient.h"
#include "net/NetworkManager.h"
#include "net/NetworkServer.h"

namespace game::NetworkRole {
namespace {

class Waiting : public Tracked {
 public:
  Waiting() { net::NetworkManager::OnStarted->Add(this, &Waiting::Release); }

  std::vector<Callback<>> setUps;

 private:
  void Release() {
    // The list is emptied before the first call, so a set-up that queues another one doesn't
    // disturb this loop.
    for (const Callback<>& setUp : std::exchange(setUps, {}))
      Guard("a set-up for the network's role", [&] { setUp(); });
  }
};
PerWorld<Waiting> s_Waiting;

}  // namespace

void WhenKnown(const Callback<>& setUp) {
  if (net::NetworkServer::IsActive() || net::NetworkClient::IsActive()) return setUp();
  // Drops set-ups that can't run any more, else they would pile up.
  std::erase_if(s_Waiting->setUps, [](const Callback<>& earlier) { return !earlier.CanRun(); });
  s_Waiting->setUps.push_back(setUp);
}

}  // namespace game::NetworkRole
