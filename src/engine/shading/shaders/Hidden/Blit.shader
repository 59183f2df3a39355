// Passes that cover the whole target. They copy an image, scale the scene to the window, and add the bloom.
texture _MainTex black

@pass Copy
depth off off
cull off

@vertex
#include Blit

@fragment
in vec2 vUv;

void main() { oColor = textureLod(_MainTex, vUv, 0.); }

@pass Smooth
// Scales the image and smooths its edges. Blurs along edges, but never across them.
depth off off
cull off

@vertex
#include Blit

@fragment
in vec2 vUv;

float Brightness(vec2 at) { return dot(textureLod(_MainTex, at, 0.).rgb, vec3(.3, .59, .11)); }

void main() {
    vec2 texel = 1. / vec2(textureSize(_MainTex, 0)), corner = texel * .5;
    float rising = Brightness(vUv + corner) - Brightness(vUv - corner);
    corner.x = -corner.x;
    float falling = Brightness(vUv + corner) - Brightness(vUv - corner);
    vec2 edge = vec2(falling + rising, falling - rising);
    edge = clamp(edge / (min(abs(edge.x), abs(edge.y)) + .02), -2.5, 2.5) * texel * .33;
    oColor = vec4(.5 * (textureLod(_MainTex, vUv + edge, 0.).rgb + textureLod(_MainTex, vUv - edge, 0.).rgb), 1.);
}

@pass Bright
// Keeps colours that are at least as bright as the threshold, `_Tint.r`.
depth off off
cull off

@vertex
#include Blit

@fragment
in vec2 vUv;

vec3 Bright(vec2 at) {
    vec3 color = textureLod(_MainTex, at, 0.).rgb;
    return color * smoothstep(.9, .98, max(color.r, max(color.g, color.b)) / max(_Tint.r, .01));
}

void main() {
    vec2 along = _TargetSize.zw * .25, across = vec2(along.x, -along.y);
    oColor = vec4((Bright(vUv + along) + Bright(vUv - along) + Bright(vUv + across) + Bright(vUv - across)) * .25, 1.);
}

@pass Blur
depth off off
cull off

@vertex
#include Blit

@fragment
in vec2 vUv;

void main() {
    vec4 sum = vec4(0.);
    for (int y = -1; y <= 1; ++y) {
        for (int x = -1; x <= 1; ++x) sum += textureLod(_MainTex, vUv + vec2(x, y) * 1.7 * _TargetSize.zw, 0.);
    }
    oColor = sum / 9.;
}

@pass Glow
blend 1-dst-color one
depth off off
cull off

@vertex
#include Blit

@fragment
in vec2 vUv;

void main() { oColor = vec4(textureLod(_MainTex, vUv, 0.).rgb * _Tint.r * .6, 0.); }
