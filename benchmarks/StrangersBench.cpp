#include <numeric>

#include "Bench.h"
#include "HostedMatch.h"
#include "match/net/Stranger.h"
#include "net/EnetTransport.h"

using namespace game;

namespace {

class Siege {
 public:
  // What each of the host's frames takes. A stranger who was ended comes back at once.
  std::vector<double> Play(int frames, const Stranger::Attack* attack = nullptr) {
    World::Use use(m_Outside);
    std::optional<Stranger> stranger;
    std::vector<double> costs;
    while (frames-- > 0) {
      if (attack && (!stranger || stranger->isEnded)) stranger.emplace(*attack, ClassOf<net::EnetTransport>(), m_Port);
      if (stranger) stranger->Play();
      m_Outside.Frame();
      m_Brawl.PlayClients();
      double start = bench::ThreadSeconds();
      m_Brawl.host.Frame();
      costs.push_back(bench::ThreadSeconds() - start);
    }
    return costs;
  }
  int LostPlayers() {
    World::Use use(m_Brawl.host);
    return int(m_Cast.players.size()) - (HostedMatch::IsActive() ? net::NetworkServer::Connections().Count() : 0);
  }

 private:
  const HostedMatch::Cast m_Cast;
  const uint16_t m_Port = bench::FreePort();
  HostedMatch m_Brawl{m_Port, m_Cast};
  World m_Outside{HostedMatch::Settings()};
};

double Sum(const std::vector<double>& costs) { return std::accumulate(costs.begin(), costs.end(), 0.0); }

}  // namespace

// Ten seconds of a match under each attack, to the five before and the five after it.
BENCH(strangers) {
  const int frames = bench::OnlyCounts() ? 50 : 500;
  Siege siege;
  double before = Sum(siege.Play(frames / 2));
  for (const Stranger::Attack& attack : Stranger::Attacks()) {
    std::vector<double> attacked = siege.Play(frames, &attack);
    double after = Sum(siege.Play(frames / 2)), calm = std::exchange(before, after) + after;
    bench::Ratio(attack.what, 2, Sum(attacked) / calm);
    bench::Ratio("  its longest frame, in usual ones", 50, std::ranges::max(attacked) / (calm / frames));
  }
  bench::Count("players who are out, or strangers who are still in", 0, std::abs(siege.LostPlayers()));
}
