/*
 * Turns the clip lines of a model description into keyframe tracks. `ReadClipLine` parses one line
 * at a time and appends its moves and events to the last clip in the model, so a `clip` line has
 * to come first, and bones have to exist before a line names them. `WriteClip` later asks
 * `WriteTrack` for the rotation, position and size of each bone, which samples the sum of the
 * matching moves through `ValueOfMove`. Times stay fractions of the clip until they are written as
 * seconds.
 */
#include "ModelClips.h"

#include <algorithm>
#include <array>

#include "ModelLine.h"
#include "ModelOutput.h"

namespace Quillory {

namespace {

using ClipMove = ShapeModel::Move;

ClipMove MoveOfBone(ModelLine& line, const ShapeModel& model) {
    const std::string name = line.Word("the bone");
    const int bone = model.FindBone(name);
    if (bone < 0 || model.bones[bone].isNode) line.Fail("there is no bone " + name);
    return {.bone = bone};
}

ClipMove MoveOfChannel(ModelLine& line, const ShapeModel& model) {
    // The index in this list is the channel number. `WriteClip` relies on the order: rotation
    // starts at 0, position at 3 and size is 6.
    constexpr std::array<std::string_view, ClipMove::kChannels> kNames{"pitch", "yaw", "roll", "x", "y", "z", "size"};
    ClipMove move = MoveOfBone(line, model);
    const std::string name = line.Word("the channel");
    // An unknown name gives the end of the list, so the index equals `kChannels`.
    move.channel = int(std::ranges::find(kNames, name) - kNames.begin());
    if (move.channel == ClipMove::kChannels) line.Fail("there is no channel " + name);
    return move;
}

float CheckedFraction(float part, const ModelLine& line) {
    if (part < 0 || part > 1) line.Fail("a time must be a fraction of the clip, from 0 to 1");
    return part;
}

ClipMove ReadSwing(ModelLine& line, const ShapeModel& model) {
    ClipMove move = MoveOfChannel(line, model);
    move.rest = line.Number("the rest");
    move.swing = line.Number("the swing");
    move.phase = line.Number("the phase");
    move.waves = line.CountOption("waves", 1, 1, 16);
    return move;
}

ClipMove ReadKeys(ModelLine& line, const ShapeModel& model) {
    ClipMove move = MoveOfChannel(line, model);
    // Reads at least one key, because `ValueOfMove` treats a move without keys as a swing.
    do {
        const std::vector<float> key = line.ToNumbers(line.Word("a key"), ':', 2, 2);
        // Equal times are refused too, so `ValueOfMove` never interpolates over an interval of
        // zero length.
        if (!move.keys.empty() && key[0] <= move.keys.back().x) line.Fail("the keys must be sorted by time");
        move.keys.push_back({CheckedFraction(key[0], line), key[1]});
    } while (!line.AtEnd());
    return move;
}

/// Returns the move's value at `part`, a fraction of the clip's length. With two keys, the value changes linearly. With
/// more, it eases in and out at each key.
float ValueOfMove(const ClipMove& move, float part) {
    // `waves` is a whole number, so a swing ends where it began. With a phase of 0.25 it starts at
    // its peak, `rest + swing`.
    if (move.keys.empty()) return move.rest + move.swing * std::sin(2 * kPi * (part * move.waves + move.phase));
    const auto next = std::ranges::upper_bound(move.keys, part, {}, &Vector2::x);
    // Before the first key and after the last, the value stays that of the nearest key. A single
    // key is therefore constant.
    if (next == move.keys.begin()) return next->y;
    if (next == move.keys.end()) return next[-1].y;
    const float fraction = InverseLerp(next[-1].x, next->x, part);
    // For example, a fraction of 0.25 eases to 0.0625 * 2.5 = 0.156.
    return Lerp(next[-1].y, next->y, move.keys.size() == 2 ? fraction : fraction * fraction * (3 - 2 * fraction));
}

/// Returns the keyframes of one property of a bone: its rotation, position or size. `first` is the first channel of the
/// property. Null if the clip doesn't change the property.
Json WriteTrack(const ShapeModel::Clip& clip, int bone, int first, const Vector3& rest) {
    const bool isSize = first == ClipMove::kChannels - 1;
    std::vector<const ClipMove*> moves;
    int steps = 0;
    for (const ClipMove& move : clip.moves) {
        if (move.bone != bone || move.channel < first || move.channel >= first + 3) continue;
        moves.push_back(&move);
        // The most demanding move sets the steps for the whole track. Three waves need 48. Keys in
        // a clip of 1 second need 30, while 0.2 seconds gives 6, which is raised to 12.
        if (move.swing != 0) steps = std::max(steps, 16 * int(move.waves));
        if (!move.keys.empty()) steps = std::max(steps, std::clamp(RoundToInt(clip.length * 30), 12, 60));
    }
    if (moves.empty()) return {};
    const auto valueAt = [&](float part) {
        Vector3 value = rest;
        // Moves add to the rest value and to each other. As the rest size is 1, a size of 0.5 in a
        // clip means a scale of 1.5.
        for (const ClipMove* move : moves) value[move->channel - first] += ValueOfMove(*move, part);
        // Also removes float noise, such as a sine that isn't quite 0 after a full wave.
        for (int axis = 0; axis < 3; ++axis) value[axis] = std::round(value[axis] * 1e4f) / 1e4f;
        return isSize ? ShortJson(value.x) : ShortJson(value);
    };
    // Without swings or keys the value is constant, so one value replaces the list of keyframes.
    if (steps == 0) return valueAt(0);
    Json::List keys;
    for (int step = 0; step <= steps; ++step) {
        keys.emplace_back(Json::List{ShortJson(clip.length * step / steps), valueAt(float(step) / steps)});
    }
    return keys;
}

}  // namespace

bool ReadClipLine(ModelLine& line, ShapeModel& model) {
    constexpr size_t kMaxClips = 256, kMaxLines = 1000;
    const std::string command = line.Command();
    const auto clip = [&]() -> ShapeModel::Clip& {
        // `Fail` must not return here, as `back()` needs a clip.
        if (model.clips.empty()) line.Fail("this line must follow a clip");
        if (model.clips.back().moves.size() + model.clips.back().events.size() > kMaxLines) {
            line.Fail("the clip is too large");
        }
        return model.clips.back();
    };
    if (command == "clip") {
        // Braces evaluate their items from left to right, which keeps the reads in the order of
        // the words on the line.
        ShapeModel::Clip newClip{line.Word("the name"), line.Number("the length"), line.Flag("loop"),
                                 line.Flag("plays")};
        if (newClip.length < 0.01f) line.Fail("a clip must last at least 0.01 seconds");
        if (model.clips.size() == kMaxClips) line.Fail("there are too many clips");
        if (std::ranges::count(model.clips, newClip.name, &ShapeModel::Clip::name) > 0) {
            line.Fail("there is already a clip " + newClip.name);
        }
        model.clips.push_back(std::move(newClip));
    } else if (command == "swing") {
        clip().moves.push_back(ReadSwing(line, model));
    } else if (command == "keys") {
        clip().moves.push_back(ReadKeys(line, model));
    } else if (command == "hold") {
        // Stores a separate constant move for each angle, in the rotation channels below 3.
        for (ClipMove move = MoveOfBone(line, model); move.channel < 3; ++move.channel) {
            move.rest = line.Number("an angle");
            clip().moves.push_back(move);
        }
    } else if (command == "event") {
        const float part = CheckedFraction(line.Number("the time"), line);
        clip().events.emplace_back(part, line.Word("the method"));
    } else if (command == "like") {
        ShapeModel::Clip& own = clip();
        const std::string name = line.Word("the clip");
        const auto other = std::ranges::find(model.clips, name, &ShapeModel::Clip::name);
        // Refuses both an unknown name, which gives `end()`, and the current clip, which is last.
        // Inserting a vector's own elements into itself would be undefined. `clip()` has already
        // ensured that the list isn't empty.
        if (other >= model.clips.end() - 1) line.Fail("there is no earlier clip " + name);
        // The copies add to moves on the same channel rather than replace them. Their times are
        // fractions, so they stretch to the length of this clip.
        own.moves.insert(own.moves.end(), other->moves.begin(), other->moves.end());
        own.events.insert(own.events.end(), other->events.begin(), other->events.end());
    } else {
        return false;
    }
    return true;
}

Json WriteClip(const ShapeModel::Clip& clip, const ShapeModel& model) {
    Json::Members tracks;
    for (int bone = 0; bone < int(model.bones.size()); ++bone) {
        Json::Members boneTracks{{"rotation", WriteTrack(clip, bone, 0, {})},
                                 {"position", WriteTrack(clip, bone, 3, model.LocalPosition(bone))},
                                 {"scale", WriteTrack(clip, bone, 6, Vector3::One())}};
        // Drops properties that no move changes, so that a bone without moves gets no entry.
        std::erase_if(boneTracks, [](const auto& track) { return track.second.IsNull(); });
        if (!boneTracks.empty()) tracks.emplace_back(model.PathOf(bone), std::move(boneTracks));
    }
    Json::List events;
    for (const auto& [part, method] : clip.events) {
        events.emplace_back(Json::Members{{"time", ShortJson(part * clip.length)}, {"call", method}});
    }
    return Json::Members{{"length", ShortJson(clip.length)},
                         {"loop", clip.loop},
                         {"tracks", std::move(tracks)},
                         {"events", std::move(events)}};
}

}  // namespace Quillory
