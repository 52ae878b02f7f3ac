/*
 * Shows a hero as a moving figure when the settings name one for the skin, and otherwise as a
 * still picture. `SetData` decides by the asset's name and switches the two objects so that
 * exactly one is active. The figure's height comes from `SplashArtPlaces`, a default with a list
 * of exceptions.
 */
#include "framework/widgets/splash_art.h"

#include "data/home_settings.h"
#include "engine/animation/tween.h"

REGISTER_COMPONENT(UISplashArtHero);

void DataHeroInRoom::Describe(Type<DataHeroInRoom>& t) {
    t.Field("_idHero", &DataHeroInRoom::idHero);
    t.Field("_idSkinHero", &DataHeroInRoom::idSkinHero);
    t.Field("_valueYOfImageSplash", &DataHeroInRoom::valueYOfImageSplash);
}

void SplashArtPlaces::Describe(Type<SplashArtPlaces>& t) {
    t.Field("_valueDefaultYOfImageSplash", &SplashArtPlaces::_valueDefaultYOfImageSplash);
    t.Field("_dataHeroInRooms", &SplashArtPlaces::_dataHeroInRooms);
}

// Hero and skin must both match, and the first match wins. A skin that is not listed gets the
// default even if another skin of the same hero is listed.
float SplashArtPlaces::GetValueY(int idHero, int idSkin) const {
    for (const DataHeroInRoom& entry : _dataHeroInRooms)
        if (entry.idHero == idHero && entry.idSkinHero == idSkin) return entry.valueYOfImageSplash;
    return _valueDefaultYOfImageSplash;
}

void UISplashArtHero::Describe(Type<UISplashArtHero>& t) {
    t.Base<Component>();
    t.Field("image", &UISplashArtHero::image);
    t.Field("skeletonGraphic", &UISplashArtHero::skeletonGraphic);
    t.Field("cheer", &UISplashArtHero::cheer);
}

void UISplashArtHero::SetData(int heroId, int skinSelected) {
    const ContentSkinHeroItem* figures = Settings<HomeSettings>().GetSplashArt(heroId, skinSelected);
    const std::string asset = figures ? figures->GetAsset(skinSelected) : "";
    SceneObject& figure = skeletonGraphic->Object();
    if (asset.empty()) {
        image->sprite = Sprite::Find(PathUtils::HeroSplashArt(heroId, skinSelected));
    } else {
        // What he plays goes on, so that he does not start whenever the screen around him is filled again.
        skeletonGraphic->SetFigure(asset, figures->palettes.at(static_cast<size_t>(skinSelected)));
        // Playing is started only when another animation is current, which keeps a repeated
        // `SetData` from restarting it.
        if (skeletonGraphic->Current() != figures->IdleName) skeletonGraphic->Play(figures->IdleName, true);
    }
    image->Object().SetActive(asset.empty());
    figure.SetActive(!asset.empty());
    // Only the height is set; the sideways place stays as the scene has it.
    figure.SetPosition({figure.Position().x, Settings<SplashArtPlaces>().GetValueY(heroId, skinSelected)});
}

void UISplashArtHero::Celebrate() {
    // As the first child it is drawn behind its siblings.
    cheer->Instantiate(Object()).SetSiblingIndex(0);
    // A wobble still under way is stopped first, so that two do not work on the scale at once.
    Tween::Stop(Object());
    Tween::PunchScale(Object(), {0.08f, 0.08f}, 0.5f, 5).RealTime();
}
