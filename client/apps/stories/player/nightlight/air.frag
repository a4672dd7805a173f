precision highp float;

varying vec3 vColour;

void main() {
  // Less than one step of colour, scattered: without it the dark glow falls into rings.
  float grain = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(.06711056, .00583715)))) - .5;
  gl_FragColor = vec4(vColour + grain * .98 / 255., 1.);
}
