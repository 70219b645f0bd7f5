#pragma once

namespace game {

class Superpower;

// How a power is paid for with its hero's energy. Bots tell by the class how a power is used.
class EnergyConsumer {
 public:
  explicit EnergyConsumer(game::Superpower& superpower) : Superpower(superpower) {}
  virtual ~EnergyConsumer() = default;

  game::Superpower& Superpower;

  virtual void Consume() = 0;
  virtual bool CanConsume() const;  // its hero is in command of itself

 protected:
  float Energy() const;
  float Price() const;
  void Pay(float energy);
};

// Once for each use.
class EnergyPerUsageConsumer : public EnergyConsumer {
 public:
  using EnergyConsumer::EnergyConsumer;

  float minDelay = 0.05f;               // seconds between uses
  double lastConsumptionTimestamp = 0;  // game time

  void Consume() override;
  bool CanConsume() const override;
};

// Nothing while it is held ready, and for each hit.
class EnergyActivatedPerUsageConsumer : public EnergyPerUsageConsumer {
 public:
  using EnergyPerUsageConsumer::EnergyPerUsageConsumer;
};

// As long as it is on.
class EnergyPerSecondConsumer : public EnergyConsumer {
 public:
  using EnergyConsumer::EnergyConsumer;

  void Consume() override;  // each frame
  bool CanConsume() const override;

 protected:
  bool HasReserve() const;
};

// As long as another body stands in for the hero's.
class OverrideBodyEnergyConsumer : public EnergyPerSecondConsumer {
 public:
  using EnergyPerSecondConsumer::EnergyPerSecondConsumer;

  bool CanConsume() const override;
};

}  // namespace game
