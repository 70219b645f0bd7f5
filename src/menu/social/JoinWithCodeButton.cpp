/*
 * Asks for a group code, checks it and joins, and on failure asks again. A click opens the
 * question, JoinWithCode handles the confirmed code, and OnFailed leads back to the click. What
 * was typed is kept in inputText between rounds.
 */
#include "menu/social/JoinWithCodeButton.h"

#include "backend/client/modules/Group.h"
#include "backend/protocol/Groups.h"
#include "backend/protocol/InternalMessages.h"
#include "ui/core/UIButtonBase.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(JoinWithCodeButton);

void JoinWithCodeButton::OnCreate() { Get<UIButtonBase>()->onClickKadraEvent.Add(this, &JoinWithCodeButton::OnClick); }

void JoinWithCodeButton::OnClick() {
  Question().Ask(inputText, {this, [this](const Text& code) { JoinWithCode(code); }},
                 {this, [this](const Text& typed) { inputText = typed; }});
}

void JoinWithCodeButton::JoinWithCode(const Text& code, const Callback<>& onRefused) {
  constexpr int kShortest = 3, kLongest = 12;
  Shared<tessel::Group> current = CurrentGroup();
  // He is in that group already. Ids can carry a prefix before the code, hence Contains.
  if (current && current->GroupId.FoldCase().Contains(code.FoldCase())) return;
  inputText = code;
  if (code.Units() >= kShortest && code.Units() <= kLongest)
    return Join(code.ToUpper(), {this, [this](const auto&) { OnJoined(); }},
                {this, [=, this](const tessel::ErrorResponse& error) {
                   onRefused();
                   error.code == int(tessel::GroupErrorCode::DoesNotExist) ? AskAgain() : OnFailed();
                 }});
  // A code outside 3 to 12 units is treated like one that doesn't exist, without a request.
  onRefused();
  AskAgain();
}

void JoinWithCodeButton::AskAgain() {
  constexpr float kSeconds = 4;  // to read two sentences, perhaps with no question after them
  UIPopup::Toast()->Clear().SetTitle("Invalid Code").SetCloseTimer(kSeconds).Open();
  OnFailed();
}

void JoinWithCodeButton::OnFailed() {
  if (Social::IsStillAt(*this)) OnClick();
}

}  // namespace game
