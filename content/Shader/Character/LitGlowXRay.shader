// A character or weapon made of light: bright at the edges, translucent in between, and faintly visible behind walls.
queue 3000
color _TeamColor 1 1 1 1
vector _XRayColor 1 1 1 1
float _RimPower 0.5
float _RimIntensity 3
float _ActorPower 0.4  // How much of the body's own colour remains.
float _FadeAlpha 1

@common
#ifdef VERTEX
float Facing(vec3 place) { return dot(NormalToWorld(aNormal, ToWorld()), normalize(_CameraPosition.xyz - place)); }
#endif
float Rim(float facing) { return min(pow(1. - clamp(facing, 0., .999), 2. / max(_RimPower * 2., .05)) * _RimIntensity, 1.); }

@pass XRay
blend src-alpha 1-src-alpha
depth greater off

@vertex
out float vFacing;

void main() {
    vec3 place = WorldPosition();
    vFacing = Facing(place);
    // Move the surface towards the camera by a body's depth, so that the character's own body doesn't count as an
    // obstacle.
    gl_Position = _ViewProjection * vec4(place + normalize(_CameraPosition.xyz - place) * .8, 1.);
}

@fragment
in float vFacing;

void main() { oColor = vec4(_XRayColor.rgb, (.15 + .45 * Rim(vFacing)) * _XRayColor.a * _FadeAlpha); }

// Writes only the depth, so that only the nearest surface glows.
@pass Depth
colormask 0

@vertex
void main() { gl_Position = _ViewProjection * vec4(WorldPosition(), 1.); }

@fragment
void main() { oColor = vec4(0.); }

@pass Glow
blend src-alpha 1-src-alpha
depth less-equal off

@vertex
out vec4 vPaint;

void main() {
    vec3 place = WorldPosition();
    vPaint = vec4(aColor.rgb * mix(vec3(1.), _TeamColor.rgb, aUv1.y), Facing(place));
    gl_Position = _ViewProjection * vec4(place, 1.);
}

@fragment
in vec4 vPaint;

void main() {
    float rim = Rim(vPaint.w);
    vec3 body = mix(_XRayColor.rgb * .7, vPaint.rgb, _ActorPower);
    oColor = vec4(mix(body, _XRayColor.rgb, rim), mix(_ActorPower, 1., rim) * _XRayColor.a * _FadeAlpha);
}
