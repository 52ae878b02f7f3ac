// What the components of a unit ask of its figure. Blows land on the events of clips, so a figure without one
// makes a unit that never strikes; the content check therefore asks every template, and holds the answers
// against the figures in every skin.
//
//     void AskForClips(ClipNeeds& needs) const override { needs.Clip("skill_1", "quake"); }
#pragma once
#include <string>
#include <string_view>
#include <vector>

class Puppet;

struct ClipNeeds {
    static constexpr int kEveryForm = -1;

    // One way in which the unit can look. A unit that names none looks as its template's figure.
    struct Look {
        std::string skeleton{};  // none: that of the template's figure
        std::string skin{};      // likewise
        std::string prefix{};    // before the name of each clip
        int form = 0;
    };
    struct Need {
        std::string clip;
        std::vector<std::string> events{};  // it has to raise one of these, if there are any
        int form = kEveryForm;
        const Puppet* figure = nullptr;  // a second figure, in place of the unit's own
    };
    std::vector<Look> looks;
    std::vector<Need> needs;

    void Clip(std::string_view clip, std::string_view event = {}, int form = kEveryForm);
    void ClipOf(const Puppet* figure, std::string_view clip);
    // Clips with one of the events at which enemies, troops and towers strike or shoot.
    void Blow(std::string_view clip);
    void Shot(std::string_view clip);
};

// It is asked in its template, which never wakes: it knows its own fields and nothing else.
class IAsksForClips {
  public:
    virtual void AskForClips(ClipNeeds& needs) const = 0;
};
