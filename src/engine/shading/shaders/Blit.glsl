// Vertex stage of passes that cover the whole target.
out vec2 vUv;

void main() {
    gl_Position = vec4(aPosition.xy, 0., 1.);
    vUv = aUv.xy;
}
