#include "ui/windows/IncomingQuestions.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/world/Clock.h"
#include "engine/world/World.h"
#include "foundation/time/Time.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UISceneLoader.h"

namespace game {

REGISTER(IncomingQuestions);

namespace {

constexpr double kBreath = 0.3;   // s between two pop-ups, and in which a new one takes no tap
constexpr double kPatience = 30;  // s, in which he sees it
constexpr double kOffence = 60;   // s
constexpr size_t kMostWaiting = 20;

// One person with many accounts can ask without end.
constexpr double kQuiet = 600;  // s
constexpr int kMostWavedAway = 3;

bool CanLapse(const IncomingQuestion& question) { return question.no.IsSet(); }

}  // namespace

// Whoever leaves for a match can't answer any more.
void IncomingQuestions::OnSingletonInitialize() {
  UISceneLoader::OnSceneLoading->Add(this, [this](const Text&) { RefuseAll(); });
  Attention::Enter(this, Attention::Friends,
                   [this] { return m_Shown || !m_Waiting.empty() || Clock::Real() < m_ArrivalEnd; });
}

// The same again takes the former's place, and gets no more time to be seen.
void IncomingQuestions::Ask(IncomingQuestion question) {
  auto isSame = [&](const Entry& entry) {
    return !question.senderId.IsEmpty() && entry.question.senderId == question.senderId &&
           entry.question.text == question.text;
  };
  if (IsIgnored(question)) return;
  size_t most = question.isKept ? kMostWaiting / 2 : kMostWaiting;  // strangers leave room for friends
  if (m_Shown && isSame(*m_Shown)) {
    m_Shown->question = std::move(question);
    m_Shown->since = Clock::Real();
  } else if (auto same = std::ranges::find_if(m_Waiting, isSame); same != m_Waiting.end()) {
    same->question = std::move(question);
    same->since = Clock::Real();
  } else if (m_Waiting.size() < most || !CanLapse(question)) {
    m_Waiting.push_back({std::move(question), Clock::Real()});
  }
}

// Whoever was refused as a stranger may be a friend by now, so one kind of question says nothing of the other.
bool IncomingQuestions::IsIgnored(const IncomingQuestion& question) {
  int wavedAway = 0;
  for (const Refusal& refusal : *s_Refusals) {
    if (refusal.isKept != question.isKept) continue;
    double elapsed = std::abs(Time::ElapsedSinceUTC(refusal.utc));
    if (elapsed < kOffence && refusal.senderId == question.senderId) return true;
    wavedAway += elapsed < kQuiet;
  }
  return question.isKept && wavedAway >= kMostWavedAway;
}

void IncomingQuestions::NoteRefusal(const IncomingQuestion& question) {
  if (question.senderId.IsEmpty()) return;
  std::erase_if(*s_Refusals, [](const auto& former) { return std::abs(Time::ElapsedSinceUTC(former.utc)) >= kQuiet; });
  s_Refusals->push_back({question.senderId, question.isKept, Time::UtcNow()});
}

void IncomingQuestions::OnEachFrame() {
  if (!UIPopup::Main()) return;
  if (m_Shown) Watch();
  DropStale();
  if (Attention::IsTaken(Attention::ToAsk))
    m_BusyUntil = Clock::Real() + kBreath;
  else if (!m_Waiting.empty() && Clock::Real() >= m_BusyUntil)
    ShowNext();
}

void IncomingQuestions::ShowNext() {
  m_Shown = std::move(m_Waiting.front());
  m_Waiting.erase(m_Waiting.begin());
  const IncomingQuestion& question = m_Shown->question;
  if (IsIgnored(question) || IsMoot(question)) return m_Shown.reset();
  m_Shown->seen = 0;

  UIPopupWindow& popup = UIPopup::Main()->Clear().AddTextValue(question.text);
  if (CanLapse(question))
    popup.AddButton(question.no, {this, [this] { End(false); }}).AddCloseButtons({this, &IncomingQuestions::Close});
  popup.AddButton(question.yes, {this, [this] { End(true); }}, question.yesStyle);
  popup.Open();
  m_Filling = popup.TimesEmptied();
  Watch();
}

void IncomingQuestions::Watch() {
  constexpr float kLongestGlance = 0.1f;  // s; whoever has closed his laptop meanwhile has seen no more of it
  UIPopup& popup = *UIPopup::Main();
  if (popup.TimesEmptied() != m_Filling) {
    m_Waiting.insert(m_Waiting.begin(), std::move(*m_Shown));
    return m_Shown.reset();
  }
  if (!World::Current().IsPaused()) m_Shown->seen += std::min(Clock::RealDelta(), kLongestGlance);
  if (Ref<CanvasGroup> touch = popup.uiElement->Get<CanvasGroup>()) touch->interactable = m_Shown->seen >= kBreath;
  if (!CanLapse(m_Shown->question) || (m_Shown->seen < kPatience && !IsStale(*m_Shown))) return;
  const Entry lapsed = std::move(*m_Shown);
  m_Shown.reset();
  popup.Close();
  Lapse(lapsed);
}

bool IncomingQuestions::IsStale(const Entry& entry) {
  return CanLapse(entry.question) && Clock::Real() - entry.since >= entry.question.worth;
}

void IncomingQuestions::DropStale() {
  while (true) {
    auto stale = std::ranges::find_if(m_Waiting, &IncomingQuestions::IsStale);
    if (stale == m_Waiting.end()) return;
    const Entry lapsed = std::move(*stale);
    m_Waiting.erase(stale);
    Lapse(lapsed);
  }
}

// ---- Its end

// Whoever was away has refused nobody: the sender may ask again.
void IncomingQuestions::Lapse(const Entry& entry) {
  const bool wasAsked = entry.seen >= kBreath;
  if (wasAsked && !entry.question.isKept && !IsMoot(entry.question)) entry.question.onNo();
}

void IncomingQuestions::End(bool isYes) {
  constexpr double kLongestWay = 3;  // s, of who was let in
  if (!m_Shown) return;
  IncomingQuestion question = std::move(m_Shown->question);
  m_Shown.reset();
  if (IsMoot(question)) return;
  if (isYes)
    m_ArrivalEnd = Clock::Real() + kLongestWay;
  else
    NoteRefusal(question);
  isYes ? question.onYes() : question.onNo();
}

void IncomingQuestions::Close() {
  if (!m_Shown || !m_Shown->question.isKept) return End(false);
  NoteRefusal(m_Shown->question);
  m_Shown.reset();
}

void IncomingQuestions::RefuseAll() {
  if (m_Shown) m_Waiting.push_back(std::move(*m_Shown));
  m_Shown.reset();
  for (const Entry& entry : std::exchange(m_Waiting, {})) Lapse(entry);
}

}  // namespace game
