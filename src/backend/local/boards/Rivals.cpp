/*
 * Invents the standings of a board and describes the players behind them. On seeds one random
 * stream and turns it into scores and ids; DescriptionOf later works out name, hero and country
 * from the number in such an id and, on a local board, the board's name. It expects an id that
 * IsOne accepts.
 */
#include "backend/local/boards/Rivals.h"

#include "backend/protocol/TypeIdProvider.h"
#include "models/BotNames.h"

namespace game::tessel {
namespace {

constexpr std::string_view kPrefix = "rival";  // no player's id has small letters
constexpr int kRivals = 300;

int BestScore(const Board& board) {
  if (board.AddsUp()) return board.IsDaily() ? 240 : 40;
  return board.IsLocal() ? 5'000 : board.IsMain() ? 9'000 : 1'200;
}

Bytes Encoded(const Text& text) { return {text.View().begin(), text.View().end()}; }

}  // namespace

// Most play a little, a few all day.
std::vector<Standing> Rivals::On(const Board& board) {
  // The key's hash takes the upper 32 bits and the period the lower; the cast to uint32_t keeps a
  // negative period from overwriting the hash.
  RandomStream random(uint64_t(TypeIdProvider::GetHashCode(board.Key())) << 32 | uint32_t(board.Period()));
  std::vector<Standing> rivals;
  for (int i = 0; i < kRivals; ++i) {
    // With Unit at 0.5 this is -ln(0.501) / 6.2, about 0.111, so a board whose best is 9'000 gets
    // a score of 1'004.
    double zeal = -std::log(1 - random.Unit() * 0.998) / 6.2;  // up to 1
    if (random.Unit() < 0.95) rivals.push_back({float(1 + int(zeal * BestScore(board))), Format("{0}{1}", kPrefix, i)});
  }
  return rivals;
}

bool Rivals::IsOne(const Text& id) { return id.StartsWith(kPrefix); }

Map<Text, Bytes> Rivals::DescriptionOf(const Board& board, const Text& id) {
  static constexpr const char* kCountries[] = {"us", "br", "de", "in", "gb", "mx", "fr", "jp", "es",
                                               "eg", "it", "tr", "ca", "pl", "id", "se", "ar"};
  size_t number = std::stoul(id.Str().substr(kPrefix.size()));
  Text name = kBotNames[number % std::size(kBotNames)];
  if (number >= std::size(kBotNames)) name += ToText(int(number % 89 + 10));  // as people do whose name is taken
  Text country = board.IsLocal() ? board.name : Text(kCountries[number % std::size(kCountries)]);
  Text hero = GD::IDs::HERO_IDS[int(number) % GD::IDs::HERO_IDS.Count()];
  return {{GD::Leaderboards::DESCR_NAME, Encoded(name)},
          {GD::Leaderboards::DESCR_AVATAR, Encoded(hero)},
          {GD::Leaderboards::DESCR_COUNTRY_CODE, Encoded(country)}};
}

}  // namespace game::tessel
