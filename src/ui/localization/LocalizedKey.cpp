/*
 * Turns a key into its text in the current language and reads or writes the key as JSON. The text
 * isn't kept, so each call follows the language of that moment.
 */
#include "ui/localization/LocalizedKey.h"

#include "ui/localization/Localization.h"

namespace game {

REGISTER(LocalizedKey);

Text LocalizedKey::Value() const {
  Text text = Localization::TryGetLocalized(key);
  // A key that was never set is no error, so it isn't logged.
  if (text.IsAbsent() && IsSet()) Log::Error("Localized key is not found: " + key);
  return text;
}

// For callers that expect gaps: a missing text gives the default without a log entry.
Text LocalizedKey::TryGetValue(const Text& defaultValue) const {
  Text text = Localization::TryGetLocalized(key);
  return text.IsAbsent() ? defaultValue : text;
}

void LocalizedKey::ReadJson(const engine::Value& value, JsonReader& reader) {
  // Both "Yes" and {"key": "Yes"} are read as the same key; WriteJson writes the plain form.
  const engine::Value& text = value.AsObject() ? value["key"] : value;  // a record in the backend's title data
  if (!text.AsText()) reader.Fail("a localisation key", text);
  key = *text.AsText();
}

void LocalizedKey::WriteJson(std::string& out) const { engine::WriteJson(TypeOf<Text>(), &key, out); }

}  // namespace game
