#pragma once

namespace Quillory {

/// A global service, held by the manager container for the whole run.
class IManager {
public:
    virtual ~IManager() = default;

    /// Starts the manager. True when it is ready; otherwise its whole group is left out.
    virtual bool Init() = 0;
    virtual void Terminate() = 0;
};

/// A manager that is called every frame, with the seconds of game time since the last one.
class ITickable {
public:
    virtual ~ITickable() = default;

    virtual bool Tick(float deltaTime) = 0;
};

}  // namespace Quillory
