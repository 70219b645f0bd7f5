#include "online/TesselError.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/CloudRequest.h"
#include "backend/protocol/Groups.h"
#include "online/TesselManager.h"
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
  return EnumNames_(static_cast<const Code*>(nullptr)).NameOf(code);
}

constexpr std::pair<int, const char*> kAdvice[] = {
    {int(GroupErrorCode::LimitReached), "#error_full"},   {int(GroupErrorCode::MemberLimitReached), "#error_full"},
    {int(GroupErrorCode::DoesNotExist), "#error_gone"},   {int(GroupErrorCode::MemberDoesNotExist), "#error_gone"},
    {int(ErrorCode::Unauthorized), "#error_signed_out"},  {int(ErrorCode::Forbidden), "#error_forbidden"},
    {int(ErrorCode::RequestTimeout), "#error_no_answer"}, {int(ErrorCode::Locked), "#error_busy"},
    {int(ErrorCode::TooManyRequests), "#error_too_fast"}};

// The code is for whoever helps the player.
void Show(int code, const LocalizedKey& buttonTextKey, const Callback<>& onClick) {
  Ref<UIPopup> popup = UIPopup::Main();
  if (!popup || popup->IsOpen()) return;
  popup->Clear().SetTitle(code == int(ErrorCode::RequestTimeout) ? LoKeys::TimeOut : LoKeys::Error);
  popup->AddTextValue(TesselError::AdviceFor(code))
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
  client.Auth->OnLogInError.Add(this, onError);
  tessel::CloudRequestEvents::OnErrorResponse->Add(this, onError);
}

Callback<ErrorResponse> TesselError::Unasked() {
  return {this, [this](const ErrorResponse& error) {
            Log::Info(WordsOf(error));
            Hush();
          }};
}

Text TesselError::AdviceFor(int code) {
  for (auto [known, key] : kAdvice)
    if (known == code) return Localization::Translate(key);
  return Localization::Translate("#error_try_again");
}

void TesselError::ErrorPopup(const ErrorResponse& error, const LocalizedKey& buttonTextKey, const Callback<>& onClick) {
  if (error.code == int(GroupErrorCode::DoesNotExist)) return;  // it is gone, as wanted
  Log::Error(WordsOf(error));
  Show(error.code, buttonTextKey, onClick);
}

void TesselError::ErrorPopup(const ErrorMessage& error, const LocalizedKey& buttonTextKey, const Callback<>& onClick) {
  Show(error.code, buttonTextKey, onClick);
}

void TesselError::Toast(const ErrorResponse& error) {
  Log::Info(WordsOf(error));
  Hush();
  if (Ref<UIPopup> toast = UIPopup::Toast()) toast->Clear().SetTitleValue(AdviceFor(error.code)).Open();
}

void TesselError::Hush() { *tessel::CloudRequestEvents::IsHushed = true; }

}  // namespace game
