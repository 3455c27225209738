/**
 * The one shader source. A draw mode and the names of the enabled effects are defined in front of it;
 * the effects follow the formulas of `effects.ts`.
 */
export const drawModes = ['default', 'silhouette', 'colorMask', 'stamp', 'lineSample'] as const
/**
 * Derived from the array, so a name added there is accepted by `_drawThese` at once. The shader
 * tests for `MODE_` plus the name; `default` has no branch of its own and takes the path left when
 * the others are not defined.
 */
export type DrawMode = (typeof drawModes)[number]

/** How a texture holds its colours; the uniform `u_alphaKind` names one. */
export const alphaKind = {
  premultiplied: 0,
  straight: 1,
  /** Premultiplied, over white: the pen layer. */
  overWhite: 2,
}

/**
 * The model matrix acts first, then the projection; the third component 1.0 lets both translate
 * the point. In `lineSample` the y is scaled and held within half a unit: 0.5 with a scalar of 0.2
 * becomes 0.1, with 3 it stays 0.5. The texture point is passed on unscaled, so the fragment
 * shader's distance from the centre does not follow this clamp.
 */
export const vertexShader = `
precision highp float;
uniform mat3 u_projectionMatrix;
uniform mat3 u_modelMatrix;
// Free for trying things out: the page's global number of that name.
uniform float u_fudge;
attribute vec2 a_position;
attribute vec2 a_texCoord;
varying vec2 v_texCoord;
#ifdef MODE_lineSample
uniform float u_positionScalar;
#endif

void main() {
  vec2 position = a_position;
  #ifdef MODE_lineSample
  position.y = clamp(position.y * u_positionScalar, -0.5, 0.5);
  #endif
  gl_Position = vec4((u_projectionMatrix * u_modelMatrix * vec3(position, 1.0)).xy, 0.0, 1.0);
  v_texCoord = a_texCoord;
}
`

/**
 * The order matters. Colours become premultiplied first: over white, 0.75 at alpha 0.5 gives 0.25.
 * Under `STRAIGHT` they are divided by alpha, here to 0.5, so that hue, brightness and the mask
 * work on the unmixed colour, and multiplied back afterwards except for a stamp, whose ghost
 * therefore scales alpha alone. The mask compares before ghost, so fading does not alter a match,
 * and a silhouette ignores ghost. Whirl and fisheye skip r = 0, where a negative power is
 * undefined. `turnHue` returns greys early to avoid dividing by zero; pure red with `u_color` 1/3
 * becomes pure green.
 */
export const fragmentShader = `
precision highp float;
varying vec2 v_texCoord;

#ifdef MODE_lineSample
uniform vec4 u_lineColor;
uniform float u_capScale;
uniform float u_aliasAmount;

void main() {
  float inside = (u_capScale + u_aliasAmount) * (0.5 - distance(v_texCoord, vec2(0.5)));
  gl_FragColor = vec4(u_lineColor.rgb, u_lineColor.a * clamp(inside, 0.0, 1.0));
}
#else

uniform sampler2D u_skin;
uniform float u_alphaKind;
uniform vec2 u_skinSize;
uniform float u_mosaic;
uniform float u_pixelate;
uniform float u_whirl;
uniform float u_fisheye;
uniform float u_color;
uniform float u_brightness;
uniform float u_ghost;
uniform vec4 u_silhouetteColor;
uniform vec3 u_colorMask;
uniform float u_colorMaskTolerance;

vec2 movePoint(vec2 point) {
  #ifdef EFFECT_mosaic
  point = fract(u_mosaic * point);
  #endif
  #ifdef EFFECT_pixelate
  vec2 block = u_pixelate / u_skinSize;
  point = (floor(point / block) + 0.5) * block;
  #endif
  #if defined(EFFECT_whirl) || defined(EFFECT_fisheye)
  vec2 offset = 2.0 * point - 1.0;
  float r = length(offset);
  if (r > 0.0 && r < 1.0) {
    #ifdef EFFECT_whirl
    float angle = u_whirl * (1.0 - r) * (1.0 - r);
    offset = mat2(cos(angle), sin(angle), -sin(angle), cos(angle)) * offset;
    #endif
    #ifdef EFFECT_fisheye
    offset *= pow(r, u_fisheye - 1.0);
    #endif
    point = 0.5 * offset + 0.5;
  }
  #endif
  return point;
}

vec3 turnHue(vec3 color) {
  float high = max(color.r, max(color.g, color.b));
  float low = min(color.r, min(color.g, color.b));
  float range = high - low;
  if (range <= 0.0) return color;
  float hue = high == color.r ? (color.g - color.b) / range
    : high == color.g ? 2.0 + (color.b - color.r) / range
    : 4.0 + (color.r - color.g) / range;
  vec3 place = mod(hue + 6.0 * u_color + vec3(0.0, 4.0, 2.0), 6.0);
  return low + range * clamp(abs(place - 3.0) - 1.0, 0.0, 1.0);
}

void main() {
  vec4 color = texture2D(u_skin, movePoint(v_texCoord));

  #ifdef MODE_silhouette
  if (color.a <= 0.0) discard;
  gl_FragColor = u_silhouetteColor;
  #else

  if (u_alphaKind == 1.0) color.rgb *= color.a;
  if (u_alphaKind == 2.0) color.rgb = max(color.rgb - (1.0 - color.a), 0.0);

  #ifdef STRAIGHT
  color.rgb = color.a > 0.0 ? min(color.rgb / color.a, 1.0) : vec3(0.0);
  #endif
  #ifdef EFFECT_color
  color.rgb = turnHue(color.rgb);
  #endif
  #ifdef EFFECT_brightness
  color.rgb = clamp(color.rgb + u_brightness, 0.0, 1.0);
  #endif

  #ifdef MODE_colorMask
  vec3 difference = abs(color.rgb - u_colorMask);
  if (max(difference.r, max(difference.g, difference.b)) > u_colorMaskTolerance) discard;
  #endif

  #if defined(STRAIGHT) && !defined(MODE_stamp)
  color.rgb *= color.a;
  #endif
  #ifdef EFFECT_ghost
  color.a *= u_ghost;
  #ifndef MODE_stamp
  color.rgb *= u_ghost;
  #endif
  #endif
  #ifdef MODE_colorMask
  if (color.a <= 0.0) discard;
  #endif
  gl_FragColor = color;
  #endif
}
#endif
`
