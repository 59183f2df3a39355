#pragma once

#include "core/managers/IManager.h"
#include "engine/base/StableList.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Holds the managers. A registered one waits until its group is initialised; from then on it is active, and called
/// every frame if it is an `ITickable`. What the container made lives as long as the container, also after its end or
/// a failed start.
class SimpleMgrContainer final : public Component {
public:
    ~SimpleMgrContainer() override;

    /// Makes a manager: as a component of this scene object when it is one, else as a plain object.
    template <class T>
    void RegisterManager(const std::string& group) {
        if (T* made = CreateManager<T>()) RegisterManager(*made, group);
    }
    /// The caller keeps the manager alive as long as the container.
    void RegisterManager(IManager& mgr, const std::string& group);
    /// Ends and takes out the first manager of exactly that class that still waits in the group.
    template <class T>
    void UnRegisterManager(const std::string& group) {
        UnRegisterManager(typeid(T), group);
    }

    /// Starts the managers of a group, or all that wait, in order of registration. The first that fails ends it, and
    /// all of them are dropped.
    bool Init(const std::string& group);
    bool Init();
    /// Ends the active managers in the order in which they were started.
    void Terminate(const std::string& group);
    void Terminate();

    /// The first active manager of the class, or one derived from it; else the first that waits.
    template <class T>
    T* GetManager() {
        T* found = nullptr;
        FindManager([&](IManager& mgr) { return (found = dynamic_cast<T*>(&mgr)) != nullptr; });
        return found;
    }
    /// By the name of its class.
    IManager* GetManager(std::string_view name);

    /// Called with each manager right before its `Init`.
    Delegate<void(IManager&)> userInitFunc;

protected:
    void Update() override;
    void OnDestroy() override { Terminate(); }

private:
    struct MgrItem {
        std::string group;
        IManager* mgr;
        Life life;  // Of a manager that is a component.

        bool Gone() const { return life != Life() && !life.Alive(); }
    };
    using Group = std::vector<MgrItem>;

    template <class T>
    T* CreateManager();
    void ReportFailure(const std::type_info& type, const std::exception& error);
    void UnRegisterManager(const std::type_info& type, const std::string& group);
    bool StartGroup(size_t place);
    void FindManager(const Delegate<bool(IManager&)>& test);

    std::vector<std::pair<std::string, Group>> _registered;
    StableList<MgrItem> _valids;
    std::vector<std::unique_ptr<IManager>> mOwned;
};

}  // namespace Quillory
