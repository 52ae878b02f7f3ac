// A hero as large as a screen shows him: his figure in one of his skins, at ease, or a still picture where
// there is no figure. The template is SplashArtHero.
#pragma once
#include "engine/animation/puppet.h"
#include "engine/canvas/canvas.h"
#include "framework/content/resource_paths.h"

struct DataHeroInRoom {
    int idHero = 0, idSkinHero = 0;
    float valueYOfImageSplash = 0;
    static void Describe(Type<DataHeroInRoom>& t);
};

// How high the figures' feet stand.
struct SplashArtPlaces {
    static constexpr std::string_view Name = PathUtils::pathDataFixPosSplashHeroRoom;
    float _valueDefaultYOfImageSplash = -404;
    std::vector<DataHeroInRoom> _dataHeroInRooms;  // those who stand otherwise

    float GetValueY(int idHero, int idSkin) const;
    static void Describe(Type<SplashArtPlaces>& t);

    // ---- nobody calls these at present ----
    void SetValueDefault(float valueDefault) { _valueDefaultYOfImageSplash = valueDefault; }
};

class UISplashArtHero : public Component {
  public:
    Ref<Image> image;
    Ref<Puppet> skeletonGraphic;
    Ref<SceneObject> cheer;  // the template of what shines behind him

    static void Describe(Type<UISplashArtHero>& t);
    void SetData(int heroId, int skinSelected);
    // He has joined the player, or grown.
    void Celebrate();
};
