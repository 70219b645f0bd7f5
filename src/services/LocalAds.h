#pragma once

#include "engine/base/PerWorld.h"
#include "engine/base/Post.h"
#include "services/Ads.h"
#include "services/StandIn.h"

namespace services {

// Answers on foreign threads, as the real one does. A screen with a count-down stands for the advertisement;
// who closes it early gets no reward.
class LocalAds : public Ads, public StandIn {
 public:
  static inline engine::PerWorld<LocalAds> Current;

  // What becomes of an ad. Those of `units` come before `usual`.
  struct Course {
    bool fills = true;
    bool canShow = true;
    Text source = "Local";
    AdValue value{3, 1500, "USD"};
    enum Reward { BeforeClosing, AfterClosing, Never } reward = BeforeClosing;
    double seconds = 0;  // on the screen
  };
  Course usual;  // a few seconds long for real players
  Map<Text, Course> units;

  std::vector<AdAdapter> adapters{{"Local", true}};
  Text advertisingId = "00000000-0000-0000-0000-000000000000";
  Map<Text, bool> consents, metadata;  // by network; by network and key: "Local/gdpr.consent"
  AdSettings settings;
  bool isShowing = false;

  void Configure(const AdSettings& settings) override;
  void Initialise(Elsewhere<std::vector<AdAdapter>> done) override;
  void SetConsent(const Text& network, bool isGiven) override;
  void SetMetadata(const Text& network, const Text& key, bool value) override;
  void InitialiseNetwork(const Text& network) override;
  void Load(Kind kind, const Text& unit, const Map<Text, Text>& extras, OnLoaded done) override;
  void OpenInspector(Elsewhere<std::optional<AdError>> done) override;
  Text AdvertisingId() override;
  void RunOnMain(std::function<void()> work) override { m_Mailbox->Post(std::move(work)); }
  LocalAds();
  ~LocalAds() override;

 private:
  class Ad;
  class Thread;
  void OnShow(const std::shared_ptr<Ad>& ad, Elsewhere<> onRewarded);
  void EndShow(Ad& ad, const Elsewhere<>& onRewarded);
  void ShowCalls();  // the latest

  std::shared_ptr<engine::Mailbox> m_Mailbox = engine::Mailbox::Here();
  std::shared_ptr<Thread> m_Thread = std::make_shared<Thread>();
};

}  // namespace services
