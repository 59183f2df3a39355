#include "engine/drawing/CommandDrawCalls.h"

namespace Quillory {

namespace {

constexpr const char* kCommandsPass = "Commands";

/// Adds the passes and draw calls of a command to the `FramePlan`. There is one function for each type of command.
struct CommandSteps {
    void operator()(const Commands::SetTarget& step) {
        UseTarget({step.target ? step.target.get() : home.target.color});
    }

    void operator()(const Commands::Clear& step) {
        PlannedPass& pass = writer.Resume(current, kCommandsPass);
        pass.clearDepth = true;
        pass.clearColor = step.background;
    }

    void operator()(const Commands::DrawMesh& step) {
        if (!step.mesh || !step.material) return;
        writer.Add({.mesh = step.mesh.Get(),
                    .range = step.mesh->GetSubMesh(size_t(step.subMesh)),
                    .matrix = step.matrix,
                    .material = step.material.Get(),
                    .block = &step.properties},
                   step.pass);
    }

    void operator()(const Commands::DrawRenderer& step) {
        if (!step.renderer || !step.material) return;
        renderers.Add(*step.renderer, size_t(step.subMesh), {.material = step.material.Get()}, eye);
    }

    /// Copies a texture to a target. The next commands then draw into this target. If no source is set, copies the
    /// camera's image.
    void operator()(const Commands::Blit& step) {
        RenderTexture& target = step.target ? *step.target : *home.target.color;
        const Texture* source = step.source.IsSet() ? step.source.Get() : home.target.color;
        if (source == &target) source = nullptr;
        if (step.material) {
            writer.Begin("Blit", {&target}).testsDepth = false;
            writer.Fill(*step.material, step.pass, source);
        } else if (source) {
            writer.Blit("Copy", source, target);
        }
        UseTarget({&target});
    }

    /// Handles `SetGlobal` and `Dispatch`. They need no draw calls: the device executes the command itself when it
    /// reaches this pass.
    void operator()(const auto&) {
        writer.Begin(kCommandsPass, {}).command = command;
        writer.Resume(current, kCommandsPass);
    }

    void UseTarget(PassTarget target) {
        current.target = target;
        writer.Resume(current, kCommandsPass);
    }

    PlanWriter& writer;
    RendererDrawCalls& renderers;
    const Eye& eye;
    const PlannedPass home = writer.Pass();
    PlannedPass current = home;
    const Command* command = nullptr;
};

}  // namespace

void AddCommands(PlanWriter& writer, RendererDrawCalls& renderers, const CommandList& list, const Eye& eye) {
    CommandSteps steps{writer, renderers, eye};
    for (const Command& command : list.commands) {
        steps.command = &command;
        std::visit(steps, command);
    }
    const PassTarget& last = writer.Pass().target;
    if (last.color != steps.home.target.color || last.depth != steps.home.target.depth) {
        writer.Resume(steps.home, steps.home.name);
    }
}

}  // namespace Quillory
