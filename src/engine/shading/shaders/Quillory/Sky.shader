// Drawn on a quad that covers the whole image, behind everything else.
color _SkyColor 0.3 0.6 1 1
color _HorizonColor 0.86 0.93 0.99 1
color _GroundColor 0.78 0.86 0.96 1
color _Color 1 1 1 1

@pass Sky
depth less-equal off
cull off

@vertex
out vec3 vWay;

void main() {
    gl_Position = vec4(aPosition.xy, 1., 1.);
    vec2 spread = _Projection[3][3] == 0. ? vec2(_Projection[0][0], _Projection[1][1]) : vec2(2.);
    vWay = vec3(aPosition.xy / spread, -1.) * mat3(_View);
}

@fragment
in vec3 vWay;

void main() {
    float up = vWay.y * inversesqrt(dot(vWay, vWay));
    vec3 color = mix(_HorizonColor.rgb, _SkyColor.rgb, smoothstep(-.04, .42, up));
    oColor = vec4(mix(color, _GroundColor.rgb, clamp(-up * 5., 0., 1.)) * _Color.rgb, 1.);
}
