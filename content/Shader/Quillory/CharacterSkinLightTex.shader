// Renders the sunlight that enters the skin. SkinBlur.shader then blurs it.
texture _SubSurfaceTex white

@pass Light

@vertex
out vec3 vNormal;
out vec2 vUv;

void main() {
    gl_Position = ClipPosition();
    vNormal = NormalToWorld(aNormal, ToWorld());
    vUv = aUv.xy;
}

@fragment
in vec3 vNormal;
in vec2 vUv;

void main() {
    float lit = max(dot(normalize(vNormal), _SunDirection.xyz), 0.);
    oColor = vec4(_SunColor.rgb * lit * texture(_SubSurfaceTex, vUv).rgb, 1.);
}
