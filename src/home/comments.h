// What players have written about a map: advice, to read, to like and to add to.
#pragma once
#include "data/game_mode.h"
#include "engine/scene/singleton.h"
#include "framework/scene/scene_controller.h"
#include "framework/widgets/buttons.h"
#include "platform/cloud.h"
#include "player/saved_record.h"

struct CommentItem {
    std::string id, language;
    std::string time;  // seconds since 1970
    int64_t number_likes = 0;
    std::string player_name, message;
    static void Describe(Type<CommentItem>& t);
};

// What the popup is opened with.
struct CommentLikeMapItem {
    GameMode PlayType = GameMode::CAMPAIGN;
    int MapId = 0;
    Action Callback = {};  // when it closes
};

ENUM(SortType, Like, Language, Time, None)

// What this player has liked, and when he may write again.
class CommentLikeData final : public SavedRecord<CommentLikeData> {
  public:
    CommentLikeData();
    static void Describe(Type<CommentLikeData>& t);
    void InitData() override;

    bool CheckLikedFromId(const std::string& id) const { return _liked.Find(id) != nullptr; }
    void AddCommentLikeId(const std::string& id);
    void RemoveCommentLikeId(const std::string& id);
    void SetTimeCommentFuture(int64_t time);
    bool CheckCanComment() const;
    // The count that the cloud has told last, for this run.
    int64_t LikesOf(const std::string& id) const;
    void CacheLikes(const std::string& id, int64_t number);

  private:
    OrderedMap<std::string, std::string> _liked;
    int64_t timeCommentFuture = 0;
    std::map<std::string, int64_t> cacheLiked;

  public:
    // ---- nobody calls these at present ----
    int GetCount() const { return static_cast<int>(_liked.Count()); }
    int64_t TimeCommentFuture() const { return timeCommentFuture; }
};

class CommentLikeService final : public Singleton<CommentLikeService> {
  public:
    CommentLikeData Data;
    // Once a run.
    void LoadData();

  private:
    bool areLikesRead = false;
};

// A row of the list: a comment, or the button for more behind the last one.
class CommentItemUI : public Component {
  public:
    static void Describe(Type<CommentItemUI>& t);
    Ref<Label> TimeLb, NameLb, CommentLb, LikeLb;
    Ref<Image> LikeIcon;
    Ref<SceneObject> CommentGo, ShowMoreGo;

    void SetData(const CommentItem& item, Callback<const std::string&> onLiked);
    void SetData(Action showMore);
    void OnClickLikeBtn();
    void OnClickShowMoreBtn() { callback(); }

  private:
    bool CheckCanLike() const;
    void UpdateLikeUI();
    CommentItem data;
    Callback<const std::string&> liked;
    Action callback;
};

class SelectSortItemUI : public Component {
  public:
    static void Describe(Type<SelectSortItemUI>& t);
    ::SortType SortType = ::SortType::Like;
    Callback<::SortType> OnToggleChange;
    void OnSortChosen(bool isOn);
};

class CommentLikeScene : public SSController {
  public:
    static constexpr int kPageSize = 20;  // comments of a page
    static void Describe(Type<CommentLikeScene>& t);
    Ref<::InputField> InputField;
    Ref<RecycledList> Scroller;
    Ref<CommentItemUI> CellView;  // the model of a row; texts are measured in it
    float CellViewSize = 100;     // with one line of text
    Ref<SelectSortItemUI> LikeToggle, LanguageToggle, TimeToggle;
    Ref<SceneObject> emptyGo, failedGo;

    void OnSet(const Data& data) override;
    void OnShow() override { GetComments(); }
    void OnHide() override;
    void OnClickSendBtn();
    void OnClickShowMore() { GetComments(); }
    void OnToggleChange(SortType type);

    static bool CheckLength(std::string_view text);
    // By `Language` it keeps the order, and only those in that language.
    static void SortList(std::vector<CommentItem>& list, SortType type, std::string_view language);

  private:
    void GetComments();
    void OnPageRead(CloudDatabase::State state, const Json& newest, const Json& best);
    void AddUnknown(const Json& entries, std::vector<CommentItem>& page);
    void LoadUI(const std::vector<CommentItem>& list);
    void AddOwnComment(const CommentItem& item);
    void ScrollToIndex(int index);
    void OnLiked(const std::string& id);
    void AddLikes(const std::string& id, int likes);
    void ShowEndOfInput(const std::string& text);
    std::string MapKey() const;

    std::optional<CommentLikeMapItem> dataType;
    std::vector<CommentItem> comments;     // the rows
    std::vector<CommentItem> allComments;  // all that were read
    int requests = 0;                      // for pages: only the last one's answer counts
    int pagesRead = 0;                     // pages that were read
    bool hasMore = false;
    SortType sortType = SortType::None;
};
