/*
 * Declares the kinds of command that the backend can send, each as a RemoteAction with its own
 * fields. The JSON converter makes them by name and fills the fields; the manager then holds them
 * until ReadyForExecution agrees. Kinds that need a window or the menu override that test and add
 * their condition to the due time. Nested commands are converter fields, so they can be of any
 * kind, too, or none.
 */
#pragma once

#include "models/TheoreticalItem.h"
#include "online/remote/RemoteAction.h"
#include "ui/windows/UIPopup.h"

namespace game {

// Does nothing, and doesn't wait for its utc either, so it leaves the manager's list at the first
// look.
class EmptyAction : public RemoteAction {
  DESCRIBED(EmptyAction, RemoteAction)

 public:
  void Invoke() override {}
  bool ReadyForExecution() const override { return true; }
};

// Hands on its inner command and then puts itself back with a later utc. Each round passes through
// Execute, so an executionCountLimit with a hashId counts the repeats and can end them early.
class RepeatingAction : public RemoteAction {
  DESCRIBED(RepeatingAction, RemoteAction)

 public:
  FIELD(repeatCount, int) = 0;  // after the first time
  // The least time between two rounds, as the next utc is reckoned from the moment of the last
  // run.
  FIELD(intervalInMilliseconds, int64_t) = 0;
  FIELD(action, RemoteActionJsonConverter);

  void Invoke() override;

 private:
  // Lives only in this object and isn't stored on the device, unlike the count of executions.
  int currentCount = 0;
};

// Hands on its entries for the next frame, where each waits for its own utc. An entry without a
// command costs an error line, and the others still go on.
class ArrayOfActions : public RemoteAction {
  DESCRIBED(ArrayOfActions, RemoteAction)

 public:
  FIELD(array, List<RemoteActionJsonConverter>);

  void Invoke() override;
};

class ApplicationQuitAction : public RemoteAction {
  DESCRIBED(ApplicationQuitAction, RemoteAction)

 public:
  void Invoke() override;
};

class OpenUrlAction : public RemoteAction {
  DESCRIBED(OpenUrlAction, RemoteAction)

 public:
  FIELD(url, Text);  // http or https

  void Invoke() override;
};

enum class ContentType { Text, NetworkImage };
ENUM_NAMES(ContentType, Text, NetworkImage)

struct PopUpContent {
  DESCRIBED(PopUpContent)
  FIELD(type, ContentType) = ContentType::Text;
  // For a text, Invoke passes it through Localization::Translate; a picture's address is used as
  // it stands.
  FIELD(value, Text);  // a text, its key, or the picture's address
};

struct PopUpButton {
  DESCRIBED(PopUpButton)
  FIELD(style, ButtonStyle) = ButtonStyle::Default;
  FIELD(text, Text);
  FIELD(closesPopUp, bool) = false;
  // Scheduled when the button is pressed, so its own utc and limit still apply then. It may be
  // none.
  FIELD(action, RemoteActionJsonConverter);
};

// Waits until its window is there and closed.
class UIPopUpAction : public RemoteAction {
  DESCRIBED(UIPopUpAction, RemoteAction)

 public:
  FIELD(popUpType, PopUpType) = PopUpType::Main;
  FIELD(titleText, Text);
  FIELD(closeTimer, float) = 0;
  FIELD(closeButton, RemoteActionJsonConverter);  // without one there is no such button
  FIELD(content, List<PopUpContent>);
  FIELD(buttons, List<PopUpButton>);

  // Needs the window that ReadyForExecution checks for, so run it through Execute.
  void Invoke() override;
  bool ReadyForExecution() const override;

 private:
  // Throws for a popUpType outside the enum; may be null while there is no such window.
  Ref<UIPopup> Window() const;
};

// These two wait for the menu.
class RewardItemsLocallyAction : public RemoteAction {
  DESCRIBED(RewardItemsLocallyAction, RemoteAction)

 public:
  // Null entries are left out, and only the first 30 are looked at.
  FIELD(items, List<Shared<TheoreticalItem>>);
  FIELD(chestId, Text);
  FIELD(skipSummary, bool) = true;

  void Invoke() override;
  bool ReadyForExecution() const override;
};

// Fetches the remote settings again, which may bring further commands.
class FetchRemoteActionsAction : public RemoteAction {
  DESCRIBED(FetchRemoteActionsAction, RemoteAction)

 public:
  void Invoke() override;
  bool ReadyForExecution() const override;
};

class LogFirebaseEventAction : public RemoteAction {
  DESCRIBED(LogFirebaseEventAction, RemoteAction)

 public:
  // Cut to 100 before it is logged; a blank one gives an error line and no event.
  FIELD(eventName, Text);

  void Invoke() override;
};

}  // namespace game
