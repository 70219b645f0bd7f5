#pragma once

#include "engine/base/Described.h"
#include "foundation/math/MathX.h"
#include "foundation/math/RandomGenerator.h"
#include "foundation/time/Logger.h"

namespace game {

struct RandomDropBase {
  DESCRIBED(RandomDropBase)
};

// Draws entries as often as their weights say.
template <class T>
struct RandomDrop : RandomDropBase {
  DESCRIBED(RandomDrop, RandomDropBase)
  FIELD(drops, List<T>) = List<T>::Empty();
  FIELD(weights, List<float>) = List<float>::Empty();
  std::shared_ptr<RandomStream> seed;  // instead of the thread's numbers

  RandomDrop() = default;
  RandomDrop(List<T> items, List<float> itemWeights) : drops(std::move(items)), weights(std::move(itemWeights)) {}

  int Count() const { return drops.Count(); }

  int DropIndex() const {  // -1 when there is nothing to draw
    if (weights.Count() != drops.Count()) {
      Logger::Error("Random Drop is invalid, weights count should be equal to drops");
      return -1;
    }
    if (Count() < 2) return Count() - 1;
    float sum = 0;
    for (float weight : weights) sum += weight;
    sum *= float((seed ? *seed : RandomGenerator::Local()).Unit());
    int last = -1;  // rounding may leave a rest behind the last entry
    for (int i = 0; i < Count(); ++i) {
      sum -= weights[i];
      if (sum <= MathX::Epsilon) return i;
      if (weights[i] > 0) last = i;
    }
    return last;
  }
  T Drop() const {
    int index = DropIndex();
    return index < 0 ? T() : drops[index];
  }
  T DropAndRemove() {
    int index = DropIndex();
    if (index < 0) return T();
    T drop = drops[index];
    RemoveIndex(index);
    return drop;
  }

  void Add(T item, float weight) {
    drops.Add(std::move(item));
    weights.Add(weight);
  }
  int SetWeight(const T& target, float weight) {  // the index of the first such entry, or -1
    int index = drops.IndexOf(target);
    if (index >= 0) weights[index] = weight;
    return index;
  }
  void RemoveIndex(int index) {
    drops.RemoveAt(index);
    weights.RemoveAt(index);
  }
  void Clear() {
    drops.Clear();
    weights.Clear();
  }

  void OnDeserializingMethod() {  // what JSON brings replaces the constructor's entries
    drops = List<T>::Empty();
    weights = List<float>::Empty();
  }
};
REGISTER_TEMPLATE(RandomDrop)

using RandomBoolDrop = RandomDrop<bool>;
using RandomIntDrop = RandomDrop<int>;
using RandomFloatDrop = RandomDrop<float>;
using RandomStringDrop = RandomDrop<Text>;

}  // namespace game
