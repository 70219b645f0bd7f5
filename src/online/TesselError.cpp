/*
 * Tells the player what a backend failure means for him, in his language, and logs backend
 * responses with their code and raw message. Listeners set up in OnInitialize lead pushed
 * messages, failed log-ins and failed cloud requests to ErrorPopup, while Unasked and Toast hush
 * that path first. For a response, advice is sought from the specific to the general: the obstacle
 * to a log-in, a message that is itself a localization key, the table by code, and last a call to
 * try again. A pop-up from a failed log-in is remembered with its filling, so that a later log-in
 * can clear it and nothing else.
 */
#include "online/TesselError.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/CloudRequest.h"
#include "backend/protocol/Groups.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/ActiveBan.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/windows/UIPopup.h"

namespace game {

using tessel::ErrorCode;
using tessel::ErrorMessage;
using tessel::ErrorResponse;
using tessel::GroupErrorCode;

namespace {

template <class Code>
const char* NameOf(int code) {
  // The null pointer carries the enum's type, by which the table of names is chosen. WordsOf tests
  // the result for null to go on to the next enum.
  return EnumNames_(static_cast<const Code*>(nullptr)).NameOf(code);
}

constexpr const char* kOtherVersion = "#otherVersion";
constexpr const char* kNeedsAddress = "#error_needs_address";  // only the host can name the one that he has called

// Codes of both enums are compared as plain ints and the first match wins, so a number found in
// both would get the advice of the earlier row.
constexpr std::pair<int, const char*> kAdvice[] = {
    {int(GroupErrorCode::LimitReached), "#error_full"},   {int(GroupErrorCode::MemberLimitReached), "#error_full"},
    {int(GroupErrorCode::DoesNotExist), "#error_gone"},   {int(GroupErrorCode::MemberDoesNotExist), "#error_gone"},
    {int(ErrorCode::Unauthorized), "#error_signed_out"},  {int(ErrorCode::Forbidden), "#error_forbidden"},
    {int(ErrorCode::RequestTimeout), "#error_no_answer"}, {int(ErrorCode::Locked), "#error_busy"},
    {int(ErrorCode::TooManyRequests), "#error_too_fast"}};

// A backend's own words must not dress up as the game's.
bool IsPlain(const Text& words) {
  // The cast matters: std::isalnum is undefined for a negative char, which bytes beyond ASCII can
  // be. Blanks and the angle brackets of markup fail, so "host:7777" passes and "<b>host" doesn't.
  auto isPlain = [](char c) { return std::isalnum(uint8_t(c)) || c == '.' || c == ':' || c == '-'; };
  return !words.IsEmpty() && words.Size() <= 100 && std::ranges::all_of(words.View(), isPlain);
}

// At a log-in he may have to start the game otherwise, or to ask his host. Of a backend's reasons he reads those that
// the game's own texts know.
Text DetailedAdvice(const ErrorResponse& error) {
  const auto obstacle = tessel::LogInObstacle::Of(error);
  // A flag and its value stay on one line: Arabic would turn their order.
  auto advice = [](const char* key, const Text& word) {
    return Format(Localization::Translate(key), LocalizationOrder::FixOrder(word));
  };
  // What the player can act on at once goes before the general advice for the code.
  if (IsPlain(obstacle.endpoint)) return advice("#error_other_address", "-endpoint\u00A0" + obstacle.endpoint);
  if (IsPlain(obstacle.deviceCode)) return advice("#error_new_device", obstacle.deviceCode);
  if (error.code == int(ErrorCode::Locked) && ActiveBan(TesselManager::Inst()->User->Data.Value))
    return Localization::Translate("#banned_title");  // the menu says more
  const Text reason = error.message.Trim();
  if (reason == kNeedsAddress) {
    // The port is cut off: "host:7777" becomes "host".
    const Text called = TesselManager::Inst()->Client->Client->Line().dialled;
    return advice(kNeedsAddress, "-address\u00A0" + called.Split(':').front());
  }
  return Localization::HasLocalized(reason) ? Localization::Translate(reason) : TesselError::AdviceFor(error.code);
}

// The code is for whoever helps the player.
void Show(int code, const Text& advice, const LocalizedKey& buttonTextKey, const Callback<>& onClick) {
  Ref<UIPopup> popup = UIPopup::Main();
  // An open pop-up keeps its text, so the first of several failures stays on the screen.
  if (!popup || popup->IsOpen()) return;
  popup->Clear().SetTitle(code == int(ErrorCode::RequestTimeout) ? LoKeys::TimeOut : LoKeys::Error);
  popup->AddTextValue(advice)
      .AddTextValue(Format("<size=26>{0}</size>", LocalizationOrder::FixOrder(Format("[{0}]", code))))
      .AddButton(buttonTextKey, onClick)
      .Open();
}

Text WordsOf(const ErrorResponse& error) {
  const char* name = NameOf<ErrorCode>(error.code);
  if (!name) name = NameOf<GroupErrorCode>(error.code);
  return Format("[{0}] Error: {1}<br>{2}", error.code, Text(name), error.message);
}

}  // namespace

void TesselError::OnInitialize() {
  tessel::TesselClient& client = *m_Manager->Client;
  client.Client->Messages.AddListener<ErrorMessage>(this,
                                                    [this](int, const ErrorMessage& error) { ErrorPopup(error); });
  auto onError = [this](const ErrorResponse& error) { ErrorPopup(error); };
  // Log-in errors take a way of their own, since the session deals with some of them itself and
  // the player needn't hear of those.
  client.Auth->OnLogInError.Add(this, &TesselError::OnLogInError);
  client.Auth->OnLogInResponse.Add(this, [this](const auto&) { OnLoggedIn(); });
  tessel::CloudRequestEvents::OnErrorResponse->Add(this, onError);
}

void TesselError::OnLogInError(const ErrorResponse& error) {
  const tessel::TesselClient& client = *m_Manager->Client;
  // A timeout is passed over if another log-in is under way or the line is down. If the line
  // stands and nothing is being asked, he is told.
  const bool isLostWithLine =
      error.code == int(ErrorCode::RequestTimeout) && (client.Auth->IsRequesting() || !client.Client->Connected());
  // The session tries again, or does so already.
  if (error.code == int(ErrorCode::TooManyRequests) || isLostWithLine) return Log::Info(WordsOf(error));
  Ref<UIPopup> popup = UIPopup::Main();
  // Has to be read before ErrorPopup, which opens the pop-up: afterwards one couldn't tell his
  // message from an older one that was left standing.
  bool isFree = popup && !popup->IsOpen();
  ErrorResponse told = error;  // no game of the backend's own version is refused so
  if (error.code == int(ErrorCode::Unauthorized) && !Localization::HasLocalized(error.message))
    told.message = kOtherVersion;
  ErrorPopup(told);
  if (!isFree) return;
  m_LogInPopup = popup;
  // Taken after ErrorPopup, as the Clear in Show would make an earlier count out of date.
  m_Filling = popup->TimesEmptied();
}

void TesselError::OnLoggedIn() {
  // If something else has been put into the pop-up since, the counts differ and it stays open.
  if (m_LogInPopup && m_LogInPopup->IsOpen() && m_LogInPopup->TimesEmptied() == m_Filling) m_LogInPopup->Clear();
}

Callback<ErrorResponse> TesselError::Unasked() {
  return {this, [this](const ErrorResponse& error) {
            Log::Info(WordsOf(error));
            Hush();
          }};
}

Text TesselError::AdviceFor(int code) {
  // An unknown code falls through to the general text, so callers get words in either case.
  for (auto [known, key] : kAdvice)
    if (known == code) return Localization::Translate(key);
  return Localization::Translate("#error_try_again");
}

// DoesNotExist returns before the log line as well. Toast makes no such exception, which is why
// the table has words for that code.
void TesselError::ErrorPopup(const ErrorResponse& error, const LocalizedKey& buttonTextKey, const Callback<>& onClick) {
  if (error.code == int(GroupErrorCode::DoesNotExist)) return;  // it is gone, as wanted
  Log::Error(WordsOf(error));
  Show(error.code, DetailedAdvice(error), buttonTextKey, onClick);
}

void TesselError::ErrorPopup(const ErrorMessage& error, const LocalizedKey& buttonTextKey, const Callback<>& onClick) {
  // A pushed message gets advice by its code alone; its own text is neither shown nor logged.
  Show(error.code, AdviceFor(error.code), buttonTextKey, onClick);
}

void TesselError::Toast(const ErrorResponse& error) {
  Log::Info(WordsOf(error));
  // Without this the listener to OnErrorResponse would open a pop-up for the same failure.
  Hush();
  // Unlike the pop-up, a toast that is still open is filled anew: the latest failure wins.
  if (Ref<UIPopup> toast = UIPopup::Toast()) toast->Clear().SetTitleValue(DetailedAdvice(error)).Open();
}

void TesselError::TellUnreachable(const Text& textKey) {
  constexpr float kSeconds = 10;  // to tell his host of it
  // The backend gets the key and not the translated text, so reports read alike whatever the
  // player's language.
  m_Manager->Client->Request(
      tessel::LogUserEventRequest{.name = tessel::kUnreachableEvent, .parameters = {{"of", textKey}}}, {}, {});
  const Text text = Localization::Translate(textKey);
  if (Ref<UIPopup> toast = UIPopup::Toast())
    toast->Clear().SetTitleValue(Format(text, LocalizationOrder::FixOrder("UDP"))).SetCloseTimer(kSeconds).Open();
}

// The flag is static and belongs to no single request, so it has to be set from within the error
// callback that it is meant for.
void TesselError::Hush() { *tessel::CloudRequestEvents::IsHushed = true; }

}  // namespace game
