#include "services/LocalAds.h"

#include <deque>
#include <mutex>

#include "engine/base/Format.h"
#include "engine/graphics/DrawList.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Texture.h"
#include "engine/world/Resources.h"
#include "engine/world/Workers.h"
#include "engine/world/WorldSettings.h"

namespace services {

using engine::Format;

Ads& Ads::Inst() { return *LocalAds::Current; }

// Calls one after the other, never on the main thread.
class LocalAds::Thread : public std::enable_shared_from_this<Thread> {
 public:
  template <class... Args>
  void Call(const Elsewhere<Args...>& listener, const std::type_identity_t<Args>&... args) {
    if (!listener) return;
    {
      std::lock_guard lock(m_Mutex);
      m_Calls.push_back([=] { listener(args...); });
    }
    engine::Workers::Run(nullptr, [self = shared_from_this()] { self->RunNext(); });
  }

 private:
  void RunNext() {
    std::lock_guard turn(m_Turn);
    std::unique_lock lock(m_Mutex);
    std::function<void()> call = std::move(m_Calls.front());
    m_Calls.pop_front();
    lock.unlock();
    call();
  }

  std::mutex m_Turn, m_Mutex;
  std::deque<std::function<void()>> m_Calls;
};

class LocalAds::Ad : public LoadedAd, public std::enable_shared_from_this<Ad> {
 public:
  Ad(LocalAds& ads, Course course) : course(std::move(course)), m_Ads(&ads) {}

  bool CanShow() const override { return course.canShow && !m_IsUsed; }
  void Show(Elsewhere<> onRewarded) override {
    if (!CanShow() || !m_Ads) return;
    m_IsUsed = true;
    m_Ads->OnShow(shared_from_this(), std::move(onRewarded));
  }
  void Destroy() override { m_IsUsed = true; }
  std::vector<Text> SourceNames() const override { return {course.source}; }
  void OnClosed(Elsewhere<> listener) override { onClosed = std::move(listener); }
  void OnPaid(Elsewhere<AdValue> listener) override { onPaid = std::move(listener); }

  Course course;
  Elsewhere<> onClosed;
  Elsewhere<AdValue> onPaid;

 private:
  Ref<LocalAds> m_Ads;
  bool m_IsUsed = false;
};

namespace {

std::optional<AdError> ErrorOf(const Text& text) {
  if (text.IsAbsent()) return {};
  return AdError{3, text};
}

}  // namespace

LocalAds::LocalAds() {
  if (!engine::WorldSettings::Current->driven) usual.seconds = 4;
  engine::Screen::OnOverlay->Add(this, &LocalAds::Draw);
}
LocalAds::~LocalAds() = default;

void LocalAds::Configure(const AdSettings& value) {
  Note("Configure");
  settings = value;
}

void LocalAds::Initialise(Elsewhere<std::vector<AdAdapter>> done) {
  Reply("Initialise", [this, done](const Text& error) {
    std::vector<AdAdapter> states = adapters;
    if (!error.IsAbsent())
      for (AdAdapter& adapter : states) adapter.isReady = false;
    m_Thread->Call(done, states);
  });
}

void LocalAds::SetConsent(const Text& network, bool isGiven) {
  Note(Format("SetConsent {0} {1}", network, isGiven));
  consents.Set(network, isGiven);
}

void LocalAds::SetMetadata(const Text& network, const Text& key, bool value) {
  Note(Format("SetMetadata {0} {1} {2}", network, key, value));
  metadata.Set(network + "/" + key, value);
}

void LocalAds::InitialiseNetwork(const Text& network) { Note("InitialiseNetwork " + network); }

void LocalAds::Load(Kind kind, const Text& unit, const Map<Text, Text>& extras, OnLoaded done) {
  std::string call = (kind == Kind::Rewarded ? "LoadRewarded " : "LoadInterstitial ") + unit.Str();
  for (const auto& [key, value] : extras) call += " " + key.Str() + "=" + value.Str();
  Reply(call, [this, unit, done](const Text& error) {
    Course course = units.Get(unit, usual);
    if (!error.IsAbsent())
      m_Thread->Call(done, nullptr, ErrorOf(error));
    else if (!course.fills)
      m_Thread->Call(done, nullptr, ErrorOf("No fill."));
    else
      m_Thread->Call(done, std::make_shared<Ad>(*this, std::move(course)), std::nullopt);
  });
}

void LocalAds::OnShow(const std::shared_ptr<Ad>& ad, Elsewhere<> onRewarded) {
  Note("Show");
  isShowing = true;
  Later(ad->course.seconds, [this, ad, onRewarded] {
    isShowing = false;
    m_Thread->Call(ad->onPaid, ad->course.value);
    if (ad->course.reward == Course::BeforeClosing) m_Thread->Call(onRewarded);
    m_Thread->Call(ad->onClosed);
    if (ad->course.reward == Course::AfterClosing) m_Thread->Call(onRewarded);
  });
}

void LocalAds::Draw(engine::DrawList* list) {
  auto material = engine::Resources::Load<engine::Material>("Materials/Interface");
  auto picture = engine::Resources::Load<engine::Texture>("Textures/Advertisement");
  if (!isShowing || !material || !picture) return;
  engine::Vector2 size = engine::Screen::Size();
  engine::DrawVertex* corner = list->AddQuads({.material = material.Get(), .texture = picture.Get()}, 1);
  for (engine::Vector2 at : {engine::Vector2(0, 0), {0, 1}, {1, 1}, {1, 0}}) *corner++ = {at * size, at, {}};
}

void LocalAds::OpenInspector(Elsewhere<std::optional<AdError>> done) {
  Reply("OpenInspector", [this, done](const Text& error) { m_Thread->Call(done, ErrorOf(error)); });
}

Text LocalAds::AdvertisingId() {
  Note("AdvertisingId");
  return advertisingId;
}

}  // namespace services
