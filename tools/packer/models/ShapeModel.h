#pragma once

#include <functional>
#include <vector>

#include "ModelShape.h"

namespace Quillory {

/// What a `.model` text says, with all repeats and uses spelt out.
struct ShapeModel {
    /// Parents come first.
    struct Bone {
        std::string name;
        int parent = -1;
        /// In the model.
        Vector3 position;
        /// Only a node has any. Nothing hangs on a node.
        Vector3 angles;
        bool isNode = false;
    };

    /// Shapes that are drawn alike.
    struct Piece {
        std::string name;
        /// The width of the squares into which it is cut, so that cameras can leave some out; 0 for none.
        float cell = 0;
        bool shadows = true;
    };

    /// One line of a clip. Those of the same bone and channel add up.
    struct Move {
        /// Pitch, yaw and roll; x, y and z; the size on top of 1.
        static constexpr int kChannels = 7;

        int bone = 0;
        int channel = 0;
        /// A wave around `rest`, `waves` times in the clip.
        float rest = 0, swing = 0, phase = 0, waves = 1;
        /// Parts of the clip's length, with values.
        std::vector<Vector2> keys;
    };

    struct Clip {
        std::string name;
        float length = 1;
        bool loop = false;
        /// The template plays it by itself.
        bool plays = false;
        std::vector<Move> moves;
        std::vector<std::pair<float, std::string>> events;
    };

    std::vector<ModelShape> shapes;
    std::vector<Bone> bones;
    std::vector<Piece> pieces{{"Mesh"}};
    std::vector<Clip> clips;
    /// For each level of detail, the part of the picture's height from which on it shows.
    std::vector<float> levels{0};
    Color team = Color::White();
    bool rim = false, outline = false;
    float shadeReach = 0;
    bool shadeFloor = false;

    /// Gives the text of another file by its path.
    using Files = std::function<std::string(const std::string&)>;
    /// Throws `Error` with the line and the reason.
    static ShapeModel Read(std::string_view text, const Files& files);

    /// Below 0 for none.
    int FindBone(std::string_view name) const;
    /// From the template's root.
    std::string PathOf(int bone) const;
    Vector3 LocalPosition(int bone) const;
};

}  // namespace Quillory
