// Two-tone lighting: warm in the sun and blue in the shade. To convert between screen colours and linear light, a
// square and a square root approximate the real curve.
vec3 ToLinear(vec3 color) { return color * color; }

// Bright colours approach white without being clipped, so 8 bits per channel are enough for every target.
vec3 ToScreen(vec3 light) {
    vec3 square = light * light;
    return sqrt(light * inversesqrt(sqrt(1. + square * square)));
}

struct Surface {
    vec3 place, normal, albedo;
    float open;  // how much ambient light arrives: 1, less in corners
    float glow;
    float shine;
    float haze;
    vec3 edgeLight;
};

vec3 LampLight(Surface surface) {
    vec3 sum = vec3(0.);
#ifdef LAMPS
    for (int i = 0; i < 4; ++i) {
        vec3 way = _LampPlace[i].xyz - surface.place;
        float square = max(dot(way, way), 1e-6), reach = max(1. - square * _LampPlace[i].w, 0.);
        way *= inversesqrt(square);
        float cone = smoothstep(_LampCone[i].w, _LampCone[i].w + .05, -dot(way, _LampCone[i].xyz));
        sum += _LampColor[i].rgb * reach * reach * cone * max(dot(surface.normal, way) * .75 + .25, 0.);
    }
#endif
    return sum;
}

// Calculates the screen colours of a surface in the shade and in the sun.
void Light(Surface surface, out vec3 shade, out vec3 sunny) {
    vec3 normal = surface.normal, toEye = _CameraPosition.xyz - surface.place;
    float away = length(toEye);
    vec3 ambient = mix(_AmbientGround.rgb, _AmbientSky.rgb, normal.y * .5 + .5);
    shade = surface.albedo * (ambient * surface.open + LampLight(surface));
    float sun = (.72 + .28 * dot(normal, _SunDirection.xyz)) * mix(1., surface.open, .6);
    sunny = shade + surface.albedo * _SunColor.rgb * sun;
#ifdef _RIM
    toEye /= away;
    float edge = 1. - max(dot(normal, toEye), 0.);
    float rim = edge * edge * edge * (normal.y * .4 + .6) * .45 * surface.shine;
    float highlight = pow(max(dot(normal, normalize(_SunDirection.xyz + toEye)), 0.), 24.) * .22 * surface.shine;
    vec3 lit = surface.edgeLight * (edge + .25);
    shade += rim * vec3(.6, .8, 1.) + lit;
    sunny += rim * vec3(1., .95, .8) + highlight + lit;
#endif
    shade = mix(shade, surface.albedo * 1.3, surface.glow);
    sunny = mix(sunny, surface.albedo * 1.4, surface.glow);

    // If the scene has no fog, a light haze still gives an impression of depth.
    float fog = (1. - exp(-max(away - _FogRange.x, 0.) * _FogRange.y)) * max(surface.haze, _FogRange.z);
    shade = ToScreen(mix(shade, _FogColor.rgb * vec3(.89, .95, 1.), fog));
    sunny = ToScreen(mix(sunny, _FogColor.rgb, fog));
}

vec3 ShadowPlace(vec3 place, vec3 normal) {
    return (_WorldToShadow * vec4(place + normal * _Shadow.y * .8, 1.)).xyz - vec3(0., 0., _Shadow.y * _Shadow.w * .4);
}

#ifdef FRAGMENT
#ifdef SHADOWS
uniform sampler2DShadow _ShadowMap;
#endif

// Returns how much sunlight reaches the surface. Shadows fade out towards the edge of the shadow map.
float Sunlight(vec3 shadowPlace, float facing) {
    float sun = smoothstep(0., .22, facing);
#ifdef SHADOWS
    vec3 along = vec3(_Shadow.zz * .6, 0.), across = along * vec3(1., -1., 0.);
    float open = .25 * (texture(_ShadowMap, shadowPlace + along) + texture(_ShadowMap, shadowPlace - along) +
                        texture(_ShadowMap, shadowPlace + across) + texture(_ShadowMap, shadowPlace - across));
    vec3 off = abs(shadowPlace - .5);
    sun *= mix(1., open, _Shadow.x * clamp((.5 - max(off.x, max(off.y, off.z))) * 25., 0., 1.));
#endif
    return sun;
}
#endif
