/*
 * Uses a small made-up power to check how a superpower starts, what it costs and how it ends with
 * its hero. A power waits after it is created; Give hands it its config and then the hero's net
 * id, and time has to run before it is ready. Its energy consumers take the price from that
 * config.
 */
#include "match/hero/power/Superpower.h"

#include "match/hero/FightMatch.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/power/SuperpowerMaker.h"
#include "support/net/Hex.h"

namespace game {
namespace {

struct SparkProperties {
  DESCRIBED(SparkProperties)
  FIELD(range, float) = 3;
  FIELD(count, int) = 2;
};
REGISTER(SparkProperties);

class Spark : public Superpower {
  DESCRIBED(Spark, Superpower)

 public:
  SparkProperties Props;

 protected:
  Routine StartUp() override {
    // The base has to finish first: it waits for config and hero, and the properties are read from
    // that config.
    co_await Superpower::StartUp();
    Props = Properties<SparkProperties>();
    EnergyConsumer = std::make_unique<EnergyPerUsageConsumer>(*this);
    // Last, so that settings and consumer are in place by the time the power counts as ready.
    OnReady();
  }
};
REGISTER(Spark);

struct SuperpowerTest : FightMatch {
  Hero& ann = Spawn("ann", {0, 0.01f, 0}, 0, 1);
  Spark& power = host.In([]() -> Spark& {
    Object* object = NewObject("Spark");
    object->AddComponent<net::NetworkIdentity>();
    return *object->AddComponent<Spark>();
  });

  // The argument becomes the inside of the data object. A power's own settings are JSON within a
  // JSON string, hence the double escapes at the caller.
  void Give(const char* data) {
    host.In([&] {
      power.SetConfigJson(Text("{\"id\":\"spark\",\"energy\":{\"energyConsumption\":10},\"data\":{") + data + "}}");
      power.SetCharacterNetId(ann.Character()->NetId());
    });
    Run(0.2);
  }
};

TEST_F(SuperpowerTest, StartsOnceItsHeroIsThere) {
  int started = 0;
  host.In([&] { Superpower::OnInitialized->Add([&](Superpower*) { ++started; }); });
  Run(0.2);
  EXPECT_FALSE(power.IsReady);
  Give("\"properties\":\"{\\\"range\\\":5}\"");
  host.In([&] {
    EXPECT_TRUE(power.IsReady && ann.Status->superpower == &power);
    EXPECT_EQ(ann.Status->energyConfig.energyConsumption, 10);
    EXPECT_EQ(power.Props.range, 5);
    // Not named in the settings, so the default of 2 stays.
    EXPECT_EQ(power.Props.count, 2);
    EXPECT_EQ(started, 1);
    power.ClearChanges();
    // It is true already, so nothing is marked for sending.
    power.SetCanBeUsed(true);
    EXPECT_FALSE(power.HasChanges());
    power.SetCanBeUsed(false);
    net::Writer writer;
    power.WriteState(writer, false);
    EXPECT_EQ(Hex(writer.Bytes()), "04 00");
    power.SetConfigJson("");
    EXPECT_FALSE(power.Config);
    net::NetworkServer::Destroy(ann.GetObject());
  });
  Ref<Spark> left = &power;
  Run(0.1);
  EXPECT_FALSE(left);  // it goes with its hero
}

TEST_F(SuperpowerTest, WorksWithoutSettingsOfItsOwn) {
  Give("");
  EXPECT_TRUE(power.IsReady);
  EXPECT_EQ(power.Props.range, 3);
}

TEST_F(SuperpowerTest, IsPaidForWithEnergy) {
  Give("");
  host.In([&] {
    EnergyPerUsageConsumer usage(power);
    EnergyPerSecondConsumer second(power);
    OverrideBodyEnergyConsumer body(power);
    auto able = [&](float energy) {
      ann.Status->SetEnergy(energy);
      return std::tuple(usage.CanConsume(), second.CanConsume(), body.CanConsume());
    };
    // The price is 10. One use needs more than that, not just as much, so 10 fails and 10.01 will
    // do.
    EXPECT_EQ(able(10), std::tuple(false, true, true));
    EXPECT_EQ(able(3), std::tuple(false, false, false));  // three tenths of a second's price, rounded up
    EXPECT_EQ(able(10.01f), std::tuple(true, true, true));
    ann.Movement->disableUntil = Clock::Now() + 1;
    EXPECT_EQ(able(50), std::tuple(false, false, true));
    ann.Movement->disableUntil = 0;
    usage.Consume();
    EXPECT_EQ(ann.Status->Energy(), 40);
    EXPECT_FALSE(usage.CanConsume());  // at once again
    second.Consume();
    // A step of 0.02 seconds at 10 a second costs 0.2, taken from 40.
    EXPECT_NEAR(ann.Status->Energy(), 39.8f, 1e-4f);
    ann.Movement->ragdoll->SetState(HeroState::Unconscious);
    EXPECT_FALSE(body.CanConsume());
  });
}

TEST_F(SuperpowerTest, UnknownPowersAreLeftOut) {
  host.In([&] {
    EXPECT_FALSE(SuperpowerMaker::Spawn(&ann, SuperpowerConfig("../../secret")));
    EXPECT_EQ(host.lines.back(), "There is no superpower ../../secret");
  });
}

}  // namespace
}  // namespace game
