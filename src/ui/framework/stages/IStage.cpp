#include "ui/framework/stages/IStage.h"

namespace Quillory {

void IStage::IPrepare::Init(const StageInfo& info, const Finish& finish) {
    _info = info;
    _finish = finish;
    Execute();
}

void IStage::IPrepare::Execute() {
    std::exchange(_finish, nullptr)(_info);
}

}  // namespace Quillory
