#include "menu/social/team/JoinTeamWithCodeButton.h"

#include "backend/client/modules/Group.h"
#include "menu/social/Social.h"
#include "online/social/TesselTeams.h"
#include "ui/core/UIButtonBase.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"

namespace game {

REGISTER(JoinTeamWithCodeButton);

void JoinTeamWithCodeButton::OnCreate() {
  Get<UIButtonBase>()->onClickKadraEvent.Add(this, &JoinTeamWithCodeButton::OnClick);
}

void JoinTeamWithCodeButton::OnClick() {
  Social::CodeQuestion question{"Join team", "#to_join_team_pop_up", LoKeys::Join, "Enter team code"};
  question.Ask(inputText, {this, &JoinTeamWithCodeButton::JoinWithCode},
               {this, [this](const Text& typed) { inputText = typed; }});
}

void JoinTeamWithCodeButton::JoinWithCode(const Text& code) {
  constexpr int kShortest = 3, kLongest = 12;
  TesselTeams& teams = Social::Teams();
  if (teams.Current && teams.Current->GroupId.FoldCase().Contains(code.FoldCase())) return;
  inputText = code;
  if (code.Units() >= kShortest && code.Units() <= kLongest)
    return teams.Join(code.ToUpper(), {this, [this](const auto&) { inputText = {}; }},
                      {this, [this](const auto&) { OnClick(); }});
  Social::Toast(Localization::Translate("Invalid Code"));
  OnClick();
}

}  // namespace game
