#pragma once

#include <functional>
#include <vector>

#include "ModelShape.h"

namespace Quillory {

/// The content of a `.model` file. Commands that repeat shapes or insert other models (`use`) have already been
/// replaced with the resulting shapes.
struct ShapeModel {
    /// A bone of the model's skeleton, or a node. In `bones`, parents come before their children.
    struct Bone {
        std::string name;
        int parent = -1;
        /// Relative to the model, not to the parent.
        Vector3 position;
        /// Rotation. Only used for nodes.
        Vector3 angles;
        /// Whether this is a node: a point to which other objects can be attached. A node can't be the parent of a bone
        /// or of another node, and shapes can't be attached to it.
        bool isNode = false;
    };

    /// Shapes that are drawn with the same settings.
    struct Piece {
        std::string name;
        /// Size of the grid cells into which the piece is split, so that cameras can skip cells that are out of view. 0
        /// if the piece isn't split.
        float cell = 0;
        bool shadows = true;
    };

    /// One movement in a clip. If several lines of the file move the same channel of a bone, their values are added.
    struct Move {
        /// Three channels for the rotation, three for the position, and one for the size. The bone is scaled by 1 plus
        /// the value of the last channel.
        static constexpr int kChannels = 7;

        int bone = 0;
        int channel = 0;
        /// A sine wave around `rest`, repeated `waves` times during the clip.
        float rest = 0, swing = 0, phase = 0, waves = 1;
        /// Keys: x is the time as a fraction of the clip's length, and y the value at that time.
        std::vector<Vector2> keys;
    };

    struct Clip {
        std::string name;
        float length = 1;
        bool loop = false;
        /// Whether the template plays the clip automatically.
        bool plays = false;
        std::vector<Move> moves;
        std::vector<std::pair<float, std::string>> events;
    };

    std::vector<ModelShape> shapes;
    std::vector<Bone> bones;
    std::vector<Piece> pieces{{"Mesh"}};
    std::vector<Clip> clips;
    /// Minimum height of the model on the screen for each level of detail, as a fraction of the screen height.
    std::vector<float> levels{0};
    Color team = Color::White();
    bool rim = false, outline = false;
    float shadeReach = 0;
    bool shadeFloor = false;

    /// A function that returns the text of another file, given its path.
    using Files = std::function<std::string(const std::string&)>;
    /// Reads the text of a `.model` file. Throws `Error` with the line and the reason if it is invalid.
    static ShapeModel Read(std::string_view text, const Files& files);

    /// Returns the index of the bone with this name, or -1 if there is none.
    int FindBone(std::string_view name) const;
    /// Returns the path of the bone's object, relative to the root of the template.
    std::string PathOf(int bone) const;
    Vector3 LocalPosition(int bone) const;
};

}  // namespace Quillory
