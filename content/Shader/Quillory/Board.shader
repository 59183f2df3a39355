// Bars and icons above actors. The second UV set contains array indices: x for `_BloodValue`, the U coordinate at which
// the picture is cut off, and y for `_BloodAlpha`, its opacity.
queue 3000
tag OverDrawTag Transparent
texture _MainTex white

@pass Forward
blend src-alpha 1-src-alpha
depth less-equal off
cull off

@vertex
uniform float _BloodValue[128];
uniform float _BloodAlpha[128];
out vec4 vBoard;

void main() {
    ivec2 slots = clamp(ivec2(aUv1.xy + .5), 0, 127);
    gl_Position = ClipPosition();
    vBoard = vec4(aUv.xy, _BloodValue[slots.x], _BloodAlpha[slots.y]);
}

@fragment
in vec4 vBoard;

void main() {
    oColor = texture(_MainTex, vBoard.xy);
    oColor.a *= vBoard.w * clamp((vBoard.z - vBoard.x) / max(fwidth(vBoard.x), 1e-6) + .5, 0., 1.);
}
