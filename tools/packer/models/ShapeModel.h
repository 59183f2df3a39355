#pragma once

#include <functional>
#include <vector>

#include "ModelShape.h"

namespace Quillory {

/// The content of a `.model` file, in which all repetitions and `use` commands have been carried out.
struct ShapeModel {
    /// Bones are stored after their parents.
    struct Bone {
        std::string name;
        int parent = -1;
        /// Relative to the model, not to the parent.
        Vector3 position;
        /// Rotation. Only nodes have one.
        Vector3 angles;
        /// Whether this is a node: a place to which other objects are attached. Nodes have no children.
        bool isNode = false;
    };

    /// Shapes with the same settings for drawing.
    struct Piece {
        std::string name;
        /// Width of the squares into which the piece is cut, so that cameras can skip some of them. 0 if it isn't cut.
        float cell = 0;
        bool shadows = true;
    };

    /// One line of a clip. Lines for the same bone and channel are added together.
    struct Move {
        /// Number of channels: three for the rotation, three for the position, and one for the size, which is added to
        /// 1.
        static constexpr int kChannels = 7;

        int bone = 0;
        int channel = 0;
        /// A wave around `rest` that occurs `waves` times during the clip.
        float rest = 0, swing = 0, phase = 0, waves = 1;
        /// Times, as fractions of the clip's length, and the values at these times.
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
    /// For each level of detail, the minimum height of the model on the screen, as a fraction of the screen's height.
    std::vector<float> levels{0};
    Color team = Color::White();
    bool rim = false, outline = false;
    float shadeReach = 0;
    bool shadeFloor = false;

    /// Returns the text of another file by its path.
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
