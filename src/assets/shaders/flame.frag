// A small living flame: a drop of hot gas whose edge is torn upward by noise.
precision highp float;

uniform vec2 size;
uniform float time;
uniform float level;

float random(vec2 cell) {
  vec3 mixed = fract(vec3(cell.xyx) * 0.1031);
  mixed += dot(mixed, mixed.yzx + 33.33);
  return fract((mixed.x + mixed.y) * mixed.z);
}

float noise(vec2 at) {
  vec2 cell = floor(at);
  vec2 share = fract(at);
  share = share * share * (3.0 - 2.0 * share);
  return mix(
    mix(random(cell), random(cell + vec2(1.0, 0.0)), share.x),
    mix(random(cell + vec2(0.0, 1.0)), random(cell + vec2(1.0, 1.0)), share.x),
    share.y
  );
}

float turbulence(vec2 at) {
  return 0.6 * noise(at) + 0.3 * noise(2.1 * at + 7.3) + 0.1 * noise(4.3 * at + 3.1);
}

/* How deep a point lies in a flame of the given height: 0 at its edge, 1 in its heart. */
float depth(vec2 at, float height, float width) {
  float up = at.y / height;
  if (up <= 0.0 || up >= 1.0) return 0.0;
  float profile = width * 2.0 * sqrt(up) * pow(1.0 - up, 0.85);
  return clamp(1.0 - abs(at.x) / profile, 0.0, 1.0);
}

void main() {
  vec2 at = gl_FragCoord.xy / size.y;
  at.x -= 0.5 * size.x / size.y;
  at.y -= 0.03;

  // the higher, the more the air plays with the flame
  float lift = smoothstep(0.05, 0.9, at.y);
  float wind = turbulence(vec2(2.2 * at.x, 2.6 * at.y - 1.9 * time)) - 0.5;
  float sway = 0.05 * sin(2.3 * time) + 0.03 * sin(5.1 * time + 1.0);
  vec2 bent = at + vec2((0.55 * wind + sway) * lift, 0.16 * wind * lift);

  float height = min(0.94, 0.7 + 0.19 * level) * (0.96 + 0.04 * sin(7.0 * time));
  float width = 0.36 * min(1.25, 0.4 + 0.6 * level);
  float outer = depth(bent, height, width);
  float middle = depth(bent, 0.74 * height, 0.7 * width);
  float heart = depth(bent, 0.46 * height, 0.45 * width);
  // larger flames get a tongue at each side
  float side = smoothstep(1.0, 1.4, level);
  vec2 mirrored = vec2(abs(bent.x) - 0.27, bent.y);
  outer = max(outer, side * depth(mirrored + vec2(0.12 * bent.y, 0.0), 0.56 * height, 0.5 * width));

  float blur = 1.6 / size.y;
  float shape = smoothstep(0.0, 0.12 + blur, outer);
  vec3 colour = mix(vec3(0.89, 0.22, 0.09), vec3(1.0, 0.47, 0.06), smoothstep(0.05, 0.5, outer));
  colour = mix(colour, vec3(1.0, 0.74, 0.16), smoothstep(0.0, 0.4, middle));
  colour = mix(colour, vec3(1.0, 0.96, 0.72), smoothstep(0.0, 0.5, heart));
  colour *= 0.92 + 0.08 * level;
  gl_FragColor = vec4(min(colour, 1.0) * shape, shape);
}
