#pragma once

#include "engine/base/Json.h"
#include "foundation/core/Engine.h"
#include "models/Fresh.h"

namespace game {

// What fights bring to the hero's energy, and what its power takes.
struct EnergyConfig {
  DESCRIBED(EnergyConfig)
  FIELD(punchValue, float) = 5;
  FIELD(headbuttValue, float) = 6.5f;
  FIELD(kickValue, float) = 6.5f;
  FIELD(thrownObjectValue, float) = 8;
  FIELD(knockOutValue, float) = 16;
  FIELD(killValue, float) = 24;
  FIELD(gotKnockedOutValue, float) = 0;
  FIELD(damageReceivedValue, float) = 0;
  FIELD(energyConsumption, float) = 5;
};

struct SuperpowerUIConfig {
  enum class SuperButtonType { None = 10, Button = 0, Toggle = 1 };

  DESCRIBED(SuperpowerUIConfig)
  FIELD(buttonType, SuperButtonType) = SuperButtonType::Button;
  FIELD(initialState, bool) = false;  // of a toggle
  FIELD(useReadyButton, bool) = false;
  FIELD(lockToggle, bool) = false;  // it stays down
  FIELD(energyBarSegmentCount, int) = 0;
};
ENUM_NAMES(SuperpowerUIConfig::SuperButtonType, None, Button, Toggle)

struct SuperpowerConfig {
  DESCRIBED(SuperpowerConfig)
  FIELD(id, Text);
  FIELD(energy, EnergyConfig);
  FIELD(uiConfig, SuperpowerUIConfig);
  FIELD(data, Map<Text, Value>) = Fresh;  // the power's own settings, each as JSON text

  explicit SuperpowerConfig(Text powerId = {}) : id(std::move(powerId)) {}

  // That of a hero at a level; absent when it has none.
  static Shared<SuperpowerConfig> Get(const Text& heroId, int level);

  template <class T>
  T Deserialize(const Text& key, T defaultValue) const {
    const Value* value = data.Find(key);
    if (!value) return defaultValue;
    if (!value->AsText()) throw FormatFault(key.Str() + " is " + value->KindName() + " instead of a text.");
    if constexpr (engine::Describe::IsDescribed<T>) WarnOfUnknown(ClassOf<T>(), *value->AsText());
    return FromJson<T>(*value->AsText());
  }
  template <class T>
  void Serialize(const Text& key, const T& value) {
    data.Set(key, ToJson(value));
  }

 private:
  void WarnOfUnknown(const ClassInfo& settings, const Text& json) const;
};

// A hero's power from a level on.
struct ProgressiveSuperpower {
  DESCRIBED(ProgressiveSuperpower)
  FIELD(localizedName, Text);
  FIELD(localizedDescription, Text);
  FIELD(requiredLvl, int) = 0;
  FIELD(config, Shared<SuperpowerConfig>);
};

}  // namespace game
