/*
 * Answers every spawn request with false and ignores every unspawn.
 */
#include "match/powers/SuperpowerMaker.h"

namespace game {

bool SuperpowerMaker::TrySpawn(Hero*) { return false; }
void SuperpowerMaker::UnSpawn(Hero*) {}

}  // namespace game
