#pragma once

#include "models/OwnedItems.h"
#include "online/data/DataContainer.h"
#include "online/data/TesselTime.h"

namespace game {

// What a player owns of one kind: an entry for each known id, owned or not, in the order of these ids.
//   InventoryContainer<InventoryHero> Heroes{GD::IDs::HERO_IDS};      Heroes.Find("h_panda")->IsUnlocked()
template <class T>
class InventoryContainer : public DataContainer<List<Shared<T>>> {
 public:
  explicit InventoryContainer(List<Text> targetIds) : TargetIds(std::move(targetIds)) { Reset(); }

  const List<Text> TargetIds;

  bool HasValue() const override { return this->m_HasValue && this->UpdateCount > 0; }

  void Reset() {  // tells nobody
    this->Value = List<Shared<T>>::Empty();
    for (const Text& id : TargetIds) this->Value.Add(NewItem(id));
    this->UpdateCount = 0;
  }
  template <class Row>
  void UpdateValues(const List<Shared<Row>>& items) {  // the backend's
    Fill(items);
    this->RaiseOnUpdated();
  }
  template <class Row>
  void Fill(const List<Shared<Row>>& items) {  // the same, and tells nobody yet
    Reset();
    for (const Shared<Row>& item : items) {
      if (!item) continue;
      if (Shared<T> own = Find(item->id))
        own->SetValues(*item);
      else
        Log::Error("Item is not defined in Backend Constants : " + item->id);
    }
    this->m_HasValue = true;
  }

  void RemoveExpired() {
    bool isChanged = false;
    for (Shared<T>& item : this->Value) {
      if (item->expire <= 0 || item->expire >= TesselTime::ServerUtc()) continue;
      item = NewItem(item->id);
      isChanged = true;
    }
    if (isChanged) this->RaiseOnUpdated();
  }

  virtual Shared<T> Find(const Text& itemId) const {  // absent for an unknown id
    const Shared<T>* found = this->Value.Find([&](const Shared<T>& item) { return item->id == itemId; });
    return found ? *found : nullptr;
  }
  const Shared<T>* begin() const { return this->Value.begin(); }
  const Shared<T>* end() const { return this->Value.end(); }

 private:
  static Shared<T> NewItem(const Text& id) {
    auto item = Shared<T>::Make();
    item->id = id;
    return item;
  }
};

}  // namespace game
