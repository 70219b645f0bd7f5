#pragma once

namespace game {

class Superpower;

// What a power's button is for. Bots learn from it, too.
enum class PowerUse {
  Tap,
  Hold,       // as long as it shall last
  HoldToHit,  // readied so, it is fired by hits
  Ride,       // held, while another body stands in for the hero's, which bots can't steer
};

// How a power is paid for with its hero's energy.
class EnergyConsumer {
 public:
  explicit EnergyConsumer(game::Superpower& superpower) : Superpower(superpower) {}
  virtual ~EnergyConsumer() = default;

  game::Superpower& Superpower;

  virtual PowerUse Use() const = 0;
  virtual void Consume() = 0;
  virtual bool CanConsume() const;  // its hero is on its feet, and in command of itself

 protected:
  bool IsHealthy() const;  // neither knocked out nor dead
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

  PowerUse Use() const override { return PowerUse::Tap; }
  void Consume() override;
  bool CanConsume() const override;
};

// Nothing while it is held ready, and for each hit.
class EnergyActivatedPerUsageConsumer : public EnergyPerUsageConsumer {
 public:
  using EnergyPerUsageConsumer::EnergyPerUsageConsumer;

  PowerUse Use() const override { return PowerUse::HoldToHit; }
};

// As long as it is on.
class EnergyPerSecondConsumer : public EnergyConsumer {
 public:
  using EnergyConsumer::EnergyConsumer;

  PowerUse Use() const override { return PowerUse::Hold; }
  void Consume() override;  // each frame
  bool CanConsume() const override;

 protected:
  bool HasReserve() const;
};

// As long as another body stands in for the hero's.
class OverrideBodyEnergyConsumer : public EnergyPerSecondConsumer {
 public:
  using EnergyPerSecondConsumer::EnergyPerSecondConsumer;

  PowerUse Use() const override { return PowerUse::Ride; }
  bool CanConsume() const override;
};

}  // namespace game
