/*
 * Once the base start-up is done it takes its properties and gets ready, and it makes a new
 * AI_ShadowCloneBehaviour whenever asked for one.
 */
#include "match/powers/shadow/ShadowClone.h"

#include "match/powers/shadow/AI_ShadowCloneBehaviour.h"

namespace game {

REGISTER(ShadowClone);
REGISTER(ShadowCloneController);

Routine ShadowClone::StartUp() {
  co_await Superpower::StartUp();
  Props = Properties<ShadowCloneProperties>();
  GetReady();
}

std::unique_ptr<AI_BehaviourBase> ShadowClone::MakeBehaviour() const {
  return std::make_unique<AI_ShadowCloneBehaviour>();
}

}  // namespace game
