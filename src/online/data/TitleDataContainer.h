#pragma once

#include "engine/base/Json.h"
#include "online/data/DataContainer.h"

namespace game {

// One entry of the backend's title data. Until it has come (UpdateCount is 0) the default stands in its place.
template <class T>
class TitleDataContainer : public DataContainer<T> {
 public:
  TitleDataContainer(Text key, T defaultValue) : Key(std::move(key)), DefaultValue(std::move(defaultValue)) {
    DataContainer<T>::UpdateValue(DefaultValue);
    this->UpdateCount = 0;
  }

  const Text Key;
  const T DefaultValue;

  // Throws what doesn't fit, without quoting it: some of it is secret.
  void UpdateJsonValue(const Text& json) {
    if (json.IsEmpty()) return;
    engine::Value tree;
    try {
      tree = ParseJson(json);
    } catch (const FormatFault&) { throw FormatFault("no JSON"); }
    if (!tree.IsNull()) this->UpdateValue(FromTree<T>(tree));
  }
  void OnTitleDataUpdated(const Map<Text, Text>& titleData) { UpdateJsonValue(titleData.Get(Key)); }

  void Destroy() override {
    DataContainer<T>::Destroy();
    this->Value = DefaultValue;
  }
};

}  // namespace game
