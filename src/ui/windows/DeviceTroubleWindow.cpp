/*
 * Builds the window that explains a trouble with the device, together with the localization its
 * texts need. Open loads both prefabs, settles the language and lets Show fill in the words from a
 * fixed table. From then on the two buttons decide: both quit, but the answer tells its listeners
 * first.
 */
#include "ui/windows/DeviceTroubleWindow.h"

#include "engine/world/App.h"
#include "engine/world/Resources.h"
#include "ui/core/UIButton.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(DeviceTroubleWindow);

namespace {

struct Words {
  DeviceTrouble trouble;
  LocalizedKey title, message, answer;  // without an answer he can only quit
};

// A trouble that has no row gets the words of the first one, NoAccess, so there is something to
// show in any case.
const Words& WordsFor(DeviceTrouble trouble) {
  using enum DeviceTrouble;
  static const Words kWords[] = {
      {NoAccess, "#no_access_title", "#no_access_text", LoKeys::TryAgain},
      {NoRoom, "#no_room_title", "#no_room_text", LoKeys::TryAgain},
      {NoFolder, "#no_folder_title", "#no_folder_text", "#begin_anew"},
      {InUse, "#in_use_title", "#in_use_text", LoKeys::TryAgain},
      {DamagedSave, "#damaged_save_title", "#damaged_save_text", "#begin_anew"},
      {LaterSave, "#later_save_title", "#later_save_text", {}},
      {DamagedGame, "#damaged_game_title", "#damaged_game_text", {}},
  };
  const Words* found = std::ranges::find(kWords, trouble, &Words::trouble);
  return found == std::end(kWords) ? kWords[0] : *found;
}

}  // namespace

Ref<DeviceTroubleWindow> DeviceTroubleWindow::Open(DeviceTrouble trouble, const Text& language) {
  Ref<DeviceTroubleWindow> window;
  Guard("the window of the device's trouble", [&] {
    // The localization has to exist before its preset is asked for, and the language is set before
    // Show assigns the keys.
    Clone(Resources::Load<Object>("Prefabs/Services/Localization"));
    LocalizationPreset& languages = *Localization::Preset();
    Text spoken = language.IsEmpty() ? languages.LanguageOfDevice() : language;
    if (!spoken.IsEmpty()) languages.SetLanguage(spoken);
    // Until this line the result is empty, which is what the caller gets if loading fails earlier.
    window = Clone(Resources::Load<DeviceTroubleWindow>("Prefabs/Interface/DeviceTrouble"));
    window->Show(trouble);
  });
  return window;
}

void DeviceTroubleWindow::OnCreate() {
  quitButton->onClickKadraEvent.Add(&App::Quit);
  answerButton->onClickKadraEvent.Add(this, [this] {
    // Raised before quitting, so that listeners learn of the answer while the world still runs.
    OnAnswered.Raise();
    App::Quit();
  });
}

void DeviceTroubleWindow::Show(DeviceTrouble trouble) {
  const Words& words = WordsFor(trouble);
  titleText->SetKey(words.title);
  messageText->SetKey(words.message);
  answerText->SetKey(words.answer);
  // LaterSave, for example, has no answer, which leaves only the quit button.
  answerButton->GetObject()->SetActive(words.answer.IsSet());
}

}  // namespace game
