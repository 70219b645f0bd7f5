/*
 * Listens to the user data and, when it holds an active ban, opens a popup with the reason and the
 * time left, then destroys the menu's object. OnFirstFrame adds the listener, OnDataUpdated looks
 * for the ban, and Announce builds the popup from what ReasonText and LengthText return. Without a
 * TesselManager nothing is listened to.
 */
#include "telemetry/UserBanTracker.h"

#include "engine/world/App.h"
#include "menu/shell/MenuManager.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/ActiveBan.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/numbers/FormattedNumber.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(UserBanTracker);

namespace {

constexpr const char *defaultBanTitle = "#banned_title", *defaultBanMessage = "#banned_message",
                     *permanentBan = "#banned_permanently", *banLength = "#ban_length";
constexpr int64_t kPermanent = 315'360'001'000, kMinute = 60'000;  // ms: ten years and a second

Text InSize(int size, const Text& text) { return Format("<size={0}>{1}</size>", size, text); }

// Takes milliseconds and hands whole seconds to the formatter. A rest under a minute, even a
// negative one, counts as a minute, since days, hours and minutes would have nothing to show for
// it: 20,000 ms becomes 60 s, while 150,500 ms becomes 150 s.
Text LengthText(int64_t remainingMs) {
  if (remainingMs >= kPermanent) return Localization::Translate(permanentBan);
  FormattedNumber length;
  length.format = FormatType::TimeDD_HH_MM;
  Text time = length.PeekResult(float(std::max(remainingMs, kMinute) / 1000)).Trim();  // never nothing
  return Format(Localization::Translate(banLength), LocalizationOrder::FixOrder(time));
}

Text ReasonText(const Text& message) {  // a key, or what a moderator wrote
  if (message.IsEmpty()) return Localization::Translate(defaultBanMessage);
  return Localization::HasLocalized(message) ? Localization::Translate(message) : LocalizationOrder::FixOrder(message);
}

void Announce(const UserBanRecord& ban, int64_t now) {
  Ref<UIPopup> popup = UIPopup::Main();
  if (!popup) return;
  popup->Clear()
      .SetTitleValue(Localization::Translate(defaultBanTitle))
      .AddTextValue(InSize(45, ReasonText(ban.message)))
      .AddTextValue(InSize(35, LengthText(ban.endUtc - now)))
      .AddButton(LoKeys::Quit, &App::Quit)
      .Open();
}

}  // namespace

void UserBanTracker::OnFirstFrame() {
  if (!TesselManager::HasInstanceCheck()) return;
  TesselManager::Inst()->User->Data.AddListener(Callback<Shared<UserDataModel>>(this, &UserBanTracker::OnDataUpdated),
                                                true);
}

void UserBanTracker::OnDataUpdated(Shared<UserDataModel> data) {
  const Shared<UserBanRecord> ban = ActiveBan(data);
  if (!ban) return;
  // The menu goes whether or not the popup could open: Announce just returns when there is no main
  // popup.
  Announce(*ban, TesselTime::ServerUtc());
  if (MenuManager::HasInstanceCheck()) Destroy(MenuManager::Inst()->GetObject());
}

}  // namespace game
