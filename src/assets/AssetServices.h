#pragma once

#include <string>
#include <vector>

#include "engine/base/Delegate.h"
#include "engine/base/Runtime.h"

namespace Quillory {

class ObjectTemplate;
class SceneObject;

/// What the asset layer needs of others. They put their own in at start-up, tests a fake:
/// `Runtime::State<AssetServices>()`.
struct AssetServices {
    /// Whether the downloaded bundles belong to another version of the application, and must not be used.
    Delegate<bool()> needClean;
    /// The stage that the game is in.
    Delegate<std::string()> stageName;
    /// Whether the device reads compressed textures.
    bool compressedTextures = true;

    /// Makes a shader ready with these keywords.
    Delegate<void(const std::string& shader, const std::vector<std::string>& keywords)> warmUpShader;
    /// Gives the pooled texts below an object back, before it is destroyed.
    Delegate<void(SceneObject&)> returnTexts;
    /// Loads what a template shows before it is first seen.
    Delegate<void(const std::string& path, const ObjectTemplate&)> touchPreLoadObj;
    /// Ends the game on a button of the update screen.
    Delegate<void()> quit;
    /// Shows the advice on the player's age.
    Delegate<void()> openAgeTip;
    /// These three empty pools and caches that hold pooled objects.
    Delegate<void()> clearParticles;
    Delegate<void()> clearSkins;
    Delegate<void()> clearHiddenObjects;
};

}  // namespace Quillory
