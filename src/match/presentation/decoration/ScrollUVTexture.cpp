/*
 * Adds direction times frame time to a texture's position, in the material for a surface and in
 * the uv rectangle for an interface picture.
 */
#include "match/presentation/decoration/ScrollUVTexture.h"

#include "engine/canvas/RawImage.h"
#include "engine/graphics/Material.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "net/NetworkClient.h"

namespace game {

REGISTER(ScrollUVTexture);
REGISTER(ScrollUVTextureRawImage);

void ScrollUVTexture::OnCreate() {
  // Must come first: it finds the renderer and the texture id that the next line uses.
  AnimateUVTextureBase::OnCreate();
  offset = Material().GetTextureOffset(textureID);
}

void ScrollUVTexture::OnEachFrame() {
  if (!net::NetworkClient::IsActive()) return;
  offset += scrollDirection * float(Clock::Delta());
  Material().SetTextureOffset(textureID, offset);
}

void ScrollUVTextureRawImage::OnCreate() { rend = Get<RawImage>(); }

void ScrollUVTextureRawImage::OnEachFrame() {
  rend->uv = Rect(rend->uv.Min() + scrollDirection * float(Clock::Delta()), rend->uv.Size());
}

}  // namespace game
