#pragma once

#include "match/bots/AI_Module.h"
#include "models/SuperpowerConfig.h"

namespace game {

enum class PowerUse;

// Uses the hero's power, as a person would: not at once when it can, and with somebody near whom it may concern. This
// one is for powers that bots can't use.
class AI_Superpower : public AI_Module {
 public:
  static std::unique_ptr<AI_Superpower> For(PowerUse use);

 protected:
  void OnInitialize() override;
  float Price() const { return config ? config->energy.energyConsumption : 0; }  // each time, or for a second

  Shared<SuperpowerConfig> config;
};

class AI_DecidingSuperpower : public AI_Superpower {
 protected:
  AI_DecidingSuperpower(double interval) : checkInterval(interval) {}
  void OnInitialize() override;
  void OnUpdate() override;
  virtual bool IsBusy() const { return false; }
  virtual float LeastEnergy() const { return Price(); }  // it never begins with less
  virtual void Use() = 0;

  float minRequiredEnergy = 0;  // this time

 private:
  bool IsEnemyNear() const;

  double checkInterval, nextCheckTime = 0;
  bool checkForEnemiesInProximity = false;
};

// A tap.
class AI_SuperpowerPerUsage : public AI_DecidingSuperpower {
 public:
  AI_SuperpowerPerUsage() : AI_DecidingSuperpower(1) {}

 private:
  void Use() override;
};

// Held as long as the energy lasts, or about half of that.
class AI_SuperpowerPerSecond : public AI_DecidingSuperpower {
 public:
  AI_SuperpowerPerSecond() : AI_DecidingSuperpower(1) {}

 protected:
  void Use() override;

 private:
  bool IsBusy() const override;
  float LeastEnergy() const override;
};

// Readied, then fired by hits.
class AI_SuperpowerActivateAndHit : public AI_DecidingSuperpower {
 public:
  AI_SuperpowerActivateAndHit() : AI_DecidingSuperpower(0.3) {}

 private:
  void OnInitialize() override;
  void Use() override;

  double nextHitPressTime = 0;
};

}  // namespace game
