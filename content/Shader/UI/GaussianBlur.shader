// Blurs a picture in two passes, one per axis.
texture _MainTex black

@pass Across
depth off off
cull off

@vertex
#include Blit

@fragment
in vec2 vUv;

void main() {
    vec2 texel = vec2(1., 0.) * _TargetSize.zw;
    vec4 sum = textureLod(_MainTex, vUv, 0.) * .227;
    for (float side = -1.; side < 2.; side += 2.) {
        sum += textureLod(_MainTex, vUv + texel * side * 1.385, 0.) * .316;
        sum += textureLod(_MainTex, vUv + texel * side * 3.231, 0.) * .0705;
    }
    oColor = vec4(sum.rgb, 1.);
}

@pass Down
depth off off
cull off

@vertex
#include Blit

@fragment
in vec2 vUv;

void main() {
    vec2 texel = vec2(0., 1.) * _TargetSize.zw;
    vec4 sum = textureLod(_MainTex, vUv, 0.) * .227;
    for (float side = -1.; side < 2.; side += 2.) {
        sum += textureLod(_MainTex, vUv + texel * side * 1.385, 0.) * .316;
        sum += textureLod(_MainTex, vUv + texel * side * 3.231, 0.) * .0705;
    }
    oColor = vec4(sum.rgb, 1.);
}
