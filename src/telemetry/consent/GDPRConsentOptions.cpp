/*
 * Builds a switch for each network out of one hidden template and keeps the stored bits in step
 * with them. Switching on is saved at once. Switching off first asks in a popup, and the bit goes
 * only after the player confirms; cancelling or closing turns the switch on again.
 */
#include "telemetry/consent/GDPRConsentOptions.h"

#include "ui/core/UIToggle.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/windows/UINotification.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(GDPRConsentOptions);

void GDPRConsentOptions::OnFirstFrame() {
  optionTemplate->GetObject()->SetActive(false);
  for (auto [name, bit] : EnumNames_(static_cast<const GDPROption*>(nullptr)).entries)
    if (GDPROption(bit) != GDPROption::None && GDPROption(bit) != GDPROption::All) AddSwitch(name, uint64_t(bit));
}

void GDPRConsentOptions::AddSwitch(const Text& name, uint64_t bit) {
  Ref<UIToggle> toggle = Clone(optionTemplate, optionTemplate->GetTransform()->Parent());
  toggle->GetObject()->SetName(name);
  // The state is set before the handler is added, so the initial value can't run OnSwitched.
  toggle->SetState((Options() & bit) != 0);
  toggle->GetInChildren<LocalizedText>(WithInactive)->SetTextValue(LocalizationOrder::FixOrder(name.Replace("_", " ")));
  toggle->onStateChanged.Add({this, [=, this](ToggleState) { OnSwitched(toggle, bit); }});
  toggle->GetObject()->SetActive(true);
}

void GDPRConsentOptions::OnSwitched(const Ref<UIToggle>& toggle, uint64_t bit) {
  if (toggle->IsOn()) return SetOptions(Options() | bit);
  Ref<UIPopup> popup = UIPopup::Main();
  if ((Options() & bit) == 0 || !popup || popup->IsOpen()) return;
  Callback<> keep{toggle.Get(), [toggle] { toggle->SetState(true); }};
  Callback<> forbid{this, [this, bit] {
                      // The bits are read anew at the answer, and only this one is cleared: 14
                      // without 4 leaves 10.
                      SetOptions(Options() & ~bit);
                      notification->Show();
                    }};
  popup->Clear()
      .AddTextValue(Localization::Translate("Please confirm"))
      .AddButton(LoKeys::Cancel, keep, ButtonStyle::Red)
      .AddButton(LoKeys::Confirm, forbid, ButtonStyle::Yellow)
      .AddCloseButtons(keep)
      .Open();
}

}  // namespace game
