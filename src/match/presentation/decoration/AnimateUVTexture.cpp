/*
 * Moves a texture by setting scale and offset on a material reached through the renderer that the
 * base fetches in OnCreate. One animator reads curves at looping phases each frame on clients; the
 * other runs a coroutine that blends into a slide, holds it and goes on to the next.
 */
#include "match/presentation/decoration/AnimateUVTexture.h"

#include "engine/graphics/Renderer.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "net/NetworkClient.h"

namespace game {

REGISTER(AnimateUVTextureBase);
REGISTER(AnimateUVTexture);
REGISTER(UVSlide);
REGISTER(BillboardSignUVAnimator);

void AnimateUVTextureBase::OnCreate() {
  textureID = textureProperty;
  rend = Get<Renderer>();
}

Material& AnimateUVTextureBase::Material() const { return rend->OwnMaterial(materialIndex); }

void AnimateUVTexture::OnEachFrame() {
  if (!net::NetworkClient::IsActive()) return;
  auto advance = [](float& phase, float speed, const Curve& x, const Curve& y) {
    // Wraps at 1 and keeps the rest: 0.9 plus 0.2 goes on at 0.1, so loops don't lose time.
    phase = std::fmod(phase + float(Clock::Delta()) * speed, 1.0f);
    return Vector2(x.Evaluate(phase), y.Evaluate(phase));
  };
  if (animateTiling) Material().SetTextureScale(textureID, advance(tilingTime, tilingSpeed, tilingX, tilingY));
  if (animateOffset) Material().SetTextureOffset(textureID, advance(offsetTime, offsetSpeed, offsetX, offsetY));
}

void BillboardSignUVAnimator::OnFirstFrame() {
  if (animateOnStart) Begin();
}

void BillboardSignUVAnimator::Begin() { current.Start(ShowSlides()); }

Routine BillboardSignUVAnimator::ShowSlides() {
  co_await NextFrame();
  // Also keeps the modulo by the slide count from dividing by zero.
  if (slides.IsEmpty()) co_return;
  // In the first round both ends are the same slide, so it appears without a blend.
  for (UVSlide from = slides[index];; index = (index + 1) % slides.Count()) {
    const UVSlide to = slides[index];
    const double start = Clock::Now();
    while (Clock::Now() < start + to.transitionDuration) {
      Show(from, to, Evaluate(to.easing, float(Clock::Now() - start) / to.transitionDuration));
      co_await NextFrame();
    }
    // Lands exactly on the slide, as the last blended frame falls short of a full share. With a
    // transition of 0 the loop above never runs, so nothing is divided by it.
    Show(to, to, 1);
    while (Clock::Now() < start + to.duration || Clock::Now() == start) co_await NextFrame();  // at least one frame
    from = to;
  }
}

void BillboardSignUVAnimator::Show(const UVSlide& from, const UVSlide& to, float share) {
  // Needs the namespace, since in this class the plain name is the method.
  engine::Material& material = Material();
  material.SetTextureOffset(textureID, Lerp(from.offset, to.offset, share));
  material.SetTextureScale(textureID, Lerp(from.tiling, to.tiling, share));
  material.SetMainColor(Lerp(from.color, to.color, share));
}

}  // namespace game
