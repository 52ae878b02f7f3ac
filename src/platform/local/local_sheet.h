// What a phone's own services lay over a game: the store's question, an advert, the list of achievements. It
// takes all touches and the back key until it is answered.
#pragma once
#include "engine/canvas/canvas.h"

class LocalSheet final : public Component {
  public:
    static void Describe(Type<LocalSheet>& t);
    // `answer` hears whether it was confirmed, or ran to its end.
    static void Show(SceneObject* scene, const std::string& title, const std::string& text,
                     Callback<bool> answer);
    void Frame() override;
    Ref<Label> title;

  private:
    void OnConfirm() { End(true); }
    void OnCancel() { End(false); }
    void End(bool isDone);

    Ref<Label> text;
    float seconds = 0;  // after which it ends by itself; 0: never
    Ref<Label> countdown;
    Ref<Image> bar;
    double end = 0;
    Callback<bool> answer;
};
