#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/base/Map.h"

namespace services {

using engine::Map;
using engine::Text;

struct AdSettings {
  Text maxContentRating;
  std::optional<bool> forChildren, forMinors;
  std::vector<Text> testDevices;
  std::optional<bool> sameAppKey;
};

struct AdAdapter {
  Text name;
  bool isReady = false;
};

struct AdError {
  int code = 0;
  Text message;
};

struct AdValue {
  int precision = 0;  // 0 unknown, 1 estimated, 2 the publisher's, 3 exact
  int64_t millionths = 0;
  Text currency;
};

// What is called on the service's own threads. It may only hand over: Ads::Inst().RunOnMain, asked for beforehand.
template <class... Args>
using Elsewhere = std::function<void(Args...)>;

class LoadedAd {
 public:
  virtual ~LoadedAd() = default;
  virtual bool CanShow() const = 0;
  virtual void Show(Elsewhere<> onRewarded = {}) = 0;
  virtual void Destroy() = 0;
  virtual std::vector<Text> SourceNames() const = 0;  // one for each answer of a network
  virtual void OnClosed(Elsewhere<> listener) = 0;
  virtual void OnPaid(Elsewhere<AdValue> listener) = 0;
};

// Full-screen advertisements, fetched from several networks.
class Ads {
 public:
  static Ads& Inst();  // the current world's
  virtual ~Ads() = default;

  virtual void Configure(const AdSettings& settings) = 0;
  virtual void Initialise(Elsewhere<std::vector<AdAdapter>> done) = 0;

  virtual void SetConsent(const Text& network, bool isGiven) = 0;
  virtual void SetMetadata(const Text& network, const Text& key, bool value) = 0;
  virtual void InitialiseNetwork(const Text& network) = 0;

  enum class Kind { Interstitial, Rewarded };
  using OnLoaded = Elsewhere<std::shared_ptr<LoadedAd>, std::optional<AdError>>;
  virtual void Load(Kind kind, const Text& unit, const Map<Text, Text>& extras, OnLoaded done) = 0;

  virtual void OpenInspector(Elsewhere<std::optional<AdError>> done) = 0;
  virtual Text AdvertisingId() = 0;                        // absent when there is none
  virtual void RunOnMain(std::function<void()> work) = 0;  // any thread; in the next frame
};

}  // namespace services
