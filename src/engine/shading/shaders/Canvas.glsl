// Shared by the shaders for UI graphics.
#ifdef VERTEX
out vec4 vColor, vUv;

void main() {
    gl_Position = ClipPosition();
    vColor = aColor * _Color * _Tint;
    vUv = vec4(aUv.xy, aUv1.xy);
}
#else
in vec4 vColor, vUv;
uniform vec4 _ClipRect;  // left, bottom, right, top in pixels of the target

vec4 Picture() {
#ifdef TEXTURED
    return texture(_MainTex, vUv.xy, -.5);
#else
    return vec4(1.);
#endif
}

vec4 Finish(vec4 color) {
#ifdef _GRAY
    color.rgb = vec3(dot(color.rgb, vec3(.3, .59, .11)));
#endif
#ifdef _SOFTCLIP
    vec4 inside = vec4(gl_FragCoord.xy - _ClipRect.xy, _ClipRect.zw - gl_FragCoord.xy);
    inside = clamp(inside / max(_SoftClipSize * _TargetSize.y / 1080., .001), 0., 1.);
    color.a *= inside.x * inside.y * inside.z * inside.w;
#endif
#ifdef UI_ALPHA_CLIP
    if (color.a < .002) discard;
#endif
    return color;
}
#endif
