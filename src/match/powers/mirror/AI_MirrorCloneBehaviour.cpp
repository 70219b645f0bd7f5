/*
 * Makes a clone act like its owner's hero by copying that hero's buttons, stick and aim into the
 * clone's own input on each update. The owner is looked up anew each time, so it follows him to
 * his next hero.
 */
#include "match/powers/mirror/AI_MirrorCloneBehaviour.h"

#include "engine/world/Object.h"
#include "match/bots/AI_Attack.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Emotes.h"
#include "match/hero/Hero.h"
#include "match/net/InputState.h"
#include "match/players/Players.h"
#include "match/powers/mirror/MirrorClone.h"

namespace game {

void AI_MirrorCloneBehaviour::OnInitialize() {
  updateFrequency = 1 / 999.0;
  m_Manager->SetFixedDifficulty(Difficulty::Hard);
  m_Manager->Attack->AggressiveMode = false;
  m_Manager->Emotes->enabled = false;
  mirrorController = m_Manager->Get<MirrorCloneController>();
}

void AI_MirrorCloneBehaviour::OnUpdate() {
  InputState& own = *Bot().Input;
  const Hero* owner = HeroOf(mirrorController->OriginalData());
  // Without a hero to copy, the buttons and the stick would stay as they were last copied, and the
  // clone would run on.
  if (!owner) return own.ResetInput();
  const InputState& model = *owner->Input;
  for (DigitalState InputState::*button : {&InputState::Dive, &InputState::Jump, &InputState::Lift, &InputState::Hit,
                                           &InputState::Super, &InputState::Aim})
    (own.*button).Receive((model.*button).State || (model.*button).WentDown());  // a tap may be over within a frame
  own.Horizontal = model.Horizontal;
  own.Vertical = model.Vertical;
  own.AimHorizontal = model.AimHorizontal;
  own.AimVertical = model.AimVertical;
}

}  // namespace game
