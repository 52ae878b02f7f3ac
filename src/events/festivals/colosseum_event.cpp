// The colosseum's festival: three bundles, and pieces of heroes for stages and for battles in the arena.
#include "data/names/scene_names.h"
#include "data/records/colosseum.h"
#include "events/event_end.h"
#include "events/festivals/quest_sale.h"
#include "player/base_user.h"

// Sets up the colosseum's event around one QuestSale object that holds its scene, its quest table
// and the rules of its bundles. The map button, the popup, the payment at the end and the screen
// work on that same object. The rows below call its methods while the program's statics are being
// set up, so it has to stay above them in this file. Their lambdas keep its address, which holds
// because it lives as long as the program.
QuestSale ColosseumQuestSale{
    .scene = SceneNameConstants::EVENT_COLOSSEUM,
    .questTable = TableKind::QuestEventColosseum,
    .questSource = "event_colosseum_quest",
    .bundles = {.event = EventType::EventColosseum,
                .table = TableKind::FlashSaleEventColosseum,
                .purchases =
                    [](int index) {
                        return BaseUser::Instance().EventData.eventColosseumData.QuantityBundlePurchased(
                            index);
                    },
                .slot = "UI/ItemView/ItemView_16",
                .asksAnew = true}};

static const FeatureRow<WorldMapOffer> kColosseumOffer(
    ColosseumQuestSale.MapButton({.order = 11,
                                  .button = "ColosseumEventButton",
                                  .icon = "Events/sign_colosseum",
                                  .text = "event/colosseum_title"}));

// Who has no way into the colosseum yet is not called to its feast.
static WorldMapPopup ColosseumPopup() {
    WorldMapPopup call = ColosseumQuestSale.MapPopup(11);
    // The tables and the progress are read when the map asks, not here, where the statics are
    // still being built. Without a config row the popup is not due.
    call.isDue = [](WorldMapScene&) {
        const auto* colosseum = BaseData::Instance().GetTableRow<TableKind::ColosseumConfig>(0);
        return colosseum && BaseUser::Instance().ProgressData.IsMapWon(colosseum->mapUnlock);
    };
    return call;
}
static const FeatureRow<WorldMapPopup> kColosseumPopup{ColosseumPopup()};

static const FeatureRow<EventEnd> kColosseumEnd{
    {EventType::EventColosseum, [] { return ColosseumQuestSale.GiveUnclaimed("event/colosseum_title"); }}};

class EventColosseumScene final : public QuestSaleScene {
  public:
    // FestivalScene puts a bundle's index in place of {0}: index 2 asks for
    // "Events/colosseum_bundle_2".
    EventColosseumScene()
        : QuestSaleScene(ColosseumQuestSale, "event/bundle_name_flash_sale_{0}",
                         "Events/colosseum_bundle_{0}") {}
    static void Describe(Type<EventColosseumScene>& t) { t.Base<QuestSaleScene>(); }
};
REGISTER_COMPONENT(EventColosseumScene);

// ---- nobody uses these names at present ----
using ContentFlashSaleEventColosseum = EventColosseumScene;
using ScrollContentEventQuest = EventColosseumScene;
