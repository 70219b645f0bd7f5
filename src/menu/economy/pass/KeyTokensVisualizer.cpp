/*
 * Shows the key tokens and keeps them current between the backend's answers. Refresh runs on the
 * first frame, once a minute, and when the boosters or the user data change. It adds a recharge
 * that is due to the local player data and asks the backend for fresh data, then computes
 * KeyTokens and hands them to ShowRecharge. A refill by ad goes its own way: it notes the time of
 * the next one before the request leaves, and takes that back on an error.
 */
#include "menu/economy/pass/KeyTokensVisualizer.h"

#include "backend/client/modules/UserData.h"
#include "backend/client/modules/UserInventory.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Label.h"
#include "foundation/time/TaskMaster.h"
#include "menu/economy/pass/KeyTokens.h"
#include "menu/shared/purchase/UIWatchAdButton.h"
#include "models/TitleSettings.h"
#include "online/GameEvents.h"
#include "online/Session.h"
#include "online/TesselAuth.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/numbers/FormattedNumber.h"
#include "ui/windows/UINotification.h"

namespace game {

REGISTER(KeyTokensVisualizer);

namespace {

constexpr int kMinute = 60;
constexpr int64_t kClockMargin = 9'999;  // ms; by then a recharge is due at the backend, too
const LocalizedKey kRefill = "Refill";

const ProgressSettings& Settings() { return *Title::Settings->Progress.Value; }

}  // namespace

void KeyTokensVisualizer::OnFirstFrame() {
  Callback<> refresh{this, &KeyTokensVisualizer::Refresh};
  Session::Inventory().Boosters.AddListener(refresh, false);
  Session::User().Data.AddListener(refresh, false);
  if (watchAdButton) watchAdButton->SetCallback({this, &KeyTokensVisualizer::OnAdRefill});
  TaskMaster::Inst()->Listeners.AddRepeating(this, kMinute, INT_MAX, kMinute);
  Refresh();
}

void KeyTokensVisualizer::Refresh() {
  if (!Session::User().Data.HasValue()) return;
  PlayerInfo& info = *Session::User().Data.Value->playerInfo;
  int64_t nextUtc = KeyTokens::NextRechargeUtc(info, Settings()), now = TesselTime::ServerUtc();
  // No recharge can be dated then, and the views stay as they are.
  if (nextUtc == 0) return;
  // One refresh adds one recharge, even if several are due. The change goes into the shared user
  // data, so the figures computed below already contain it.
  if (nextUtc + kClockMargin < now) Recharge(info, nextUtc);
  if (info.lastKeyTokenRechargeUtc > now + kClockMargin) Fetch(nextUtc);  // the device's clock was ahead until now
  int doublers = Session::Inventory().GetItemAmount(GD::Boosters::KEY_DOUBLER_BOOSTER, GD::ItemClass::BOOSTER);
  KeyTokens tokens = KeyTokens::Of(info, Settings(), doublers);
  Text left = LocalizationOrder::FixOrder(Format(tokensTextFormatA, tokens.shown)),
       right = LocalizationOrder::FixOrder(Format(tokensTextFormatB, tokens.shownMax));
  // The two halves carry their own colours, so a right-to-left language needs them swapped as a
  // whole.
  tokensText->SetTextValue(LocalizationOrder::IsRightToLeft() ? right + left : left + right);
  fillSlider->fillAmount = InverseLerp(0, float(tokens.shownMax), float(tokens.shown));
  // Refreshes repeat each minute, so without the count the notification would come up again while
  // the tokens stay at 0.
  if (tokens.shown <= 0 && exhaustedNotification->ShownCount() == 0) exhaustedNotification->Show();
  ShowRecharge(tokens);
}

// Its time is noted with it, or each refresh before the backend's answer would add it again.
void KeyTokensVisualizer::Recharge(PlayerInfo& info, int64_t dueUtc) {
  // Stops at the maximum: 9 of 10 tokens with a rate of 3 become 10.
  info.keyTokens = std::min(info.keyTokens + Settings().keyTokenRechargeRate, Settings().keyTokenMaxValue);
  info.lastKeyTokenRechargeUtc = dueUtc;
  Fetch(dueUtc);
}

void KeyTokensVisualizer::Fetch(int64_t dueUtc) {
  if (Session::Auth().State.Value != TesselAuth::AuthState::Authenticated) return;  // the next log-in brings the data
  // Notes the time and compares it in one step, so repeated refreshes ask once per due time. It
  // has to follow the log-in check, or a try without log-in would count as asked.
  if (std::exchange(m_FetchedFor, dueUtc) == dueUtc) return;
  tessel::CombinedDataParams wanted;
  wanted.userData = wanted.shopStorefront = true;
  Session::User().FetchCombinedData(wanted);
}

void KeyTokensVisualizer::ShowRecharge(const KeyTokens& tokens) {
  bool isComing = tokens.fullUtc != 0;
  rechargeText->GetObject()->SetActive(isComing);
  // A negative interval turns the offer off. Full tokens hide it too, since fullUtc is 0 then.
  if (watchAdButton)
    watchAdButton->GetObject()->SetActive(
        isComing && Settings().keyTokenAdRefillInterval >= 0 &&
        TesselTime::IsOver(nextAdRefillUTC.Value(), Settings().keyTokenAdRefillInterval * 1000LL));
  if (!isComing) return;
  FormattedNumber timeFormat;
  timeFormat.format = FormatType::TimeDD_HH_MM_Singular;
  // Never below a minute: with 20 seconds left, or with the time already past, it still shows 60
  // seconds.
  float seconds = float(std::max<int64_t>((tokens.fullUtc - TesselTime::ServerUtc()) / 1000, kMinute));
  rechargeText->SetTextValue(LocalizationOrder::FixOrder(timeFormat.UpdateValue(seconds)));
  if (!adRefillText) return;
  // Promises no more than fits: a refill of 5 with 3 missing reads +3.
  int refill = std::min(tokens.Missing(), Settings().keyTokenAdRefillValue);
  adRefillText->SetTextValue(Format("{0}<br><size={1}>+<sprite name=key>{2}", kRefill.Value(),
                                    adRefillText->TextMesh()->fontSize + 5, LocalizationOrder::FixOrder(refill)));
}

// The new time is stored before the request, so the refresh right after it already judges the
// button by it. On an error the earlier value returns even if the widget is gone, because the
// stored time outlives it.
void KeyTokensVisualizer::OnAdRefill(const tessel::HeldPrice& price) {
  auto unlock = [before = nextAdRefillUTC.Value(), widget = Ref(this)](const tessel::ErrorResponse&) {
    nextAdRefillUTC.SetValue(before);
    if (widget) widget->Refresh();
  };
  nextAdRefillUTC.SetValue(TesselTime::ServerUtc() + Settings().keyTokenAdRefillInterval * 1000LL);
  Refresh();
  Session::Backend().Inventory->RefillKeyTokens.Execute({}, {}, unlock, price);
  GameEvents::OnKeyTokensRefill->RaiseGuarded();
}

}  // namespace game
