#include "match/net/sync/Dancer.h"
#include "engine/world/Resources.h"
#include "net/Connection.h"
#include "net/NetworkClient.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkServer.h"
#include "net/NetworkTime.h"
#include "support/net/TestMatch.h"

namespace game {
namespace {

struct NetworkTransformTest : net::TestMatch {
  NetworkTransformTest() : TestMatch("tests/match/content") {}
  Peer& AddHost() {
    Peer& host = AddPeer("Field");
    host.In([&] { host.manager->StartHost(); });
    return host;
  }
};

TEST_F(NetworkTransformTest, Experiment) {
  Peer& host = AddHost();
  float loss = atof(getenv("LOSS") ?: "0.05"), delay = 0.05, jitter = atof(getenv("JITTER") ?: "0.05");
  float far = atof(getenv("FAR") ?: "0");
  Dancer* dancer = host.In([&] {
    Dancer* dancer = Clone(Resources::Load<Dancer>("Prefabs/Match/Dancer"));
    net::NetworkServer::Spawn(dancer->GetObject());
    dancer->speed = atof(getenv("SPEED") ?: "1");
    return dancer;
  });
  Peer& client = AddClient();
  line.Way(client.world) = {.loss = loss, .delay = delay, .jitter = jitter};
  Run(0.1);
  std::vector<float> places, turns;
  double late = 0, former = 0;
  int back = 0, extra = 0, n = 0;
  for (int frame = 0; frame < 3000; ++frame) {
    Frame();
    host.In([&] { for (auto& [id, l] : dancer->Get<NetworkTransform>()->Listeners) l.sendInterval = far; if (getenv("REST")) dancer->isResting = frame / 50 % 2; });
    double shown = 0;
    Dancer::Pose pose;
    int state = 0;
    bool got = client.In([&] {
      Ref<Dancer> copy = Scenes::Find<Dancer>();
      if (!copy) return false;
      auto trans = copy->Get<NetworkTransform>();
      shown = trans->ShownTime(*trans->targets[0]);
      pose = copy->Now();
      if (!trans->Processors.empty()) state = int(trans->Processors[0].LastSynchState);
      return true;
    });
    if (!got || frame < atoi(getenv("SKIP") ?: "100")) continue;
    host.In([&] {
      late += net::NetworkTime::LocalTime() - shown;
      Dancer::Pose is = dancer->At(shown - 0.0035);
      places.push_back(Distance(is.place, pose.place));
      float worst = 0;
      for (size_t i = 0; i < Dancer::kBones; ++i) worst = std::max(worst, Angle(is.turns[i], pose.turns[i]));
      turns.push_back(worst);
      if (getenv("V") && places.back() > 0.1) printf("%d shown %.3f late %.3f turn %.2f state %d place %.3f\n", frame, shown, net::NetworkTime::LocalTime() - shown, worst, state, places.back());
    });
    ++n; back += shown <= former; extra += state == 2; former = shown;
  }
  std::sort(places.begin(), places.end()); std::sort(turns.begin(), turns.end());
  auto q = [](auto& v, double p) { return v[size_t(p * (v.size() - 1))]; };
  printf("late %.3f back %d extrapolated %.3f  place 50%% %.3f 99%% %.3f max %.3f   turn 50%% %.2f 99%% %.2f max %.2f\n", late / n, back, double(extra) / n,
         q(places, .5), q(places, .99), q(places, 1), q(turns, .5), q(turns, .99), q(turns, 1));
}

}  // namespace
}  // namespace game
