// The border of the safe zone: an upright cylinder of drifting haze, which gets thinner towards the top. Seen from
// outside, where the poison is, only the lowest part of the near side is visible, and the far side is white.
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
    // The camera follows the player at a distance of about 4 m, so it can be that far outside while the player is still
    // inside.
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
