#include "online/TesselError.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/CloudRequest.h"
#include "backend/protocol/Groups.h"
#include "online/TesselManager.h"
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

// The backend's words are for whoever helps the player; the title is for him.
void Show(int code, const Text& text, const LocalizedKey& buttonTextKey, const Callback<>& onClick) {
  Ref<UIPopup> popup = UIPopup::Main();
  if (!popup || popup->IsOpen()) return;
  popup->Clear().SetTitle(code == int(ErrorCode::RequestTimeout) ? LoKeys::TimeOut : LoKeys::Error);
  popup->AddTextValue(text).AddButton(buttonTextKey, onClick).Open();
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

void TesselError::ErrorPopup(const ErrorResponse& error, const LocalizedKey& buttonTextKey, const Callback<>& onClick) {
  if (error.code == int(GroupErrorCode::DoesNotExist)) return;  // it is gone, as wanted
  const char* name = NameOf<ErrorCode>(error.code);
  if (!name) name = NameOf<GroupErrorCode>(error.code);
  Text text = Format("[{0}] Error: {1}<br>{2}", error.code, Text(name), error.message);
  Log::Error(text);
  Show(error.code, text, buttonTextKey, onClick);
}

void TesselError::ErrorPopup(const ErrorMessage& error, const LocalizedKey& buttonTextKey, const Callback<>& onClick) {
  Show(error.code, error.ToText(), buttonTextKey, onClick);
}

}  // namespace game
