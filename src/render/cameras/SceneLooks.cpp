#include "engine/render/Quality.h"
#include "engine/render/materials/ShaderGlobals.h"
#include "engine/render/materials/Texture.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Passes the colour lookup tables of a scene to all shaders.
class ColorLutManager final : public Component {
public:
    AssetRef<Texture> sceneObjectLut, sceneSkyLut;
    bool enableLut = false;

    FIELDS(ColorLutManager, sceneObjectLut, sceneSkyLut, enableLut)

private:
    void Start() override {
        ShaderValues& globals = ShaderGlobals::Values();
        globals.SetKeyword("ENABLE_OBJECT_LUT", enableLut);
        globals.SetTexture("_RgbTex1", sceneObjectLut);
        globals.SetTexture("_RgbTex2", sceneSkyLut);
    }
};

/// Sets the maximum distance of a scene's shadows, in metres.
class ShadowDistance final : public Component {
public:
    float shadowDistance = 2000;

    FIELDS(ShadowDistance, shadowDistance)

private:
    void Awake() override { Quality::Current().shadowDistance = shadowDistance; }
};

/// Lists a scene's effects, and how many of them may be omitted. Only used by authoring tools.
class ChangeGFXLayer final : public Component {
public:
    std::vector<Ref<SceneObject>> gameObjects;
    int32_t reduceNum = 0;

    FIELDS(ChangeGFXLayer, gameObjects, reduceNum)
};

REGISTER_COMPONENT(ColorLutManager)
REGISTER_COMPONENT(ShadowDistance)
REGISTER_COMPONENT(ChangeGFXLayer)

}  // namespace Quillory
