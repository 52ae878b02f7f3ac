/*
 * Shows the comments on one map and lets the player sort, like and add to them. OnSet prepares the
 * list, then GetComments reads two orders from the cloud and OnPageRead merges them: AddUnknown
 * keeps what is new, SortList orders it and LoadUI appends it to the rows. All that was read stays
 * in allComments, from which another sort order rebuilds comments, the rows on screen. Likes and
 * the rest between two comments are kept in CommentLikeData and change before the cloud answers; a
 * failure takes them back. Answers can arrive after the popup has closed, so each handler checks
 * whether they still concern it.
 */
#include "home/comments.h"

#include "cloud/cloud_wait.h"
#include "data/game_limits.h"
#include "data/names/loc_keys.h"
#include "data/names/pref_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/core/strings.h"
#include "engine/draw/legible.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/time/time_manager.h"
#include "home/account/name_entry.h"
#include "modes/shared/rank_row.h"
#include "player/base_user.h"

REGISTER_COMPONENT(CommentItemUI);
REGISTER_COMPONENT(SelectSortItemUI);
REGISTER_COMPONENT(CommentLikeScene);

// ---- the records ----

void CommentItem::Describe(Type<CommentItem>& t) {
    t.Field("id", &CommentItem::id);
    t.Field("language", &CommentItem::language);
    t.Field("time", &CommentItem::time);
    t.Field("number_likes", &CommentItem::number_likes);
    t.Field("player_name", &CommentItem::player_name);
    t.Field("message", &CommentItem::message);
}

CommentLikeData::CommentLikeData() : SavedRecord(PlayerPrefsConstants::COMMENT_LIKE_DATA) {}

void CommentLikeData::Describe(Type<CommentLikeData>& t) {
    t.Field("_liked", &CommentLikeData::_liked).Json("l");
    t.Field("timeCommentFuture", &CommentLikeData::timeCommentFuture).Json("t");
}

void CommentLikeData::InitData() {
    _liked.Clear();
    timeCommentFuture = 0;
}

void CommentLikeData::AddCommentLikeId(const std::string& id) {
    if (id.empty()) return;
    _liked[id] = id;
    QueueSave();
}

void CommentLikeData::RemoveCommentLikeId(const std::string& id) {
    // Gives back a like that the cloud did not take, after which CheckCanLike lets him press the
    // thumb again.
    _liked.Remove(id);
    QueueSave();
}

void CommentLikeData::SetTimeCommentFuture(int64_t time) {
    timeCommentFuture = time;
    QueueSave();
}

// Any clock can count minutes. A rest that is longer than itself was begun by a wrong one.
bool CommentLikeData::CheckCanComment() const {
    // With an interval of 5 minutes, 200 seconds left still refuse a comment, while 0 or 400 allow
    // one, as 400 is more than the 300 a rest can last.
    const int64_t left = timeCommentFuture - TimeManager::Instance().NowInSeconds();
    return left <= 0 || left > ConfigStatics::COMMENT_INTERVAL * 60;
}

int64_t CommentLikeData::LikesOf(const std::string& id) const {
    const auto found = cacheLiked.find(id);
    return found == cacheLiked.end() ? 0 : found->second;
}

void CommentLikeData::CacheLikes(const std::string& id, int64_t number) {
    // The newest count replaces the older one, even when it is lower.
    if (!id.empty()) cacheLiked[id] = number;
}

void CommentLikeService::LoadData() {
    // The flag is raised before the load and not lowered again, so opening the popup a second time
    // keeps the likes already in memory.
    if (!std::exchange(areLikesRead, true)) Data.LoadAndInsertData();
}

static CommentLikeData& OwnLikes() { return CommentLikeService::Instance().Data; }

// ---- a row ----

void CommentItemUI::Describe(Type<CommentItemUI>& t) {
    t.Base<Component>();
    t.Field("TimeLb", &CommentItemUI::TimeLb);
    t.Field("NameLb", &CommentItemUI::NameLb);
    t.Field("CommentLb", &CommentItemUI::CommentLb);
    t.Field("LikeLb", &CommentItemUI::LikeLb);
    t.Field("LikeIcon", &CommentItemUI::LikeIcon);
    t.Field("CommentGo", &CommentItemUI::CommentGo);
    t.Field("ShowMoreGo", &CommentItemUI::ShowMoreGo);
    t.Action("OnClickLikeBtn", &CommentItemUI::OnClickLikeBtn);
    t.Action("OnClickShowMoreBtn", &CommentItemUI::OnClickShowMoreBtn);
}

void CommentItemUI::SetData(const CommentItem& item, Callback<const std::string&> onLiked) {
    data = item;
    liked = std::move(onLiked);
    // The list reuses its cells, and this one may have been the button for more before. Both parts
    // are therefore switched each time, here and in the other SetData.
    CommentGo->SetActive(true);
    ShowMoreGo->SetActive(false);
    int64_t seconds = 0;
    const bool hasTime = ParseNumber(item.time, seconds);
    if (!hasTime) Log::Info("[Comment] no time can be read of " + item.id);
    TimeLb->SetText(hasTime ? TimeManager::FormatSecondsToYYYYMMDD(seconds) : "");
    NameLb->SetText(RankRow::ShownName(item.player_name));
    CommentLb->SetText(item.message);
    UpdateLikeUI();
}

void CommentItemUI::SetData(Action showMore) {
    callback = std::move(showMore);
    CommentGo->SetActive(false);
    ShowMoreGo->SetActive(true);
}

// A comment without an id cannot be liked, since neither the record nor the cloud could tell which
// one was meant.
bool CommentItemUI::CheckCanLike() const { return !data.id.empty() && !OwnLikes().CheckLikedFromId(data.id); }

void CommentItemUI::UpdateLikeUI() {
    // The larger count wins: with 5 from the cloud and 6 in the row after his own like, 6 is
    // shown; if a later read told 9, it is 9. The thumb is grey as long as he can still like.
    LikeLb->SetText(Wording::Number(std::max(OwnLikes().LikesOf(data.id), data.number_likes)));
    LikeIcon->isGrey = CheckCanLike();
}

void CommentItemUI::OnClickLikeBtn() {
    if (!CheckCanLike())
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::SOCIAL_LIKED_COMMENT));
    if (!GlobalFunction::RequireConnection()) return;
    // The like is recorded before UpdateLikeUI, which reads it to colour the thumb. The row holds
    // a copy of the comment, so it counts up here, and OnLiked does the same for the lists of the
    // popup.
    OwnLikes().AddCommentLikeId(data.id);
    ++data.number_likes;
    UpdateLikeUI();
    liked(data.id);
}

void SelectSortItemUI::Describe(Type<SelectSortItemUI>& t) {
    t.Base<Component>();
    t.Field("SortType", &SelectSortItemUI::SortType);
    t.Action("OnSortChosen", &SelectSortItemUI::OnSortChosen);
}

void SelectSortItemUI::OnSortChosen(bool isOn) {
    // A toggle that goes off is passed over; the one that goes on reports the new order.
    if (isOn) OnToggleChange(SortType);
}

// ---- the popup ----

static constexpr float kCommentTimeOut = 10;

void CommentLikeScene::Describe(Type<CommentLikeScene>& t) {
    using S = CommentLikeScene;
    t.Base<SSController>();
    t.Field("InputField", &S::InputField);
    t.Field("Scroller", &S::Scroller);
    t.Field("CellView", &S::CellView);
    t.Field("CellViewSize", &S::CellViewSize);
    t.Field("LikeToggle", &S::LikeToggle);
    t.Field("LanguageToggle", &S::LanguageToggle);
    t.Field("TimeToggle", &S::TimeToggle);
    t.Field("emptyGo", &S::emptyGo);
    t.Field("failedGo", &S::failedGo);
    t.Action("OnClickSendBtn", &S::OnClickSendBtn);
    t.Action("OnClickShowMore", &S::OnClickShowMore);
    t.Action("ShowEndOfInput", &S::ShowEndOfInput);
}

void CommentLikeScene::OnSet(const Data& data) {
    // Data of another kind leaves this empty. GetComments and OnClickSendBtn then do nothing, and
    // the popup shows itself as empty.
    dataType.reset();
    if (data.Is<CommentLikeMapItem>()) dataType = data.Get<CommentLikeMapItem>();
    CommentLikeService::Instance().LoadData();
    sortType = SortType::Like;
    pagesRead = 0;
    hasMore = false;
    for (const Ref<SelectSortItemUI>& toggle : {LikeToggle, LanguageToggle, TimeToggle}) {
        toggle->Get<Toggle>()->SetOn(toggle->SortType == sortType, false);
        toggle->OnToggleChange = {this, &CommentLikeScene::OnToggleChange};
    }
    emptyGo->SetActive(!dataType);
    failedGo->SetActive(false);

    // The button for more takes one row behind the comments: 20 comments with more to come give 21
    // rows, and index 20 is the button.
    Scroller->count = [this] { return static_cast<int>(comments.size()) + hasMore; };
    Scroller->fill = [this](int index, SceneObject& cell) {
        CommentItemUI& row = *cell.Get<CommentItemUI>();
        if (static_cast<size_t>(index) < comments.size())
            row.SetData(comments[static_cast<size_t>(index)], {this, &CommentLikeScene::OnLiked});
        else
            row.SetData({this, &CommentLikeScene::OnClickShowMore});
    };
    Scroller->cellSize = [this](int index) {
        if (static_cast<size_t>(index) >= comments.size()) return CellViewSize;
        Label& text = *CellView->CommentLb;
        text.SetText(comments[static_cast<size_t>(index)].message);
        // The base height already includes one line, so only the height beyond it is added. With a
        // base of 100, a line of 30 and a text of 90, the row becomes 160 high.
        return CellViewSize + std::max(text.PreferredSize().y - text.size * text.lineHeight, 0.0f);
    };
    Scroller->Reload();
}

void CommentLikeScene::OnHide() {
    comments.clear();
    allComments.clear();
    // Makes the answers to pages still on their way out of date, so that none fills the list of
    // the next map.
    ++requests;
    Scroller->count = [] { return 0; };
    Scroller->Reload();
    // The map is forgotten before its callback runs, so late answers to a like or a comment find
    // the popup closed.
    if (const auto closed = std::exchange(dataType, std::nullopt)) closed->Callback();
}

std::string CommentLikeScene::MapKey() const {
    // Needs a map in dataType. Reading, liking and posting share this key, so they all reach the
    // same comments.
    return ToText(dataType->PlayType) + "-" + std::to_string(dataType->MapId);
}

// A page holds the next of the best liked and the next of the newest, so that both orders begin truly.
void CommentLikeScene::GetComments() {
    if (!dataType) return;
    using State = CloudDatabase::State;
    const CloudWait wait(0, kCommentTimeOut);
    const std::string path = "/map-comments/" + MapKey();
    // Each read starts from the beginning again and reaches one page further: 20 entries, then 40,
    // then 60. AddUnknown drops those that are already here.
    const int most = (pagesRead + 1) * kPageSize;
    // An answer may outlast the wait: by then he may have asked again, or be looking at another map.
    auto onNewest = [this, wait, asked = ++requests](State state, const Json& entries, const Json& best) {
        // An outdated answer ends its own wait too, before the number of the request decides
        // whether its entries are used.
        wait.End();
        if (asked == requests) OnPageRead(state, entries, best);
    };
    auto onBest = [this, path, most, onNewest](State state, const Json& best) {
        // Without any best liked the second read is skipped, and this state stands for the whole
        // page. Otherwise the best wait in the closure until the newest have come.
        if (state != State::Found) return onNewest(state, best, {});
        auto next = [onNewest, best](State then, const Json& newest) { onNewest(then, newest, best); };
        CloudDatabase::Instance().Read({path, "", most}, {this, "newest", next});
    };
    CloudDatabase::Instance().Read({path, "number_likes", most}, {this, "best", onBest});
}

void CommentLikeScene::OnPageRead(CloudDatabase::State state, const Json& newest, const Json& best) {
    const bool hasFailed = state == CloudDatabase::State::Failed;
    // A full answer suggests that more follow: on the first page 20 newest do, 19 do not; on the
    // second it takes 40. After a failure neither value changes, so the next try asks for the same
    // page.
    if (!hasFailed) hasMore = static_cast<int>(newest.size()) >= ++pagesRead * kPageSize;
    std::vector<CommentItem> fresh;
    AddUnknown(best, fresh);
    AddUnknown(newest, fresh);
    // Only the new entries are sorted, and they go below the rows he has already read, which keep
    // their places. A change of the order sorts everything together.
    SortList(fresh, sortType, BaseUser::Instance().UserInfoData.language);
    // The failure takes the place of the list only if nothing was read before; otherwise a notice
    // is enough. It is set before LoadUI, which looks at it to decide on the empty sign.
    failedGo->SetActive(hasFailed && allComments.empty());
    if (hasFailed && !allComments.empty()) Popups::ShowNotifyError();
    LoadUI(fresh);
}

// An entry that cannot be read, or not be shown, is left out: it is somebody else's.
void CommentLikeScene::AddUnknown(const Json& entries, std::vector<CommentItem>& page) {
    if (!entries.is_object()) return;
    for (const Json& entry : entries) {
        CommentItem item;
        if (!FromJson(item, entry)) continue;
        item.message = LegibleText(item.message, ConfigStatics::COMMENT_MAX_LENGTH);
        if (item.message.empty()) continue;
        // Stands before the test for known comments, so that one read again still brings its newer
        // count to the row.
        OwnLikes().CacheLikes(item.id, item.number_likes);
        if (std::ranges::count(allComments, item.id, &CommentItem::id) > 0) continue;
        allComments.push_back(item);
        page.push_back(std::move(item));
    }
}

void CommentLikeScene::LoadUI(const std::vector<CommentItem>& list) {
    comments.insert(comments.end(), list.begin(), list.end());
    emptyGo->SetActive(comments.empty() && !hasMore && !failedGo->IsSelfActive());
    Scroller->Reload(true);
}

void CommentLikeScene::SortList(std::vector<CommentItem>& list, SortType type, std::string_view language) {
    auto timeOf = [](const CommentItem& item) {
        int64_t seconds = 0;
        if (!ParseNumber(item.time, seconds)) Log::Info("[Sort] Sort by time error");
        return seconds;
    };
    if (type == SortType::Like) std::ranges::stable_sort(list, std::greater(), &CommentItem::number_likes);
    if (type == SortType::Time) std::ranges::stable_sort(list, std::greater(), timeOf);
    // This removes entries from the list it is given, so callers pass one they can spare:
    // allComments still holds the other languages.
    if (type == SortType::Language)
        std::erase_if(list, [&](const CommentItem& item) { return item.language != language; });
}

void CommentLikeScene::OnToggleChange(SortType type) {
    if (std::exchange(sortType, type) == type) return;
    std::vector<CommentItem> sorted = allComments;
    SortList(sorted, type, BaseUser::Instance().UserInfoData.language);
    // LoadUI appends, so the old rows have to go first or each comment would appear twice.
    comments.clear();
    LoadUI(sorted);
    ScrollToIndex(0);
}

void CommentLikeScene::ScrollToIndex(int index) {
    if (static_cast<size_t>(index) < comments.size()) Scroller->JumpTo(index);
}

// The thumb fills at once. A like that the cloud has not taken is given back, also when the popup is gone.
void CommentLikeScene::OnLiked(const std::string& id) {
    // Both lists hold copies of their own. The rows need the new count now, and allComments needs
    // it for the next change of order.
    AddLikes(id, 1);
    auto answer = [id, popup = Ref(this)](const CloudFunctions::Result& result) {
        if (result.isDone) return;
        OwnLikes().RemoveCommentLikeId(id);
        if (!popup || !popup->dataType) return;
        popup->AddLikes(id, -1);
        // The visible row counted up its own copy, so it has to be filled again from the corrected
        // list. The like is removed from the record before this, or the thumb would stay filled.
        popup->Scroller->Reload(true);
        Popups::ShowNotifyError();
    };
    CloudFunctions::Instance().Call("comments-like", {{"map", MapKey()}, {"id", id}}, {nullptr, id, answer});
}

void CommentLikeScene::AddLikes(const std::string& id, int likes) {
    for (auto* list : {&comments, &allComments})
        for (CommentItem& item : *list)
            if (item.id == id) item.number_likes += likes;
}

bool CommentLikeScene::CheckLength(std::string_view text) {
    return HasLength(text, ConfigStatics::COMMENT_MIN_LENGTH, ConfigStatics::COMMENT_MAX_LENGTH);
}

// The field has room for two lines: of a longer text it shows where the player is writing.
void CommentLikeScene::ShowEndOfInput(const std::string& text) {
    Label& shown = *InputField->label;
    for (size_t from = 0; from < text.size() && shown.PreferredSize().y > shown.Object().Size().y;) {
        // Goes on by 16 whole characters at a time, so none is cut in the middle of its bytes. A
        // text of 40 that stays too high is shown from 16, then from 32, and at last as the dots
        // alone.
        for (int i = 0; i < 16 && from < text.size(); ++i) NextCharacter(text, from);
        shown.SetText("..." + text.substr(from));
    }
}

void CommentLikeScene::OnClickSendBtn() {
    using namespace ConfigStatics;
    if (!dataType) return;
    const std::string message(Trim(InputField->text));
    if (!CheckLength(message))
        return Popups::ShowNotifyPopup(LocalizeUtils::GetFormattedText(
            LocalizeKey::REQUIRE_INPUT_LENGTH, {COMMENT_MIN_LENGTH, COMMENT_MAX_LENGTH}));
    if (!OwnLikes().CheckCanComment())
        return Popups::ShowNotifyPopup(
            LocalizeUtils::GetFormattedText(LocalizeKey::NOT_COMMENT, {COMMENT_INTERVAL}));
    if (!GlobalFunction::RequireConnection()) return;
    const UserInfo& info = BaseUser::Instance().UserInfoData;
    const CloudWait wait(0, kCommentTimeOut);
    // The rest begins now, or a slow cloud would be sent the same words twice.
    OwnLikes().SetTimeCommentFuture(TimeManager::Instance().NowInSeconds() + COMMENT_INTERVAL * 60);
    auto answer = [wait, map = MapKey(), popup = Ref(this)](const CloudFunctions::Result& result) {
        wait.End();
        // The popup may by now be closed or open for another map, where this comment does not
        // belong.
        const bool isShown = popup && popup->dataType && popup->MapKey() == map;
        CommentItem item;
        if (result.isDone && FromJson(item, result.value)) {
            if (isShown) popup->AddOwnComment(item);
            return;
        }
        // Lifts the rest, so that he can send again at once. His words are still in the field,
        // which is cleared only in AddOwnComment.
        OwnLikes().SetTimeCommentFuture(0);
        if (isShown) Popups::ShowNotifyError();
    };
    CloudFunctions::Instance().Call(
        "comments-post",
        {{"map", MapKey()}, {"language", info.language}, {"player_name", info.name}, {"message", message}},
        {nullptr, "comment", answer});
}

void CommentLikeScene::AddOwnComment(const CommentItem& item) {
    InputField->EndWriting();
    InputField->SetText("");
    // Kept here as well, so that the next page, which may contain it, does not add it a second
    // time.
    allComments.push_back(item);
    failedGo->SetActive(false);
    LoadUI({item});
    // His comment goes last whatever the order, so the list jumps there to show it. The index is
    // that of the comment, not of a button for more behind it.
    ScrollToIndex(static_cast<int>(comments.size()) - 1);
}
