// The side of an upright cylinder as a drifting haze that thins out with the height. The poison lies outside: who looks
// in from there sees only the foot of the near side, and light in place of the far haze, which is not over him.
queue 3000
tag OverDrawTag Transparent
color _Color 1 1 1 1

@pass Forward
blend src-alpha 1-src-alpha
depth less-equal off
cull off

@vertex
out vec3 vPlace;
out float vInside;

void main() {
    gl_Position = ClipPosition();
    vPlace = WorldPosition();
    mat3x4 wall = ToWorld();
    float outside = distance(_CameraPosition.xz, vec2(wall[0].w, wall[2].w)) - wall[0].x;
    // The camera follows the player at some 4 m.
    vInside = 1. - smoothstep(4., 8., outside);
}

@fragment
in vec3 vPlace;
in float vInside;

void main() {
    float waves = .5 + .5 * sin(vPlace.y * 2.5 - _Time.x * 2. + sin(vPlace.x * .6) + sin(vPlace.z * .6));
    float foot = 1. - smoothstep(0., .5, vPlace.y);
    float haze = gl_FrontFacing ? foot : (.7 + .3 * waves) * (1. - smoothstep(3., 18., vPlace.y));
    vec3 color = gl_FrontFacing ? _Color.rgb : mix(vec3(1.), _Color.rgb, max(vInside, foot));
    oColor = vec4(color + foot * .3, _Color.a * (haze + foot));
}
