#pragma once

#include "core/managers/IManager.h"
#include "core/managers/MonoSingletion.h"
#include "core/managers/Singleton.h"

namespace Quillory {

/// Everything that the start makes but that has no work yet. The real class takes the name and the line here goes.
template <class Base>
class LaterManager : public Base, public IManager {
public:
    bool Init() override { return true; }
    void Terminate() override {}
};
struct PlainManager {};

class NoticeManager final : public LaterManager<Component> {};
class LocalSDKManager final : public LaterManager<Component> {};
class AttributionManager final : public LaterManager<Component> {};
class PingIPAddressManager final : public LaterManager<PlainManager> {};

/// The movements of skills.
class SkillStateModifierLocator final : public Singleton<SkillStateModifierLocator> {
public:
    void Init() {}
};

/// The developers' tools.
class DebugConsole final : public Component {};
class Sample final : public Component {};
class Hud final : public Component {};

}  // namespace Quillory
