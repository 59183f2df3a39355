// The vertex stage of passes that cover a whole image.
out vec2 vUv;

void main() {
    gl_Position = vec4(aPosition.xy, 0., 1.);
    vUv = aUv.xy;
}
