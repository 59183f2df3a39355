#include "ui/framework/stages/IStage.h"

namespace Quillory {

void IStage::IPrepare::Init(const StageInfo& info, const Finish& finish) {
    _info = info;
    _finish = finish;
    Execute();
}

void IStage::IPrepare::Execute() {
    const Finish finish = std::exchange(_finish, nullptr);
    if (finish.Alive()) finish(_info);
}

}  // namespace Quillory
