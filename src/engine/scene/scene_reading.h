// Scenes and templates that are read in parts, for whoever has no time for the whole of one at once.
#pragma once
#include <memory>
#include <string_view>

class SceneObject;

class SceneReading {
  public:
    explicit SceneReading(std::string_view name);
    ~SceneReading();

    // Reads so many elements more, of its file and of the templates that it needs; true when nothing is left.
    bool GoOn(int elements);
    // Reads the rest and gives the scene, not woken yet; none, with the reason in the log, when it is missing
    // or its file is broken.
    std::unique_ptr<SceneObject> Finish();

  private:
    struct File;
    std::unique_ptr<File> file;
};

// The same for a template, which FindTemplate then has ready.
bool ReadTemplatePart(std::string_view path, int elements);
