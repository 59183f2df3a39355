#pragma once

#include "engine/base/TypeName.h"
#include "ui/framework/stages/IStage.h"

namespace Quillory {

/// A class of stages. Stage configurations refer to it by name.
struct StageType {
    /// The name of the class without its namespace. Also the default name of its stages.
    std::string name;
    std::shared_ptr<IStage> (*make)(const std::string& stageName);
    /// Creates the work to be done before a stage is entered. Null if stages of this class need no preparation.
    std::shared_ptr<IStage::IPrepare> (*makePreparation)();

    template <class Stage>
    static const StageType& Of() {
        static const StageType type{TypeName<Stage>(), &Make<Stage>, PreparationOf<Stage>()};
        return type;
    }
    /// Returns the class with this full name, such as "Common.LuaStage", or null if there is none.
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

/// Registers a class of stages, at the end of its .cpp file: `REGISTER_STAGE(LuaStage, "Common.LuaStage")`.
#define REGISTER_STAGE(Class, fullName) \
    static const ::Quillory::StageRegistration Class##Registration(fullName, &::Quillory::StageType::Of<Class>);
