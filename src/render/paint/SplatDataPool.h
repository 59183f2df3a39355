#pragma once

#include "render/paint/Brush.h"

namespace Quillory {

class Renderer;
class SplatObject;

/// These two are entries of compute buffers. The matrix leads from the world into the splat's cube of one metre.
struct ClearCommand {
    Matrix4x4 matrix;
    Vector4 scaleBias;
};
struct SplatCommand {
    Matrix4x4 matrix;
    Vector4 scaleBias;
    Vector4 channelMask;
};
static_assert(sizeof(ClearCommand) == 80 && sizeof(SplatCommand) == 96);

/// What can be painted, and the splats that wait for the passes of the `SplatManager`. Nothing is queued while that
/// paints no textures.
class SplatDataPool {
public:
    static SplatDataPool& Instance();
    /// Drops the pool; the next one starts empty.
    static void DestroySingleton();

    std::vector<Ref<Renderer>> SplatGOs;
    std::vector<Ref<SplatObject>> SplatObjWrapper;
    std::vector<SplatCommand> SplatCommands;
    std::vector<ClearCommand> ClearCommands;

    void UnInit() { *this = {}; }
    void AddRenderer(Renderer& renderer, SplatObject& object);

    void AddCommand(const Vector3& position, const Vector3& normal, Brush& brush, const Vector3& scale, float rotate);
    void AddClearCommand(const Vector3& position, const Vector3& normal, Brush& brush, const Vector3& scale,
                         float rotation);
    /// Queues a splat of a sheet of 4 x 4 tiles.
    void AddCommand(const Vector3& position, const Vector3& normal, int32_t channel, int32_t tile, const Vector3& scale,
                    float rotate);
    void AddClearCommand(const Vector3& position, const Vector3& normal, int32_t channel, int32_t tile,
                         const Vector3& scale, float rotation);

    /// Lays the marker onto the surface: its up is the normal.
    static void _setSplatObjectTransform(Transform& marker, const Vector3& position, const Vector3& normal,
                                         const Brush& brush, float rotate, const Vector3& scale);
};

}  // namespace Quillory
