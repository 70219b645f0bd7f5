#pragma once

#include "backend/local/boards/Rankings.h"

// Who fills the boards of a player's own backend. They follow from board and period, and are never stored.
namespace game::tessel::Rivals {

std::vector<Standing> On(const Board& board);
bool IsOne(const Text& id);
Map<Text, Bytes> DescriptionOf(const Board& board, const Text& id);

}  // namespace game::tessel::Rivals
