#pragma once

namespace Quillory {

/// A global service that is registered with the `SimpleMgrContainer`.
class IManager {
public:
    virtual ~IManager() = default;

    /// Starts the manager. If this returns false, all managers that are being started with it are removed.
    virtual bool Init() = 0;
    virtual void Terminate() = 0;
};

/// A manager that is updated every frame. `deltaTime` is the game time since the last frame, in seconds.
class ITickable {
public:
    virtual ~ITickable() = default;

    virtual bool Tick(float deltaTime) = 0;
};

}  // namespace Quillory
