/*
 * Shows a list of picture or film slides one at a time, with a mark for each slide and buttons
 * that step through them. Callers fill it between Clear and Open. Open starts at the first slide,
 * Turn moves Index, and Refresh redraws the page from it. Closing destroys the marks and drops the
 * slides, so each showing has to be filled anew.
 */
#include "menu/shared/popups/UISlideshowPopUp.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"

namespace game {

REGISTER(UISlideshowPopUp);

void UISlideshowPopUp::OnCreate() {
  UIPopupWindow::OnCreate();
  prevButton->onClickKadraEvent.Add(this, &UISlideshowPopUp::Previous);
  nextButton->onClickKadraEvent.Add(this, &UISlideshowPopUp::Next);
  // The template stays hidden, which is why CreateSlide has to switch each copy on.
  slideIndexEtalon->GetObject()->SetActive(false);
}

// ---- Filling it

UISlideshowPopUp::Slide& UISlideshowPopUp::CreateSlide(const Text& title, const Text& description) {
  Ref<Image> mark = Clone(slideIndexEtalon, slideIndexEtalon->GetTransform()->Parent());
  // The count is taken before the slide is added, so the first mark is index_0.
  mark->GetObject()->SetName(Format("index_{0}", Slides.Count()));
  mark->GetObject()->SetActive(true);
  return Slides.Add({.title = title, .description = description, .slideIndex = mark});
}

UISlideshowPopUp& UISlideshowPopUp::AddSlide(const Ref<Sprite>& sprite, const Text& title, const Text& description) {
  CreateSlide(title, description).sprite = sprite;
  return *this;
}

UISlideshowPopUp& UISlideshowPopUp::AddSlide(const Ref<VideoClip>& video, const Text& title, const Text& description) {
  CreateSlide(title, description).video = video;
  return *this;
}

UISlideshowPopUp& UISlideshowPopUp::SetDescriptionValue(const Text& text) {
  descriptionText->SetTextValue(text);
  return *this;
}

UISlideshowPopUp& UISlideshowPopUp::SetLooped(bool value) {
  IsLooped = value;
  return *this;
}

// Closing also drops the slides and the loop setting, so both must be set after this call.
UISlideshowPopUp& UISlideshowPopUp::Clear() {
  UIPopupWindow::Clear();  // which closes it
  return *this;
}

void UISlideshowPopUp::ClearSlides() {
  // The list is emptied before the marks are destroyed, so Slides never holds a slide whose mark
  // is gone.
  for (const Slide& slide : std::exchange(Slides, {})) DestroyNow(slide.slideIndex->GetObject());
  // An empty slide stops the film and hides both picture and film.
  ShowGraphic({});
  Index = 0;
  IsLooped = false;
}

// ---- Showing it

void UISlideshowPopUp::Open() {
  UIPopupWindow::Open();
  Index = 0;
  Refresh();
}

void UISlideshowPopUp::Close() {
  UIPopupWindow::Close();
  ClearSlides();
}

void UISlideshowPopUp::Turn(int pages) {
  int count = Slides.Count();
  if (count == 0) return;  // closed while the button squashed
  // When looped, adding count keeps the sum from going negative: back from 0 of 5 gives (0 - 1 +
  // 5) % 5 = 4. Otherwise the index stops at either end.
  Index = IsLooped ? (Index + pages + count) % count : std::clamp(Index + pages, 0, count - 1);
  Refresh();
}

void UISlideshowPopUp::Refresh() {
  if (Slides.IsEmpty()) {
    Log::Error("Slide count is Zero");
    return Close();
  }
  const Slide& slide = Slides[Index];
  bool isLast = Index == Slides.Count() - 1;
  ShowGraphic(slide);
  SetTitleValue(slide.title);
  SetDescriptionValue(slide.description);
  prevButton->GetObject()->SetActive(IsLooped || Index > 0);
  nextButton->GetObject()->SetActive(IsLooped || !isLast);
  for (const Slide& each : Slides) each.slideIndex->color = &each == &slide ? slideIndexSelected : slideIndexDefault;
  slideIndexEtalon->GetTransform()->Parent()->GetObject()->SetActive(Slides.Count() > 1);
  // A single slide is also the last, so that show can be closed at once.
  if (isLast) AddCloseButtons();
}

void UISlideshowPopUp::ShowGraphic(const Slide& slide) {
  slideImage->sprite = slide.sprite;
  slideImage->GetObject()->SetActive(bool(slide.sprite));
  if (slideImageBg) slideImageBg->SetActive(bool(slide.sprite));
  // The old film stops before its clip is exchanged, and the new one plays only once its object is
  // active.
  slideVideo->Player()->Stop();
  slideVideo->SetClip(slide.video);
  slideVideo->GetObject()->SetActive(bool(slide.video));
  if (slideVideoBg) slideVideoBg->SetActive(bool(slide.video));
  if (slide.video) slideVideo->Player()->Play();
}

}  // namespace game
