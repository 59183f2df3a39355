#pragma once

#include "engine/content/EnumNames.h"
#include "engine/math/Bounds.h"

namespace Quillory {

class CommandList;
class Renderer;
class RenderTexture;
class Shader;

enum class CameraClear { Skybox, SolidColor, Depth, Nothing };
ENUM_NAMES(CameraClear, "skybox", "color", "depth", "nothing")

/// An overlay is drawn only as a part of a base camera's stack, on top of its picture.
enum class CameraRenderType { Base, Overlay };
ENUM_NAMES(CameraRenderType, "base", "overlay")

/// Where in a camera's picture a command list runs.
enum class CameraEvent { BeforeOpaque, AfterOpaque, AfterTransparent, AfterEverything };

/// What `Camera::CopyFrom` takes over.
struct CameraSettings {
    /// Vertical, in degrees.
    float fieldOfView = 60;
    float nearPlane = 0.3f;
    float farPlane = 1000;
    bool orthographic = false;
    /// Half the height that it sees, in metres.
    float orthographicSize = 5;
    /// Width over height; 0 for that of its pixels.
    float aspect = 0;
    uint32_t cullingMask = ~0u;
    /// Base cameras with a higher depth are drawn later.
    float depth = 0;
    CameraClear clear = CameraClear::Skybox;
    Color backgroundColor{0.19f, 0.3f, 0.47f, 0};
    bool allowHDR = false;
    bool useOcclusionCulling = true;
    bool postProcessing = false;
    /// Whether the picture is sharpened when it is scaled up.
    bool upscaling = false;
    /// Which renderer of the pipeline draws for it.
    int32_t rendererIndex = 0;
    /// None for the screen.
    std::shared_ptr<RenderTexture> target;

    FIELDS(CameraSettings, fieldOfView, nearPlane, farPlane, orthographic, orthographicSize, aspect, cullingMask, depth,
           clear, backgroundColor, allowHDR, useOcclusionCulling, postProcessing, upscaling, rendererIndex)
};

/// A renderer as a camera's culling has found it.
struct CulledRenderer {
    Ref<Renderer> renderer;
    Bounds bounds;
};

/// Looks along its object's forward. Headless too it says where things stand on the screen, and what it sees.
class Camera final : public Component, public CameraSettings {
public:
    static constexpr const char* kMainTag = "MainCamera";

    CameraRenderType renderType = CameraRenderType::Base;
    /// Of a base camera, in the order of drawing.
    std::vector<Ref<Camera>> stack;
    /// Draws everything with this shader; with a tag, only what has a shader with that tag.
    std::shared_ptr<Shader> replacementShader;
    std::string replacementTag;
    /// With these it draws its scene here, from where the picture comes to its target.
    std::shared_ptr<RenderTexture> colorBuffer, depthBuffer;

    FIELDS_AND_BASE(Camera, CameraSettings, renderType, stack)

    /// The first one that is switched on and tagged "MainCamera"; none without such a one.
    static Camera* Main();
    /// Those that are switched on.
    static std::span<Camera* const> All();
    /// Those of this frame: each base camera by depth, followed by its stack. Set at `FrameStage::CameraNotices`.
    static std::span<const Ref<Camera>> Drawn();

    /// The settings and the place.
    void CopyFrom(const Camera& other);
    bool Sees(int layer) const { return cullingMask >> layer & 1; }

    /// Of its target, or of the screen.
    int PixelWidth() const;
    int PixelHeight() const;
    float Aspect() const;
    /// The metres from the bottom to the top of its picture, so far in front of it.
    float HeightAt(float distance) const;
    /// In the camera's space it looks along -z. The scale of its object has no effect.
    Matrix4x4 WorldToCameraMatrix() const;
    Matrix4x4 ProjectionMatrix() const;

    /// A screen point counts pixels from the lower left corner, a viewport point 0 to 1. Their z is the metres in front
    /// of the camera; a point behind it has a z below zero and comes out mirrored.
    Vector3 WorldToScreenPoint(const Vector3& point) const {
        return ViewportToScreenPoint(WorldToViewportPoint(point));
    }
    Vector3 ScreenToWorldPoint(const Vector3& point) const {
        return ViewportToWorldPoint(ScreenToViewportPoint(point));
    }
    Vector3 WorldToViewportPoint(const Vector3& point) const;
    Vector3 ViewportToWorldPoint(const Vector3& point) const;
    Vector3 ViewportToScreenPoint(const Vector3& point) const;
    Vector3 ScreenToViewportPoint(const Vector3& point) const;
    /// From the near plane.
    Ray ScreenPointToRay(Vector2 pixel) const;
    Ray ViewportPointToRay(Vector2 point) const;

    struct TimedList {
        CameraEvent event;
        std::shared_ptr<CommandList> list;
    };
    /// The list runs in each of its pictures, as it is then.
    void AddCommandList(CameraEvent event, std::shared_ptr<CommandList> list);
    void RemoveCommandList(CameraEvent event, const CommandList* list);
    const std::vector<TimedList>& CommandLists() const { return mLists; }

    /// Draws one picture now, with its notices, also when it is switched off.
    void Render();
    /// What its last culling found inside its view, by mask and level of detail.
    const std::vector<CulledRenderer>& Visible() const { return mVisible; }
    /// The same for what casts shadows within the shadow distance, seen or not.
    const std::vector<CulledRenderer>& ShadowCasters() const { return mCasters; }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct RenderNotices;

    std::vector<TimedList> mLists;
    std::vector<CulledRenderer> mVisible, mCasters;
    /// Inside its notices or its own `Render`, where it cannot be drawn again.
    bool mBusy = false;
};

/// Lets what is bright glow in the picture of the camera on its object, while that has post-processing.
class Bloom final : public Component {
public:
    float threshold = 1;
    float intensity = 0.5f;
    /// How many of the widest blurs are left out, 0 to 8.
    int32_t skipIterations = 0;

    FIELDS(Bloom, threshold, intensity, skipIterations)
};

}  // namespace Quillory
