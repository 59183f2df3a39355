#pragma once

#include "engine/base/TypeName.h"
#include "ui/framework/stages/IStage.h"

namespace Quillory {

/// A stage class. Stage configurations refer to it by name.
struct StageType {
    /// Class name without its namespace. Also the default name of the class's stages.
    std::string name;
    std::shared_ptr<IStage> (*make)(const std::string& stageName);
    /// Creates the object that prepares the game for a stage. Null if stages of this class need no preparation.
    std::shared_ptr<IStage::IPrepare> (*makePreparation)();

    template <class Stage>
    static const StageType& Of() {
        static const StageType type{TypeName<Stage>(), &Make<Stage>, PreparationOf<Stage>()};
        return type;
    }
    /// Returns the class with the given full name, such as "Common.LuaStage"; null if there is none.
    static const StageType* Find(const std::string& fullName);

private:
    template <class Stage>
    static std::shared_ptr<IStage> Make(const std::string& stageName) {
        return std::make_shared<Stage>(stageName);
    }
    template <class Stage>
    static auto PreparationOf() -> std::shared_ptr<IStage::IPrepare> (*)() {
        if constexpr (requires { typename Stage::Prepare; }) {
            return []() -> std::shared_ptr<IStage::IPrepare> { return std::make_shared<typename Stage::Prepare>(); };
        } else {
            return nullptr;
        }
    }
};

struct StageRegistration {
    StageRegistration(const char* fullName, const StageType& (*type)());
};

}  // namespace Quillory

/// Registers a stage class. Use this at the end of its .cpp file: `REGISTER_STAGE(LuaStage, "Common.LuaStage")`.
#define REGISTER_STAGE(Class, fullName) \
    static const ::Quillory::StageRegistration Class##Registration(fullName, &::Quillory::StageType::Of<Class>);
