/*
 * Tells real boards from invented ones; a country's name must be in lower case, as keys
 * distinguish case.
 */
#include "backend/local/boards/Board.h"

#include "backend/local/accounts/Countries.h"

namespace game::tessel {

bool Board::Exists() const {
  if (AddsUp()) return IsMain();
  if (IsLocal()) return CountryNamed(name) != CountryCode::Unknown && name == name.ToLower();
  return type == GD::Leaderboards::TYPE_GLOBAL && (IsMain() || GD::IDs::HERO_IDS.Contains(name));
}

}  // namespace game::tessel
