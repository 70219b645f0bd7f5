/*
 * Draws a hero's aim and, for a bot, its path and goal, anew in each late frame. The lines are
 * emptied before the first return, so nothing stays on screen once the hero is gone.
 */
#include "devtools/switches/DebugLines.h"

#include "engine/graphics/LineRenderer.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Movement.h"
#include "match/hero/AimDriver.h"
#include "match/hero/Hero.h"
#include "match/hero/InteractableObject.h"

namespace game {

REGISTER(DebugLines);

void DebugLines::OnLateFrame() {
  for (const Ref<LineRenderer>& line : {path, target, aim}) line->SetPointCount(0);
  Ref<AI_Controller> bot = GetInParents<AI_Controller>();
  // A bot's record isn't below its hero, so there the hero comes from the bot.
  Ref<Hero> hero = bot ? bot->hero : GetInParents<Hero>();
  if (!hero || !hero->Targeting) return;
  DrawAim(*hero, hero->BreastPosition());
  if (bot) DrawWay(*bot, hero->BreastPosition());
}

void DebugLines::DrawWay(const AI_Controller& bot, Vector3 from) {
  const AI_Movement& movement = *bot.Movement;
  if (!movement.HasDestination) return;
  const Vector3 aboveGround(0, 0.15f, 0);
  // Corners are appended, which relies on the emptying in OnLateFrame.
  for (Vector3 corner : movement.Agent.Path.Corners) path->points.Add(corner + aboveGround);
  Ref<Transform> followed = movement.FollowTarget();
  target->points = {from, followed ? followed->Position() : movement.Destination};
}

void DebugLines::DrawAim(const Hero& hero, Vector3 from) {
  Ref<InteractableObject> thing = hero.Targeting->Target();
  // With nothing to meet, the line ends where the targeting itself is.
  aim->points = {from, (thing ? thing->GetTransform() : hero.Targeting->GetTransform())->Position()};
}

}  // namespace game
