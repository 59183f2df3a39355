// The vertex stage of a pass that runs over a whole picture.
out vec2 vUv;

void main() {
    gl_Position = vec4(aPosition.xy, 0., 1.);
    vUv = aUv.xy;
}
