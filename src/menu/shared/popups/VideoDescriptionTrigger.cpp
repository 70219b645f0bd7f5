/*
 * Fills the shared film pop-up from content and opens it. Clear comes first, since it closes the
 * pop-up and so empties the player.
 */
#include "menu/shared/popups/VideoDescriptionTrigger.h"

#include "menu/shared/popups/UIVideoDescriptionPopUp.h"

namespace game {

REGISTER(VideoDescriptionTrigger);

void VideoDescriptionTrigger::Invoke() {
  UIVideoDescriptionPopUp& popup = *UIVideoDescriptionPopUp::Main();
  popup.Clear().SetTitle(title).AddCloseButtons();
  popup.SetDescription(description.Value()).SetStill(still).SetVideo(videoResource).Open();
}

}  // namespace game
