// A shape that a hero has: its figure, the names of its clips and its measures. The one on his own object is
// the shape in which he comes, and has the figure and the measures of his template; who can turn into
// something else has a further one on a child.
#pragma once
#include "data/names/animation_names.h"
#include "engine/scene/object.h"

class HeroForm final : public Component {
  public:
    static void Describe(Type<HeroForm>& t);

    // ---- clips ----
    std::string prefix;  // before each name, "Dragon/"
    // One of these is drawn for each attack.
    std::vector<std::string> meleeAnimations{std::string(Anim::ATTACK_MELEE1_NAME)};
    std::vector<std::string> rangeAnimations{std::string(Anim::ATTACK_RANGE1_NAME)};
    std::string moveAnimation{Anim::RUN_NAME};
    std::string overlay;  // loops over whatever he does while he lives: flames, a ghostly light
    // The name under which its figure has that clip.
    std::string_view ClipName(std::string_view plainName) const;

    // ---- figure and measures ----
    std::string skeleton;
    std::vector<std::string> skins;  // palettes, by the ids of his skins
    Vec2 bar;                        // where his bars stand
    Vec2 effectOffset, headEffectOffset;
    Vec2 bodyOffset;
    float bodyRadius = 0.22f;
    bool flies = false;  // out of the reach of blows

  private:
    mutable std::map<std::string, std::string, std::less<>> names;  // each is put together once
};
