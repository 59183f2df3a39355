// Both stages for unlit surfaces: the texture multiplied by the colours.
#ifdef VERTEX
out vec4 vColor;
out vec2 vUv;

void main() {
    gl_Position = ClipPosition();
    vColor = aColor * _Color * _Tint;
    vUv = aUv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
}
#else
in vec4 vColor;
in vec2 vUv;

vec4 FlatColor() {
#ifdef TEXTURED
    return vColor * texture(_MainTex, vUv);
#else
    return vColor;
#endif
}
#endif
