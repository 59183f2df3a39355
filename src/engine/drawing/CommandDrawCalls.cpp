#include "engine/drawing/CommandDrawCalls.h"

namespace Quillory {

namespace {

constexpr const char* kCommandsPass = "Commands";

/// Adds the passes and draw calls of a command to the `FramePlan`. There is one function for each type of command,
/// which `std::visit` calls. They share the fields, because a command can change the target for those that follow.
struct CommandSteps {
    void operator()(const Commands::SetTarget& step) {
        UseTarget({step.target ? step.target.get() : initialPass.target.color});
    }

    void operator()(const Commands::Clear& step) {
        PlannedPass& pass = writer.Resume(currentPass, kCommandsPass);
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
        RenderTexture& target = step.target ? *step.target : *initialPass.target.color;
        const Texture* source = step.source.IsSet() ? step.source.Get() : initialPass.target.color;
        // A texture can't be read while it is being drawn into. The material then uses its own "_MainTex".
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
        writer.Begin(kCommandsPass, /*target=*/{}).command = command;
        writer.Resume(currentPass, kCommandsPass);
    }

    /// Lets the next commands draw into another target.
    void UseTarget(PassTarget target) {
        currentPass.target = target;
        writer.Resume(currentPass, kCommandsPass);
    }

    PlanWriter& writer;
    RendererDrawCalls& renderers;
    const Eye& eye;
    /// The pass before the first command. Commands without a target draw into that of this pass.
    const PlannedPass& initialPass;
    /// Contains the target and the values for the next commands.
    PlannedPass currentPass;
    /// The command that is being added.
    const Command* command = nullptr;
};

}  // namespace

void AddCommands(PlanWriter& writer, RendererDrawCalls& renderers, const CommandList& list, const Eye& eye) {
    const PlannedPass initialPass = writer.CurrentPass();
    CommandSteps steps{
        .writer = writer, .renderers = renderers, .eye = eye, .initialPass = initialPass, .currentPass = initialPass};
    for (const Command& command : list.commands) {
        steps.command = &command;
        std::visit(steps, command);
    }
    if (writer.CurrentPass().target != initialPass.target) writer.Resume(initialPass, initialPass.name);
}

}  // namespace Quillory
