/*
 * Plays the course set for each ad unit: Load answers with an Ad or an error, Show opens a screen,
 * and EndShow reports how it ended. The state changes in the replies and timers here, while the
 * callers' listeners go through one Thread, which runs them on workers in the order they were
 * queued. An Ad is shared by its caller, the close callback and the timer, so it lives until its
 * show is over even if the caller drops it.
 */
#include "services/LocalAds.h"

#include <deque>
#include <mutex>

#include "engine/base/Format.h"
#include "engine/world/Workers.h"
#include "engine/world/WorldSettings.h"
#include "services/LocalAdScreen.h"

namespace services {

using engine::Format;

Ads& Ads::Inst() { return *LocalAds::Current; }

// Calls one after the other, never on the main thread.
class LocalAds::Thread : public std::enable_shared_from_this<Thread> {
 public:
  // Copies the listener and its arguments into the queue, so they may go out of scope at the
  // caller. An empty listener is skipped.
  template <class... Args>
  void Call(const Elsewhere<Args...>& listener, const std::type_identity_t<Args>&... args) {
    if (!listener) return;
    {
      std::lock_guard lock(m_Mutex);
      m_Calls.push_back([=] { listener(args...); });
    }
    // One run for each queued call, so RunNext always finds an entry. The shared pointer keeps the
    // queue alive until the last run.
    engine::Workers::Run(nullptr, [self = shared_from_this()] { self->RunNext(); });
  }

 private:
  void RunNext() {
    // Held during the call too: the next worker can't take an entry before this one has finished,
    // which keeps the order.
    std::lock_guard turn(m_Turn);
    std::unique_lock lock(m_Mutex);
    std::function<void()> call = std::move(m_Calls.front());
    m_Calls.pop_front();
    // Released before the call, so that others, and the listener itself, can queue more meanwhile.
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
    // An ad shows once; after this, or after Destroy, CanShow says no.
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
  Ref<LocalAdScreen> screen;
  bool hasEnded = false;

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
  // Driven worlds keep the 0 seconds of Course, so nobody waits for an ad there.
  if (!engine::WorldSettings::Current->driven) usual.seconds = 4;
}
LocalAds::~LocalAds() = default;

void LocalAds::Configure(const AdSettings& value) {
  Note("Configure");
  settings = value;
}

void LocalAds::Initialise(Elsewhere<std::vector<AdAdapter>> done) {
  Reply("Initialise", [this, done](const Text& error) {
    // A copy, so that a failure reports every adapter as not ready without changing what is set in
    // adapters.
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
    // Looked up when the answer comes, not when Load is called, so a change to units in between
    // still counts. An error goes before the course; a course that can't show is still loaded, and
    // only its CanShow refuses.
    Course course = units.Get(unit, usual);
    if (!error.IsAbsent())
      m_Thread->Call(done, nullptr, ErrorOf(error));
    else if (!course.fills)
      m_Thread->Call(done, nullptr, ErrorOf("No fill."));
    else
      m_Thread->Call(done, std::make_shared<Ad>(*this, std::move(course)), std::nullopt);
  });
}

// Starts two ways to the end: a tap on the close button, which passes no reward listener, and the
// timer, which passes the real one. Without the template there is no screen, but the timer still
// ends the ad.
void LocalAds::OnShow(const std::shared_ptr<Ad>& ad, Elsewhere<> onRewarded) {
  Note("Show");
  isShowing = true;
  ad->screen = LocalAdScreen::Open("Prefabs/Services/Advertisement", {this, [this, ad] { EndShow(*ad, {}); }});
  if (ad->screen) ad->screen->CountDown(ad->course.seconds);
  Later(ad->course.seconds, [this, ad, onRewarded] { EndShow(*ad, onRewarded); });
}

// The first of tap and timer wins; hasEnded turns the other away. The listeners are queued as
// paid, reward if BeforeClosing, closed, reward if AfterClosing. With Never, or after an early
// tap, no reward is reported.
void LocalAds::EndShow(Ad& ad, const Elsewhere<>& onRewarded) {
  if (std::exchange(ad.hasEnded, true)) return;
  isShowing = false;
  if (ad.screen) ad.screen->Close();
  m_Thread->Call(ad.onPaid, ad.course.value);
  if (ad.course.reward == Course::BeforeClosing) m_Thread->Call(onRewarded);
  m_Thread->Call(ad.onClosed);
  if (ad.course.reward == Course::AfterClosing) m_Thread->Call(onRewarded);
}

void LocalAds::OpenInspector(Elsewhere<std::optional<AdError>> done) {
  Reply("OpenInspector", [this, done](const Text& error) {
    if (error.IsAbsent()) ShowCalls();
    m_Thread->Call(done, ErrorOf(error));
  });
}

void LocalAds::ShowCalls() {
  constexpr size_t kLines = 22;
  Ref<LocalAdScreen> screen = LocalAdScreen::Open("Prefabs/Services/AdInspector", {});
  // Starts at the latest 22: of 30 calls it shows 8 to 29, of 5 all from 0. Without the template
  // the loop doesn't run. No CountDown is set, so OnLateFrame leaves this text alone.
  for (size_t i = calls.size() - std::min(calls.size(), kLines); screen && i < calls.size(); ++i)
    screen->label->text += calls[i] + "\n";
}

Text LocalAds::AdvertisingId() {
  Note("AdvertisingId");
  return advertisingId;
}

}  // namespace services
