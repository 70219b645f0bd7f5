// Flat pictures: sprites, particles, lines, marks on the ground, interface and text.
uniform vec4 _Color;

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 3) in vec2 uv;
layout(location = 7) in vec2 extra;
layout(location = 4) in vec4 color;
uniform vec4 _MainTex_ST;
out vec2 v_Uv;
out vec2 v_Extra;
out vec4 v_Color;

void main() {
  gl_Position = toClip * vec4(position, 1);
  v_Uv = uv * _MainTex_ST.xy + _MainTex_ST.zw;
  v_Extra = extra;
  v_Color = color * _Color;
}

#else
in vec2 v_Uv;
in vec2 v_Extra;
in vec4 v_Color;
out vec4 result;
uniform sampler2D _MainTex;

#ifdef GLYPHS
// The texture holds distances from a letter's edge, 16 of its pixels in all: 0.5 on the edge, more inside. extra.x makes
// the letter thicker, extra.y softer. Its outline and shadow are drawn before it, as thicker letters.
float Covered() {
  float pixel = length(fwidth(v_Uv * vec2(textureSize(_MainTex, 0)))) * 0.7 / 16.0;
  return clamp((texture(_MainTex, v_Uv).r - 0.5 + v_Extra.x) / (pixel + v_Extra.y) + 0.5, 0.0, 1.0);
}
#endif

void main() {
#ifdef GLYPHS
  vec4 color = vec4(v_Color.rgb, v_Color.a * Covered());
#else
  vec4 color = texture(_MainTex, v_Uv) * v_Color;
#endif
#ifdef GREYSCALE
  color.rgb = vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11)));
#endif
#ifdef CUTOUT
  if (color.a < 0.02) discard;
#endif
#ifndef DIM
  color.rgb = ToScreen(color.rgb);
#endif
  result = color;
}
#endif
