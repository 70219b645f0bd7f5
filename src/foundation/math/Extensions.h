#pragma once

#include "foundation/math/RandomGenerator.h"

namespace game {

template <class K, class V>
struct KeyValue {
  K key;
  V value;
};

// What the backend library does with lists. Those that return a list leave the given one as it is.
namespace Extensions {

template <class T>
bool AddIfNotExists(List<T>& list, const Alike<T>& value) {
  if (list.Contains(value)) return false;
  list.Add(value);
  return true;
}

template <class T>
List<T> Append(List<T> array, const Alike<T>& element) {
  array.Add(element);
  return array;
}
template <class T>
List<T> Prepend(List<T> array, const Alike<T>& element) {
  array.Insert(0, element);
  return array;
}
template <class T>
List<T> Concat(List<T> array1, const List<T>& array2) {  // absent only when both are
  if (!array2.IsAbsent()) array1.Append(array2);
  return array1;
}
template <class T>
List<T> Copy(const List<T>& array) {
  return array;
}
template <class Items>
auto ToArray(const Items& items) {
  return List<std::remove_cvref_t<decltype(*items.begin())>>(items.begin(), items.end());
}

// Elements may stay in their places, unlike with Tools::Shuffle. A seed gives the same order each time.
template <class Items>
Items& Shuffle(Items& items, int seed = -1) {
  RandomStream seeded{uint64_t(seed)};
  RandomStream& stream = seed < 0 ? RandomGenerator::Local() : seeded;
  auto first = std::begin(items);
  for (int m = int(std::end(items) - first); m > 0; --m) std::swap(first[m - 1], first[stream.Int(0, m)]);
  return items;
}

template <class T, class Test>
bool TryFind(const List<T>& items, Test test, T& value) {
  const T* found = items.Find(test);
  value = found ? *found : T();
  return found != nullptr;
}

}  // namespace Extensions

namespace SharedUtility {

using game::KeyValue;

namespace SetPropertyUtility {

template <class T>
bool SetClass(T& currentValue, Alike<T> newValue) {  // whether it changed
  if (currentValue == newValue) return false;
  currentValue = std::move(newValue);
  return true;
}

}  // namespace SetPropertyUtility
}  // namespace SharedUtility
}  // namespace game
