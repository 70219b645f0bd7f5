#pragma once

#include "engine/base/Value.h"
#include "engine/world/Component.h"
#include "foundation/prefs/PersistentValue.h"

namespace game {

struct MatchResultMessage;

// Tells the backend what happens in the game, and waits for no answer.
//   TesselAnalytics::LogEvent("hero_unlocked", {"Hero Id", heroId});
class TesselAnalytics : public Component {
  DESCRIBED(TesselAnalytics, Component)

 public:
  // A key or a value, as it travels.
  struct Item {
    template <class T>
    Item(const T& plain) : value(plain) {}
    template <class T>
    requires std::is_enum_v<T> Item(const T& member) : value(Text(EnumText(member))) {}
    Item(const char* text) : value(text) {}
    Item(const Text& text) : value(text.IsAbsent() ? Value() : Value(text)) {}
    Item(float number) : value(double(number)) {}

    Value value;
  };

  // Keys and values in turn. A pair with an empty key or an absent value is left out.
  static void LogEvent(const Text& eventName, const std::vector<Item>& bodyKeyValues = {});

  void OnCreate() override;

 private:
  void HearOfProgress();
  void HearOfEconomy();
  void HearOfFirstSteps();
  void HearOfOthers();
  void OnBackendAuthenticated();
  void ReportDeviceOnce();
  void OnMatchResultReceived(const MatchResultMessage* result);
  static void LogDeviceInfo(const Text& advertisingId);

  static inline const PersistentBool deviceInfoReported{"device_info_reported"};
  bool isAuthenticated = false;
};

}  // namespace game
