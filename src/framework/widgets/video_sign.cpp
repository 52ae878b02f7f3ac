/*
 * Keeps a label's text translated and, for players without a membership, led by the video icon,
 * and dresses the button around it to match. Frame compares the label with what it wrote last, so
 * it works only after someone else has changed the word.
 */
#include "framework/widgets/video_sign.h"

#include "data/player_view.h"
#include "data/text/localize_utils.h"
#include "engine/core/format.h"
#include "framework/content/resource_paths.h"
#include "framework/widgets/buttons.h"

REGISTER_COMPONENT(VideoSign);

void VideoSign::Describe(Type<VideoSign>& t) {
    t.Base<Component>();
    t.Field("word", &VideoSign::word);
    t.Field("shown", &VideoSign::shown).Runtime();  // a copy knows that its word has the sign already
}

std::string VideoSign::Before(std::string_view text) {
    if (PlayerView::Current().HasMembership()) return std::string(text);
    return fmt::format("<sprite={}> {}", PathUtils::GetIcon(ItemType::RewardVideo, 0)->name, text);
}

std::string_view VideoSign::ButtonTemplate() {
    return PlayerView::Current().HasMembership() ? "ButtonGreen" : "ButtonBlue";
}

void VideoSign::Frame() {
    if (word->Text() == shown) return;
    // Remembering the finished text keeps the next Frame from putting a second icon before the
    // first.
    word->SetText(shown = Before(LocalizeUtils::Translate(word->Text())));
    ButtonLook::Dress(word->Object().GetInParents<Button>()->Object(), ButtonTemplate());
}
