#pragma once

#include <string>
#include <vector>

#include "engine/base/Delegate.h"
#include "engine/base/Runtime.h"

namespace Quillory {

class ObjectTemplate;
class SceneObject;

/// Settings, and callbacks to code on which the asset system must not depend. Set at startup. Access them with
/// `Runtime::State<AssetServices>()`.
struct AssetServices {
    /// Returns whether the downloaded bundles must be ignored, because they belong to another version of the
    /// application or because the game failed to start with them.
    Delegate<bool()> mustIgnoreDownloads;
    /// Returns the name of the current stage.
    Delegate<std::string()> stageName;
    /// Whether the device supports compressed textures.
    bool compressedTextures = true;

    /// Compiles a shader with the given keywords in advance, so that no frame has to wait for it.
    Delegate<void(const std::string& shader, const std::vector<std::string>& keywords)> warmUpShader;
    /// Returns the text elements below an object to their pool. Called before the object is destroyed.
    Delegate<void(SceneObject&)> returnTexts;
    /// Loads the textures, sprites and animations that a template uses.
    Delegate<void(const std::string& path, const ObjectTemplate&)> preloadAssetsOf;
    /// Quits the game. Called by the update screen.
    Delegate<void()> quit;
    /// Opens the age rating notice.
    Delegate<void()> openAgeTip;
    /// Empties the pool of particle effects.
    Delegate<void()> clearParticles;
    /// Empties the cache of character skins.
    Delegate<void()> clearSkins;
    /// Clears the list of objects that were hidden by moving them off screen.
    Delegate<void()> clearHiddenObjects;
};

}  // namespace Quillory
