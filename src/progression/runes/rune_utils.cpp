/*
 * Draws new runes, words their stats, sells room in the bag and works out what a change of worn
 * runes does to a hero. The stat texts go through shared helpers that settle number, percent, sign
 * and colour, so that the same stat reads alike in most places. Bag enlargement goes through
 * LargerBag, which finds the price and carries out the purchase for both the plain question and
 * the full-bag scene. The change notice compares two lists of runes, first by summed stats and
 * then by set steps, and returns one coloured line for each difference.
 */
#include "progression/runes/rune_utils.h"

#include "data/build_settings.h"
#include "data/formulas/random_utils.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/records/runes.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/text/string_utils.h"
#include "player/base_user.h"
#include "progression/heroes/hero_scene.h"
#include "rewards/price_button.h"
#include "rewards/reward_utils.h"

using Stat = StatValueType;

// ---- new runes ----

int RuneUtils::RuneStar(const std::vector<float>& rates, float drawn) {
    // The last rate belongs to the highest star, so the walk goes from the back and adds up. With
    // a limit of 4 and rates of 50, 30, 15 and 5, a draw of 4 gives 4 stars, 18 gives 3 (5 + 15 =
    // 20) and 60 gives 1. A draw above the sum of all rates gives 0 stars.
    const int highest = BuildSettings::Instance().LimitMaxStarRune;
    float sum = 0;
    int star = highest;
    for (auto rate = rates.rbegin(); rate != rates.rend(); ++rate, --star)
        if (drawn <= (sum += *rate)) return std::max(star, 0);
    return 0;
}
int RuneUtils::RandomRuneStar(const std::vector<float>& rates) {
    return RuneStar(rates, otherDice.Between(0, 100));
}

static std::vector<RuneItem> Summon(int numberRune, std::optional<int> star) {
    std::vector<RuneItem> runes;
    // A single rune uses row 0 and any other number row 1. Without the row the result is empty,
    // even when the stars are given.
    const auto* row = BaseData::Instance().GetTableRow<TableKind::RuneSummon>(numberRune == 1 ? 0 : 1);
    if (!row) return runes;
    for (int i = 0; i < numberRune; ++i) {
        const RuneType type = RandomUtils::GetRandomRuneType();  // drawn before its stars, in every build
        // With given stars no star is drawn, so the dice are used only for the type.
        runes.emplace_back(static_cast<int>(type), 1, star ? *star : RuneUtils::RandomRuneStar(row->rates),
                           0);
    }
    return runes;
}
std::vector<RuneItem> RuneUtils::SummonRune(int numberRune) { return Summon(numberRune, std::nullopt); }
std::vector<RuneItem> RuneUtils::SummonRune(int numberRune, int star) { return Summon(numberRune, star); }

// ---- lines ----

namespace {

// The two damage stats take their name from the caller, because it depends on the sentence around
// it.
std::string NameOf(Stat stat, std::string_view damageFromDefense) {
    switch (stat) {
        case Stat::BONUS_DAMAGE_FROM_ARMOR:
        case Stat::BONUS_DAMAGE_FROM_RESISTANCE:
            return LocalizeUtils::GetText(damageFromDefense);
        case Stat::ATTACK_RANGE:
            return LocalizeUtils::GetText(LocalizeKey::attack_range);
        case Stat::MOVE_SPEED:
            return LocalizeUtils::GetText(LocalizeKey::move_speed);
        default:
            return LocalizeUtils::GetRuneValueName(stat);
    }
}
bool IsDamageFromDefense(Stat stat) {
    return stat == Stat::BONUS_DAMAGE_FROM_ARMOR || stat == Stat::BONUS_DAMAGE_FROM_RESISTANCE;
}
// Ratios are stored as fractions: 0.15 is shown as 15, while a flat 15 stays 15.
float Shown(const StatValueItem& stat) { return stat.isRatio ? stat.value * 100 : stat.value; }
std::string Number(float value) { return *Wording::Fill("{0:0.##}", {value}); }
// What a god's rune grows by is often less than a hundredth.
std::string FineNumber(float value) { return *Wording::Fill("{0:0.###}", {value}); }
std::string Percent(const StatValueItem& stat) { return Wording::Percent(Number(Shown(stat))); }
std::string Seconds(const StatValueItem& stat) {
    return LocalizeUtils::GetFormattedText(LocalizeKey::SECONDS, {Shown(stat)});
}
// Without a colour the text gets no tag at all.
std::string Colored(std::string text, std::string_view color) {
    return color.empty() ? text : "<color=" + std::string(color) + ">" + text + "</color>";
}

// "Respawn -2 s", "Health +15%". What is lost has the other sign.
std::string Line(const std::string& name, StatValueItem stat, std::string_view color) {
    const bool isTime = stat.type == Stat::RESPAWN_TIME;
    // For respawn time and cooldown a positive value means less, for other stats a negative one
    // does. Respawn 2 gives "-2", respawn -2 gives "+2", and health -0.15 gives "-15%". The sign
    // has to be settled before abs() removes it.
    const bool isLess = (isTime || stat.type == Stat::SKILL_COOLDOWN) != (stat.value < 0);
    stat.value = std::abs(stat.value);
    // Damage from defense reads as a percentage even when it is not stored as a ratio; its value
    // is then not multiplied by 100.
    const std::string number = isTime                                           ? Seconds(stat)
                               : stat.isRatio || IsDamageFromDefense(stat.type) ? Percent(stat)
                                                                                : Number(Shown(stat));
    return name + Colored((isLess ? " -" : " +") + number, color);
}

}  // namespace

std::string RuneUtils::GetDetails(const StatValueItem& stat, std::string_view valueColor) {
    if (IsDamageFromDefense(stat.type))
        return LocalizeUtils::GetFormattedText(LocalizeKey::RUNE_BONUS_DAMAGE,
                                               {stat.isRatio ? stat.ratio * 100 : stat.ratio, Shown(stat),
                                                LocalizeUtils::GetRuneValueName(stat.type)});
    // The empty name is never used, since the two stats that would need it have returned above.
    return Line(NameOf(stat.type, ""), stat, valueColor);
}
std::string RuneUtils::GetEnhanceDetails(const StatValueItem& stat, std::string_view valueColor) {
    return Line(NameOf(stat.type, LocalizeKey::RUNE_ENHANCE_DETAILS_BONUS_DAMAGE), stat, valueColor);
}
std::string RuneUtils::GetDetailsSet(const StatValueItem& stat) {
    const std::string name = LocalizeUtils::GetRuneValueName(stat.type);
    if (IsDamageFromDefense(stat.type))
        return "+" + LocalizeUtils::GetFormattedText(LocalizeKey::RUNE_BONUS_DAMAGE_SET, {Shown(stat), name});
    // These five stats take the bonus wording, the others the wording for a base value.
    const bool isBase = stat.type != Stat::CRIT_RATE && stat.type != Stat::CRIT_DAMAGE &&
                        stat.type != Stat::LIFE_STEAL && stat.type != Stat::RESPAWN_TIME &&
                        stat.type != Stat::SKILL_COOLDOWN;
    // The sign follows from the kind of stat and not from the value, so set bonuses are expected
    // as positive numbers: a cooldown ratio of 0.1 reads "-10%".
    const std::string change = stat.type == Stat::RESPAWN_TIME     ? "-" + Seconds(stat)
                               : stat.type == Stat::SKILL_COOLDOWN ? "-" + Percent(stat)
                                                                   : "+" + Percent(stat);
    return LocalizeUtils::GetFormattedText(isBase ? LocalizeKey::BASE_NAME : "rune/bonus_set",
                                           {change, name});
}
std::string RuneUtils::GetEnhanceDetailsRunePassive(int runeId, const StatValueItem& stat,
                                                    std::string_view valueColor) {
    // The rune's id completes the text key, so each such rune needs a text of its own. The number
    // is put behind that text.
    return LocalizeUtils::GetText(std::string(LocalizeKey::RUNE_ENHANCE_DESC) + std::to_string(runeId)) +
           Colored(" " + (stat.isRatio ? Wording::Percent(FineNumber(Shown(stat))) : FineNumber(Shown(stat))),
                   valueColor);
}
std::string RuneUtils::GetDetailsCodexRunePassive(int runeId, const StatValueItem& stat,
                                                  std::string_view valueColor) {
    // Unlike the enhance line, the number goes into the text and gets no percent sign here, so the
    // text has to bring it where it is wanted.
    const std::string number = FineNumber(Shown(stat));
    return LocalizeUtils::GetFormattedText(std::string(LocalizeKey::RUNE_CODEX_DESC) + std::to_string(runeId),
                                           {valueColor.empty() ? number : Colored(" " + number, valueColor)});
}

// ---- the bag ----

bool RuneUtils::FitsInBag(int requireNumber) {
    return !BaseUser::Instance().Accessories.Runes.WouldOverfill(requireNumber);
}

namespace {

// One step of enlargement, with its price and the room it adds. It is a plain copy of the values,
// so an answer that comes later still buys at the price that was shown.
struct LargerBag {
    BaseItem price;
    int gain;

    // None when it cannot get any bigger, or more room is not for sale.
    static std::optional<LargerBag> Next() {
        const RuneData& runes = BaseUser::Instance().Accessories.Runes;
        const auto* row = BaseData::Instance().GetTableRow<TableKind::RuneSummon>(0);
        if (runes.HoldsMostRunes() || runes.IsBagLargest() || !row) return std::nullopt;
        // The price depends on the present size, so the step has to be looked up anew after each
        // purchase.
        const auto price = row->PriceOfLargerBag(runes.BagSize());
        return price ? std::optional(LargerBag{*price, row->expandReward.quantity}) : std::nullopt;
    }
    std::string Question(std::string_view key) const { return LocalizeUtils::GetFormattedText(key, {gain}); }
    bool Buy() const {
        BaseUser& user = BaseUser::Instance();
        // Nothing changes unless the player can pay. The save is queued after both the size and
        // the payment are done, and the event then tells listeners of the new limit.
        if (!user.MoneyData.RequirePrice(price, {}, AnalyticsConstants::RUNE_EXPAND)) return false;
        RuneData& bag = user.Accessories.Runes;
        bag.SetBagSize(bag.BagSize() + gain);
        RewardUtils::PayPrice(price, true, AnalyticsConstants::RUNE);
        user.Accessories.QueueSave();
        PostEvent(&user, EventID::OnReloadLimitNumberRune);
        return true;
    }
};

}  // namespace

// Within one star of the limit, or within five levels of it. With limits of 6 stars and level 15,
// that is 5 stars or level 10 and up. The sale asks before selling such runes, and auto-select
// leaves them out.
bool RuneUtils::IsPrecious(const RuneItem& rune) {
    const BuildSettings& limits = BuildSettings::Instance();
    return rune.star >= limits.LimitMaxStarRune - 1 || rune.level >= limits.LimitMaxEnhanceRune - 5;
}

std::optional<BaseItem> RuneUtils::PriceOfLargerBag() {
    const auto larger = LargerBag::Next();
    return larger ? std::optional(larger->price) : std::nullopt;
}

// The callback is not always called: not when the full-bag scene opens, and not when the player
// says no. It gets false when there is no larger bag or the money is short, and true after a
// purchase.
void RuneUtils::ExpandRuneBag(Callback<bool> callback, bool isFull) {
    if (isFull) return SSSceneManager::Instance().PopUp("FullRuneBagScene");
    const auto larger = LargerBag::Next();
    if (!larger) {
        Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::SHOP_NOTIFY_LIMIT_INVENTORY));
        return callback(false);
    }
    // Captured by value, because the answer may come after this function has returned.
    auto answer = [=](bool isSure) {
        if (isSure) callback(larger->Buy());
    };
    Popups::AskToBuy(larger->Question(LocalizeKey::REQUIRE_EXPAND_BAG), larger->price,
                     {nullptr, "ExpandRuneBag", answer});
}

// A new rune finds no room: the player sells some, or has the bag made larger.
class FullRuneBagScene final : public SSController {
  public:
    Ref<Label> title, question;
    Ref<SceneObject> expand;
    static void Describe(Type<FullRuneBagScene>& t) {
        t.Base<SSController>();
        t.Field("title", &FullRuneBagScene::title);
        t.Field("question", &FullRuneBagScene::question);
        t.Field("expand", &FullRuneBagScene::expand);
        t.Action("OnClickSell", &FullRuneBagScene::OnClickSell);
        t.Action("OnClickExpand", &FullRuneBagScene::OnClickExpand);
    }

    void OnSet(const Data&) override {
        // Without a larger bag the scene only tells of the limit and hides the expand button,
        // which leaves selling.
        const auto larger = LargerBag::Next();
        question->SetText(larger ? larger->Question(LocalizeKey::REQUIRE_EXPAND_BAG_FULL) + "\n" +
                                       Popups::PriceLine(larger->price)
                                 : LocalizeUtils::GetText(LocalizeKey::SHOP_NOTIFY_LIMIT_INVENTORY));
        title->SetText(LocalizeUtils::GetText(larger ? LocalizeKey::POPUP_TITLE_QUESTION
                                                     : LocalizeKey::POPUP_TITLE_REQUIRE));
        expand->SetActive(larger.has_value());
        if (larger) PriceButton::Show(*expand, larger->price);
    }

  private:
    void OnClickSell() { Close(false, {nullptr, "sell", HeroScene::GoToSellRunes}); }
    void OnClickExpand() {
        // The step is looked up again instead of being kept from OnSet, and nothing is bought if
        // there is none by now.
        Close(false, {nullptr, "expand", [] {
                          if (const auto larger = LargerBag::Next()) larger->Buy();
                      }});
    }
};
REGISTER_COMPONENT(FullRuneBagScene);

// ---- what a change of runes does ----

static StatValueItem* Find(std::vector<StatValueItem>& stats, Stat type) {
    // The pointer leads into the vector and is good only until that vector grows.
    auto found = std::find_if(stats.begin(), stats.end(), [type](auto& stat) { return stat.type == type; });
    return found == stats.end() ? nullptr : &*found;
}

// One entry for each stat type, in order of first appearance: two runes with 10 and 15 of the same
// flat stat give one entry of 25.
std::vector<StatValueItem> HeroRuneSetStats::GetRuneStats(const Runes& runes) {
    std::vector<StatValueItem> sum;
    for (const RuneItem& rune : runes) {
        const RuneItemData* kind = RuneRowOf(rune.id);
        // Kinds after Cooldown in the enum are left out, so the order of RuneType matters here.
        if (!kind || kind->GetRuneType() > RuneType::Cooldown) continue;
        for (const StatValueItem& stat : kind->GetBonus(rune.star, rune.level))
            if (StatValueItem* same = Find(sum, stat.type))
                same->AddStatsValue(stat);
            else
                sum.push_back(stat);
    }
    return sum;
}

std::vector<StatValueItem> HeroRuneSetStats::GetRuneStatsChange(const Runes& before, const Runes& after) {
    // Starts from the new sums and takes off the old ones; stats that are gone altogether are
    // added as losses. From health 10 to health 25 and attack 5, the changes are health 15 and
    // attack 5. Differences of 0 stay in the list, and the formatting skips them.
    std::vector<StatValueItem> changes = GetRuneStats(after), lost = GetRuneStats(before);
    for (StatValueItem& stat : changes)
        if (const StatValueItem* old = Find(lost, stat.type)) stat.Sub(*old);
    for (const StatValueItem& stat : lost)
        if (!Find(changes, stat.type)) changes.push_back(stat.Minus());
    return changes;
}

std::vector<StatValueItem> HeroRuneSetStats::GetRuneSetStatsChange(const Runes& before, const Runes& after) {
    std::vector<StatValueItem> changes;
    for (int id = 0; id < static_cast<int>(RuneType::None); ++id) {
        auto isKind = [id](const RuneItem& rune) { return rune.id == id; };
        const auto had = static_cast<int>(std::count_if(before.begin(), before.end(), isKind));
        const auto has = static_cast<int>(std::count_if(after.begin(), after.end(), isKind));
        // Set steps exist for 2 to 4 runes of a kind. Going from 4 to 5 or back changes nothing,
        // and neither does going from 0 to 1.
        if (has > 4 || has == had || std::max(has, had) < 2 || std::max(has, had) > 4) continue;
        const RuneItemData* kind = RuneRowOf(id);
        // The larger count names the step: from 1 to 2 the step for 2 is gained, from 3 to 2 the
        // step for 3 is lost. The value keeps its sign, and only isNegative marks the loss.
        auto step = kind ? kind->GetStatDataSetRune(std::max(has, had)) : std::nullopt;
        if (!step) continue;
        step->isNegative = has < had;
        changes.push_back(*step);
    }
    return changes;
}

static std::string NoticeLine(const std::string& line, Color color) {
    // The line break matters: RunePanels splits the finished text at it.
    return " " + StringUtils::GetColorText(line, color) + "\n";
}

std::string HeroRuneSetStats::GetRuneStatsFormat(const Runes& before, const Runes& after, Color increase,
                                                 Color decrease) {
    std::string text;
    for (const StatValueItem& stat : GetRuneStatsChange(before, after))
        if (stat.value != 0)
            text += NoticeLine(RuneUtils::GetEnhanceDetails(stat), stat.isNegative ? decrease : increase);
    return text;
}

std::string HeroRuneSetStats::GetRuneSetStatsFormat(const Runes& before, const Runes& after, Color increase,
                                                    Color decrease) {
    // Filled with an empty name and trimmed, the text leaves just the word that goes before each
    // set line.
    const std::string set(Trim(LocalizeUtils::GetFormattedText(LocalizeKey::RUNE_SET_OF, {""})));
    std::string text;
    for (const StatValueItem& stat : GetRuneSetStatsChange(before, after))
        if (stat.value != 0)
            text += NoticeLine(
                Wording::Named(set, RuneUtils::GetEnhanceDetails(stat.isNegative ? stat.Minus() : stat)),
                stat.isNegative ? decrease : increase);
    return text;
}

// Lines for single stats come before those for sets. The text is empty when nothing has changed.
std::string HeroRuneSetStats::GetStatsFormat(const Runes& before, const Runes& after, Color increase,
                                             Color decrease) {
    return GetRuneStatsFormat(before, after, increase, decrease) +
           GetRuneSetStatsFormat(before, after, increase, decrease);
}
