/*
 * Builds the resource path of a superpower's video from the id in its config.
 */
#pragma once

#include "engine/video/VideoClip.h"
#include "foundation/core/ResourceReference.h"
#include "models/SuperpowerConfig.h"

namespace game {

inline VideoClipResource SuperpowerFilm(const ProgressiveSuperpower& power) {
  VideoClipResource film;
  // An id of "dash" gives "Videos/Superpowers/dash".
  film.resourcePath = "Videos/Superpowers/" + power.config->id;
  return film;
}

}  // namespace game
