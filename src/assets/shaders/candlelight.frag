// A dark room in which a candle wanders: it lights the picture where it is near.
precision highp float;

uniform vec2 size;
uniform vec2 picture;
// where the candle is and how far it reaches, in pixels of the picture
uniform vec2 light;
uniform float radius;
uniform float intensity;
uniform sampler2D image;

float brightness(vec2 at) {
  return dot(texture2D(image, at / picture).rgb, vec3(0.3, 0.59, 0.11));
}

void main() {
  // the picture covers the box, a little above its middle
  vec2 place = vec2(gl_FragCoord.x, size.y - gl_FragCoord.y);
  float scale = max(size.x / picture.x, size.y / picture.y);
  vec2 at = place / scale + (picture - size / scale) * vec2(0.5, 0.3);
  vec3 colour = texture2D(image, at / picture).rgb;

  // bright parts stand out a little, so that the light models them
  vec2 slope = vec2(
    brightness(at + vec2(3.0, 0.0)) - brightness(at - vec2(3.0, 0.0)),
    brightness(at + vec2(0.0, 3.0)) - brightness(at - vec2(0.0, 3.0))
  );
  vec3 normal = normalize(vec3(-slope, 3.0));
  vec3 ray = normalize(vec3(light - at, 0.7 * radius));
  float facing = max(0.0, dot(normal, ray));

  float away = length(light - at) / radius;
  float reach = 1.0 / (1.0 + 2.4 * away * away) * smoothstep(2.3, 0.4, away);
  vec3 night = colour * vec3(0.16, 0.17, 0.27);
  vec3 flame = colour * vec3(1.0, 0.74, 0.46) * intensity * reach * facing;
  vec3 haze = vec3(1.0, 0.55, 0.2) * 0.05 * intensity * exp(-5.0 * away * away);
  vec3 lit = night + flame + haze;
  gl_FragColor = vec4(1.0 - exp(-1.35 * lit), 1.0);
}
