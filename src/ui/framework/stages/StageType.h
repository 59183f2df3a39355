#pragma once

#include "engine/base/TypeName.h"
#include "ui/framework/stages/IStage.h"

namespace Quillory {

/// A stage class. Stage configurations refer to it by name.
struct StageType {
    using PreparationFactory = std::shared_ptr<IStage::IPrepare> (*)();

    /// Class name without its namespace. Also the default name of the class's stages.
    std::string name;
    std::shared_ptr<IStage> (*make)(const std::string& stageName);
    /// Creates the object that prepares the game for a stage. Null if stages of this class need no preparation.
    PreparationFactory makePreparation;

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
    /// Returns a function that creates an object of the stage's nested class `Prepare`; null if there is no such class.
    template <class Stage>
    static PreparationFactory PreparationOf() {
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
