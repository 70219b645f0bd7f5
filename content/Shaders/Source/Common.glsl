// What every shader reads of the view. Colours are blended as they are stored, without a change of gamma.
layout(std140) uniform View {
  mat4 toClip;
  vec4 eye;          // w: time
  vec4 viewRight, viewUp, viewForward;  // to the picture's edges at a distance of 1
  vec4 screen;       // width, height, size of a pixel at a distance of 1
  vec4 lightWay, light, shade;
  vec4 skyTop, skyHorizon, skyBottom;
  vec4 haze;         // from, one divided by its depth, clouds; w: how many lights
  vec4 lightPlaces[4];  // w: range
  vec4 lightColors[4];
};

// A colour far beyond what the screen can show keeps its hue.
vec3 ToScreen(vec3 color) {
  float most = max(color.r, max(color.g, color.b));
  return mix(min(color, 1.0), color / max(most, 1.0), smoothstep(2.0, 6.0, most));
}
