#pragma once

#include "engine/base/TypeName.h"
#include "ui/framework/stages/IStage.h"

namespace Quillory {

/// A class of stages, which stage configurations name.
struct StageType {
    /// The class's name without its namespace; names the stages that have no name of their own.
    std::string name;
    std::shared_ptr<IStage> (*make)(const std::string& stageName);
    /// Makes the work ahead of a switch; none for a class whose stages need no preparation.
    std::shared_ptr<IStage::IPrepare> (*makePreparation)();

    template <class Stage>
    static const StageType& Of() {
        static const StageType type{TypeName<Stage>(), &Make<Stage>, PreparationOf<Stage>()};
        return type;
    }
    /// The class of this full name, such as "Common.LuaStage"; none for an unknown one.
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

/// Ends the .cpp of a class of stages: `REGISTER_STAGE(LuaStage, "Common.LuaStage")`.
#define REGISTER_STAGE(Class, fullName) \
    static const ::Quillory::StageRegistration Class##Registration(fullName, &::Quillory::StageType::Of<Class>);
