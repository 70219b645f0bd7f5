#pragma once

namespace engine {

// The mean and variance of the last samples, about n of them, the newest counting most.
struct ExponentialMovingAverage {
  explicit ExponentialMovingAverage(int n) : alpha(2.0f / (float(n) + 1)) {}

  double Value = 0, Var = 0;
  float alpha;
  bool initialized = false;

  void Add(double newValue) {
    if (!initialized) {
      Value = newValue;
      initialized = true;
      return;
    }
    double delta = newValue - Value;
    Value += alpha * delta;
    Var = (1 - alpha) * (Var + alpha * delta * delta);
  }
};

}  // namespace engine
