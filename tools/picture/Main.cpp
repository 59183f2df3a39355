/*
 * Turns command-line arguments into one picture of game assets, drawn offscreen in simulated time.
 * `main` sets up a temporary data folder and a fake clock, `DrawPicture` parses the arguments into
 * a `Request`, and `Studio::Shoot` carries it out. The assets are added first, because showing,
 * hiding and playing search only the roots collected by then. Light, floor and camera follow
 * shortly before the last frame, as they depend on where the assets have ended up. Problems are
 * thrown as `Error` from any depth, and `main` prints them after the stack has unwound.
 */
#include <unistd.h>

#include <cstdio>

#include "app/Options.h"
#include "app/launch/PlayCG.h"
#include "app/launch/Wiring.h"
#include "assets/Assets.h"
#include "assets/Bundles.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/application/Application.h"
#include "engine/application/BackgroundWork.h"
#include "engine/base/Clock.h"
#include "engine/base/Runtime.h"
#include "engine/device/window/Display.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/render/Camera.h"
#include "engine/render/Light.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Quality.h"
#include "engine/render/materials/ShaderGlobals.h"
#include "engine/scene/FrameLoop.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/RectTransform.h"

namespace Quillory {

namespace {

// Also serves as the text of an `Error` when arguments are missing, so it is printed to stderr and
// the exit code is 2.
constexpr const char* kUsage = R"(Usage: tools/try --draw FILE.png ASSET[@X,Y,Z[,YAW]]... [OPTIONS]

Draws templates, models, meshes, scenes and windows into one picture. ASSET is the path by which the game loads them.
If necessary, adds a canvas, a sun, a floor, and a camera that shows all assets.

  --content DIR      additional content, whose files replace those of the sample game
  --size WxH         size of the picture (default: 1280x720)
  --frames N         number of frames to run before the picture is taken, at 30 per second (default: 5)
  --play NAME        plays the animator state or animation clip with this name, in all assets that have one. A state can
                     end immediately, depending on its conditions. Clips of glTF models don't need an animator
  --show PATH        activates the object at this path below an asset's root; --hide deactivates it
  --from YAW,PITCH   direction from which the camera looks; 0,0 is the front (default: 30,15)
  --eye X,Y,Z        position of the camera instead; with --at X,Y,Z, it looks at that point
  --fov DEGREES      field of view (default: 30, or 55 with --eye)
  --low              uses the lowest quality: lighting per vertex, and a scene that is only 640 pixels high
  --game             starts the game first, for components that need its managers or texts
)";

// Simulated seconds per frame. The clock and the frame loop must advance by the same amount, so
// that both agree on the time.
constexpr float kFrame = 1.0f / 30;
// At 30 frames per second, this gives the game 4 simulated seconds to start before it is hidden.
constexpr int kFramesToLobby = 120;

struct Request {
    std::string file, play;
    std::vector<std::string> assets;
    // Pairs of a path and whether to activate it, in the order of the command line. If a path
    // occurs twice, the later entry wins.
    std::vector<std::pair<std::string, bool>> activations;
    Resolution size{1280, 720};
    int frames = 5;
    // Yaw in x and pitch in y, in degrees.
    Vector4 from{30, 15};
    std::optional<Vector3> eye, at;
    std::optional<float> fieldOfView;
    bool lowQuality = false, startsGame = false;
};

// Reads up to 4 numbers. Those beyond `min` are optional and keep the initial value of the vector
// if they are missing. For an empty text, `sscanf` returns a negative number, which is also less
// than `min`.
Vector4 Numbers(const std::string& text, int min) {
    Vector4 v;
    if (std::sscanf(text.c_str(), "%f,%f,%f,%f", &v.x, &v.y, &v.z, &v.w) < min) {
        throw Error(Format("\"{0}\" must consist of at least {1} number(s), separated by commas", text, min));
    }
    return v;
}

void SetOption(Request& request, const std::string& name, const std::string& value) {
    if (name == "--size") {
        const auto size = Options::ParseSize(value);
        if (!size) throw Error(value + " is not a size such as 1280x720");
        request.size = *size;
    } else if (name == "--frames") {
        // The picture itself needs one frame, so smaller numbers are raised to 1.
        request.frames = std::max(1, ToInt(Numbers(value, 1).x));
    } else if (name == "--play") {
        request.play = value;
    } else if (name == "--show" || name == "--hide") {
        request.activations.emplace_back(value, name == "--show");
    } else if (name == "--from") {
        request.from = Numbers(value, 2);
    } else if (name == "--eye" || name == "--at") {
        (name == "--eye" ? request.eye : request.at) = Numbers(value, 3).Xyz();
    } else if (name == "--fov") {
        request.fieldOfView = Numbers(value, 1).x;
    } else {
        throw Error("Unknown option " + name);
    }
}

// Options may stand between the other words, of which the first is the picture and the rest are
// assets: "a.png Tree --fov 40 Rock" draws Tree and Rock into a.png.
Request Parse(std::span<char*> words) {
    Request request;
    for (size_t i = 0; i < words.size(); ++i) {
        const std::string word = words[i];
        if (word == "--low" || word == "--game") {
            (word == "--low" ? request.lowQuality : request.startsGame) = true;
        } else if (word.starts_with("--") && i + 1 < words.size()) {
            // Takes the next word as the value even if it starts with a dash, so that "--from
            // -30,15" works.
            SetOption(request, word, words[++i]);
        } else if (request.file.empty()) {
            request.file = word;
        } else {
            request.assets.push_back(word);
        }
    }
    // The first plain word becomes the file, so this also catches a missing file name.
    if (request.assets.empty()) throw Error(kUsage);
    return request;
}

/// Creates the requested assets and takes a picture of them.
class Studio final : public Component {
public:
    // Returns whether the picture could be saved. Throws an `Error` if content, an asset, an
    // object or a clip is missing.
    bool Shoot(const Request& request, Display& display, FakeClock& clock) {
        const auto run = [&](int frames) {
            for (int frame = 1; frame <= frames; ++frame) {
                clock.Advance(kFrame);
                display.BeforeFrame(frame == frames);
                FrameLoop::RunFrame(kFrame);
                // Finishes all background work before the next frame. The fake clock stands still
                // meanwhile, so slow loading doesn't change which moment the picture shows.
                for (; BackgroundWork::Any(); ::usleep(500)) FrameLoop::Poll();
            }
        };
        if (request.startsGame) {
            SceneObject::Create("PlayCG").AddComponent<PlayCG>();
            run(kFramesToLobby);
            // Must happen before assets are added, or they would be hidden too.
            HideGame();
        } else {
            StartCoroutine(Bundles::LoadAssetPackInfo());
            if (!Bundles::Init()) throw Error("There is no packed content in " + Folders::ApplicationData());
            Assets::Init();
        }
        // Set after the game has started, so that its start can't replace these values.
        ShaderGlobals::Current().maximumLOD = request.lowQuality ? 100 : 300;
        Screen::SetResolution(0, request.lowQuality ? 640 : 0);
        for (const std::string& asset : request.assets) Add(asset);
        for (const auto& [path, on] : request.activations) Switch(path, on);
        if (!request.play.empty()) Play(request.play);
        // Add the camera last, because it is aimed at the final positions of the assets.
        run(request.frames - 1);
        AddMissingObjects(request);
        // Draws the objects just added. With `--frames 5`, four frames have run before, and this
        // is the fifth.
        run(1);
        return display.SaveScreenshot(request.file);
    }

private:
    // Each loop ends only because a disabled component leaves its list. Taking the front element
    // anew each time avoids iterating over a list that shrinks.
    static void HideGame() {
        while (!Canvas::Roots().empty()) Canvas::Roots().front()->SetEnabled(false);
        while (!Camera::All().empty()) Camera::All().front()->SetEnabled(false);
        while (!Renderer::All().empty()) Renderer::All().front()->SetEnabled(false);
    }

    /// Adds an asset to the scene. `asset` is its path, optionally followed by "@", a position and a yaw.
    void Add(const std::string& asset) {
        const std::string path = asset.substr(0, asset.find('@'));
        // A scene keeps its own layout: this branch returns before a position after "@" is read.
        if (const auto scene = AssetPaths::Load<SceneTemplate>(path)) {
            for (const auto& root : scene->Instantiate()) mRoots.push_back(root);
            mHasScene = true;
            return;
        }
        SceneObject* object = nullptr;
        if (const auto objects = AssetPaths::Load<ObjectTemplate>(path)) {
            object = &objects->Instantiate();
        } else if (auto mesh = AssetPaths::Load<Mesh>(path)) {
            object = &SceneObject::Create(path);
            auto& renderer = object->AddComponent<MeshRenderer>();
            // The submeshes must be counted before the next line moves `mesh` away.
            renderer.materials.resize(mesh->SubMeshCount());
            renderer.mesh = std::move(mesh);
        } else {
            throw Error("There is no template, mesh or scene " + path);
        }
        mRoots.emplace_back(object);
        object->SetActive(true);
        if (RectTransform::Of(object->GetTransform())) PutOnCanvas(*object);
        if (path.size() == asset.size()) return;
        // For "Lamp@1,0,2,90", this parses "1,0,2,90": position (1, 0, 2) and a yaw of 90 degrees.
        // The yaw may be omitted.
        const Vector4 pose = Numbers(asset.substr(path.size() + 1), 3);
        object->GetTransform().SetLocalPosition(pose.Xyz());
        object->GetTransform().SetLocalRotation(Quaternion::Euler(0, pose.w, 0));
    }

    // An asset with its own canvas stays a root and gets only a scaler if it lacks one. Any other
    // is put under a new canvas of its own.
    static void PutOnCanvas(SceneObject& object) {
        SceneObject& root = object.GetComponent<Canvas>() ? object : SceneObject::Create("Canvas");
        if (!root.GetComponent<Canvas>()) root.AddComponent<Canvas>();
        if (!root.GetComponent<CanvasScaler>()) root.AddComponent<CanvasScaler>();
        if (&root != &object) object.GetTransform().SetParent(&root.GetTransform(), false);
    }

    // Changes only the first match, in the order in which the assets were added.
    void Switch(const std::string& path, bool on) const {
        for (const auto& root : mRoots) {
            if (Transform* found = root ? root->GetTransform().Find(path) : nullptr)
                return found->Object().SetActive(on);
        }
        throw Error("There is no object " + path);
    }

    void Play(const std::string& name) const {
        bool isKnown = false;
        for (const auto& root : mRoots) {
            if (!root) continue;
            for (Animator* animator : root->GetComponentsInChildren<Animator>()) {
                for (int layer = 0; layer < animator->LayerCount(); ++layer) isKnown |= animator->HasState(layer, name);
                animator->Play(name);
            }
            // `|=` evaluates its right side even if `isKnown` is already true, so every animation
            // starts. With `||`, only the first would.
            for (Animation* animation : root->GetComponentsInChildren<Animation>()) isKnown |= animation->Play(name);
        }
        if (!isKnown) throw Error("None of the assets has a state or clip " + name);
    }

    void AddMissingObjects(const Request& request) const {
        // Stays empty if nothing has a renderer. Then there is no floor, and the camera falls back
        // to default bounds. The floor is added after the measurement, so it doesn't affect the
        // framing.
        std::optional<Bounds> all;
        for (const Renderer* renderer : Renderer::All()) {
            all ? all->Encapsulate(renderer->WorldBounds()) : void(all = renderer->WorldBounds());
        }
        if (!Light::Sun()) AddSun(request);
        if (all && !mHasScene && all->extents.Length() < 15) AddFloor(*all);
        // `--eye` or `--at` overrides a camera that comes with the assets, while `--from` and
        // `--fov` alone don't.
        if (Camera::All().empty() || request.eye || request.at) AddCamera(request, all.value_or(Bounds()));
    }

    /// Adds a light that shines from behind the camera and from the side.
    static void AddSun(const Request& request) {
        auto& sun = SceneObject::Create("Sun").AddComponent<Light>();
        sun.color = {0.95f, 0.78f, 0.36f};
        // The camera looks along its yaw plus 180 degrees, and the sun is turned 40 further. For a
        // yaw of 30, these are 210 and 250.
        sun.GetTransform().SetEulerAngles({45, request.eye ? 40 : 220 + request.from.x, 0});
    }

    static void AddFloor(const Bounds& all) {
        auto& floor = SceneObject::Create("Floor").AddComponent<MeshRenderer>();
        floor.mesh = Mesh::BuiltIn("Builtin/Cylinder");
        floor.properties.SetColor("_Color", {0.93f, 0.82f, 0.63f});
        const float width = std::max(all.extents.Length() * 3, 0.5f);
        // The bounds of a skinned mesh are larger than the mesh. If they reach only a little below y = 0, the feet are
        // probably at y = 0, so put the floor there.
        const float ground = all.Min().y < 0 && all.center.y > -all.Min().y ? 0 : std::min(all.Min().y, 0.0f);
        // If the bounds start at y = -0.2 and have their centre at 0.8, the ground is 0. With -1
        // and 0, it is -1. Assets that float above 0 don't lift the floor.
        floor.GetTransform().SetPosition({all.center.x, ground - 0.021f, all.center.z});
        floor.GetTransform().SetLocalScale({width, 0.02f, width});
        Quality::Current().shadowDistance = width * 5;
    }

    static void AddCamera(const Request& request, const Bounds& all) {
        SceneObject* object = Camera::Main() ? &Camera::Main()->Object() : &SceneObject::Create("Camera");
        Camera& camera = Camera::Main() ? *Camera::Main() : object->AddComponent<Camera>();
        object->SetTag(Camera::kMainTag);
        camera.fieldOfView = request.fieldOfView.value_or(request.eye ? 55 : 30);
        const Vector3 at = request.at.value_or(all.center);
        const float radius = std::max(all.extents.Length(), 0.1f);
        // Moves back until a sphere around the bounds roughly fills the field of view. The factor
        // goes a bit closer, since the corners of the bounds are rarely filled. A radius of 1 and
        // 30 degrees give about 3.17.
        const float distance = radius * 0.85f / std::tan(camera.fieldOfView / 2 * kDegreesToRadians);
        // Yaw 0 and pitch 0 place the camera on the positive z side. The pitch is negated so that
        // positive values raise it.
        const Vector3 back = Quaternion::Euler(-request.from.y, request.from.x, 0) * Vector3::Forward();
        const Vector3 eye = request.eye.value_or(at + back * distance);
        camera.GetTransform().SetPositionAndRotation(eye, Quaternion::LookRotation(at - eye));
        // Scales with the distance, because a near plane too close to the eye wastes depth
        // precision, and one too far away cuts into the assets.
        camera.nearPlane = std::clamp(Distance(eye, at) / 50, 0.02f, 5.0f);
        camera.farPlane = std::max(1000.0f, distance * 3);
    }

    std::vector<Ref<SceneObject>> mRoots;
    bool mHasScene = false;
};

/// `words` are the program's arguments. The first is the folder of the packed content.
bool DrawPicture(std::span<char*> words, FakeClock& clock) {
    if (words.empty()) throw Error(kUsage);
    const Request request = Parse(words.subspan(1));
    Folders::SetApplicationData(words[0]);
    Application::Current().headless = true;
    WireLayers();
    Display display(DesktopWindow::Kind::Offscreen, request.size);
    SceneObject& studio = SceneObject::Create("Studio");
    studio.DontDestroyOnLoad();
    return studio.AddComponent<Studio>().Shoot(request, display, clock);
}

}  // namespace

}  // namespace Quillory

int main(int count, char** arguments) {
    using namespace Quillory;
    // Must be a writable array, since `mkdtemp` replaces the X characters in place.
    char device[] = "/tmp/quillory-picture-XXXXXX";
    if (!::mkdtemp(device)) return std::perror(device), 2;
    Folders::SetPersistentData(device);
    FakeClock clock;
    Clock::Use(&clock);
    // 0 means the picture was saved, 1 that saving failed, and 2 that an error was thrown.
    int exitCode = 2;
    try {
        exitCode = DrawPicture({arguments + 1, size_t(count - 1)}, clock) ? 0 : 1;
    } catch (const Error& error) {
        std::fprintf(stderr, "%s\n", error.what());
    }
    // The order matters: the engine shuts down while its clock and data folder still exist. The
    // clock is a local variable, so it must be unregistered before `main` returns.
    FrameLoop::Quit();
    FrameLoop::Shutdown();
    Runtime::Reset();
    Clock::Use(nullptr);
    Files::Delete(device);
    return exitCode;
}
