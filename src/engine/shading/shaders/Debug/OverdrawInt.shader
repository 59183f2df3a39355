// Counts fragments: adds 1 to a float target for each fragment, hidden or not.

@pass Count
blend one one
depth always off
cull back
@vertex
void main() { gl_Position = ClipPosition(); }
@fragment
void main() { oColor = vec4(1.); }
