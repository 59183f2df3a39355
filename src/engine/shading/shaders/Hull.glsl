#ifdef VERTEX
// The place of a back face, widened by so many pixels of a picture 720 high. It is pushed so many metres away from the camera, or it
// would speckle faces and small parts. A tangent whose w is 0 holds the normal with all edges smoothed.
vec4 HullPosition(float pixels, float push) {
    mat3x4 toWorld = ToWorld();
    vec3 place = vec4(aPosition, 1.) * toWorld, fromEye = place - _CameraPosition.xyz;
    if (_Projection[3][3] != 0.) fromEye = vec3(0., 0., -1.) * mat3(_View);
    vec3 normal = NormalToWorld(aTangent.w == 0. && aTangent.xyz != vec3(0.) ? aTangent.xyz : aNormal, toWorld);
    float pixel = (_ViewProjection * vec4(place, 1.)).w / (_Projection[1][1] * 360.);
    return _ViewProjection * vec4(place + normal * min(pixel, .02) * pixels + normalize(fromEye) * push, 1.);
}
#endif
