// An actor's silhouette, visible only behind obstacles.
queue 2400
color _Color 1 0.3 0.3 0.75

@pass XRay
blend src-alpha 1-src-alpha
depth greater off

@vertex
out float vFacing;

void main() {
    vec3 place = WorldPosition(), toEye = normalize(_CameraPosition.xyz - place);
    vFacing = dot(NormalToWorld(aNormal, ToWorld()), toEye);
    // Move the surface towards the camera by a body's depth, so that the actor's own body doesn't count as an obstacle.
    gl_Position = _ViewProjection * vec4(place + toEye * .8, 1.);
}

@fragment
in float vFacing;

void main() {
    float rim = 1. - clamp(vFacing, 0., 1.);
    oColor = vec4(mix(_Color.rgb, vec3(1.), rim * rim * .7), _Color.a);
}
