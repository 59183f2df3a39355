#include "engine/drawing/DrawCombiner.h"

#include "engine/drawing/DrawValues.h"
#include "engine/shading/ParsedShader.h"

namespace Quillory {

namespace {

bool SameBlock(const MaterialPropertyBlock* a, const MaterialPropertyBlock* b) {
    const auto same = [](const auto& x, const auto& y) { return x.id == y.id && x.value == y.value; };
    return a == b || (a && b && std::ranges::equal(a->Values(), b->Values(), same) && a->Keywords() == b->Keywords());
}

bool DifferOnlyInMatrix(const PlannedDraw& a, const PlannedDraw& b) {
    return a.mesh == b.mesh && a.range.start == b.range.start && a.range.count == b.range.count &&
           a.shader == b.shader && a.pass == b.pass && a.variant == b.variant && a.material == b.material &&
           a.texture == b.texture && a.tint == b.tint && a.clip == b.clip && a.repeats == b.repeats &&
           a.twoSided == b.twoSided && a.matrix.Mirrors() == b.matrix.Mirrors() && SameBlock(a.block, b.block);
}

/// Returns whether the draw call can be combined with others. Its fragment shader must not use the object's matrix,
/// because only the vertex shader knows which instance it is drawing.
bool CanBeInstanced(const PlannedDraw& draw) {
    return draw.mesh && !(draw.variant & VariantBits::kBones) &&
           !draw.shader->Parsed()->passes[draw.pass].usesObjectToWorld;
}

/// Returns whether the draw call may be moved to another position in the order. This is the case if only the depth test
/// decides which surface is visible, as it does for opaque materials.
bool CanReorder(const PlannedDraw& draw) {
    const PassStates states = StatesOf(draw, *draw.shader, draw.pass);
    const auto state = [&](PassState which) { return states[size_t(which)]; };
    const int test = state(PassState::DepthTest);
    return (test == int(CompareMode::Less) || test == int(CompareMode::LessEqual)) && state(PassState::DepthWrite) &&
           state(PassState::SrcBlend) == int(BlendFactor::One) &&
           state(PassState::DstBlend) == int(BlendFactor::Zero) && state(PassState::ColorMask) == 15 &&
           !state(PassState::StencilTest);
}

}  // namespace

void DrawCombiner::Combine(FramePlan& plan, size_t first) {
    std::vector<PlannedDraw>& draws = plan.draws;
    mGroups.clear();
    mGroupOf.clear();
    mLatest.fill(-1);
    mFirstReorderable = mChecked = 0;
    for (size_t i = first; i < draws.size(); ++i) mGroupOf.push_back(AddToGroup(plan, i));
    if (mGroups.size() == mGroupOf.size()) return;

    std::vector<Vector4>& rows = plan.boneRows;
    for (Group& group : mGroups) {
        if (group.instanceCount == 1) continue;
        PlannedDraw& draw = draws[group.draw];
        group.row = FramePlan::AlignedRow(rows.size());
        rows.resize(group.row + group.instanceCount * 3);
        draw.instanceCount = group.instanceCount;
        draw.firstBoneRow = uint32_t(group.row);
        draw.variant |= VariantBits::kInstanced;
    }
    for (size_t i = 0; i < mGroupOf.size(); ++i) {
        Group& group = mGroups[mGroupOf[i]];
        const Matrix4x4& matrix = draws[first + i].matrix;
        for (int row = 0; row < 3 && group.instanceCount > 1; ++row) rows[group.row++] = matrix.Row(row);
    }
    // Groups are sorted by the index of their first draw call, so each one is moved before it could be overwritten.
    for (size_t i = 0; i < mGroups.size(); ++i) draws[first + i] = draws[mGroups[i].draw];
    draws.resize(first + mGroups.size());
    plan.passes.back().drawCount = uint32_t(draws.size()) - plan.passes.back().firstDraw;
}

int DrawCombiner::AddToGroup(const FramePlan& plan, size_t index) {
    const PlannedDraw& draw = plan.draws[index];
    const int newGroup = int(mGroups.size());
    int& latest =
        mLatest[(std::hash<const void*>()(draw.mesh) / 16 + draw.range.start + size_t(draw.pass)) % mLatest.size()];
    if (CanBeInstanced(draw)) {
        for (int i = latest; i >= 0; i = mGroups[i].next) {
            Group& group = mGroups[i];
            if (group.instanceCount == FramePlan::kMaxBones || !DifferOnlyInMatrix(plan.draws[group.draw], draw))
                continue;
            if (!MayMoveTo(plan, size_t(i))) break;
            ++group.instanceCount;
            return i;
        }
    }
    mGroups.push_back({.draw = index, .next = std::exchange(latest, newGroup)});
    return newGroup;
}

bool DrawCombiner::MayMoveTo(const FramePlan& plan, size_t group) {
    if (group + 1 == mGroups.size()) return true;
    for (; mChecked < mGroups.size(); ++mChecked) {
        if (!CanReorder(plan.draws[mGroups[mChecked].draw])) mFirstReorderable = mChecked + 1;
    }
    return group >= mFirstReorderable;
}

}  // namespace Quillory
