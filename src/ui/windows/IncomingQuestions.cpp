#include "ui/windows/IncomingQuestions.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/world/Clock.h"
#include "foundation/time/Time.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UISceneLoader.h"

namespace game {

REGISTER(IncomingQuestions);

namespace {

constexpr double kBreath = 0.3;   // s between two pop-ups, and in which a new one takes no tap
constexpr double kPatience = 30;  // s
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
  Attention::Enter(this, Attention::Friends, [this] { return m_Shown || !m_Waiting.empty(); });
}

// The same again takes the former's place, and no more time.
void IncomingQuestions::Ask(IncomingQuestion question) {
  auto isSame = [&](const Entry& entry) {
    return !question.senderId.IsEmpty() && entry.question.senderId == question.senderId &&
           entry.question.text == question.text;
  };
  if (IsIgnored(question)) return;
  size_t most = question.isKept ? kMostWaiting / 2 : kMostWaiting;  // strangers leave room for friends
  if (m_Shown && isSame(*m_Shown)) {
    m_Shown->question = std::move(question);
  } else if (auto same = std::ranges::find_if(m_Waiting, isSame); same != m_Waiting.end()) {
    same->question = std::move(question);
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
  DropLapsed();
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
  m_Shown->since = Clock::Real();

  UIPopupWindow& popup = UIPopup::Main()->Clear().AddTextValue(question.text);
  if (CanLapse(question))
    popup.AddButton(question.no, {this, [this] { End(false); }}).AddCloseButtons({this, &IncomingQuestions::Close});
  popup.AddButton(question.yes, {this, [this] { End(true); }}, question.yesStyle);
  popup.Open();
  m_Filling = popup.TimesEmptied();
  Watch();
}

void IncomingQuestions::Watch() {
  UIPopup& popup = *UIPopup::Main();
  double elapsed = Clock::Real() - m_Shown->since;
  if (popup.TimesEmptied() != m_Filling) {
    m_Waiting.insert(m_Waiting.begin(), std::move(*m_Shown));
    return m_Shown.reset();
  }
  if (Ref<CanvasGroup> touch = popup.uiElement->Get<CanvasGroup>()) touch->interactable = elapsed >= kBreath;
  if (elapsed < kPatience || !CanLapse(m_Shown->question)) return;
  IncomingQuestion question = std::move(m_Shown->question);
  m_Shown.reset();
  popup.Close();
  Lapse(question);
}

void IncomingQuestions::DropLapsed() {
  auto isOver = [](const Entry& entry) { return CanLapse(entry.question) && Clock::Real() - entry.since >= kPatience; };
  while (true) {
    auto lapsed = std::ranges::find_if(m_Waiting, isOver);
    if (lapsed == m_Waiting.end()) return;
    IncomingQuestion question = std::move(lapsed->question);
    m_Waiting.erase(lapsed);
    Lapse(question);
  }
}

// ---- Its end

// Whoever was away has refused nobody: the sender may ask again.
void IncomingQuestions::Lapse(const IncomingQuestion& question) {
  if (!question.isKept && !IsMoot(question)) question.onNo();
}

void IncomingQuestions::End(bool isYes) {
  if (!m_Shown) return;
  IncomingQuestion question = std::move(m_Shown->question);
  m_Shown.reset();
  if (IsMoot(question)) return;
  if (!isYes) NoteRefusal(question);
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
  for (const Entry& entry : std::exchange(m_Waiting, {})) Lapse(entry.question);
}

}  // namespace game
