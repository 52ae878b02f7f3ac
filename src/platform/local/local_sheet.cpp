/*
 * Fills a loaded scene with title and text, takes the back key, and waits for a button, the back
 * key or the end of its time. All of these meet in one ending, which gives the key back, passes
 * the answer on once and destroys the object. The time is real time, set when the sheet is shown.
 */
#include "platform/local/local_sheet.h"

#include "platform/service.h"

REGISTER_COMPONENT(LocalSheet);

void LocalSheet::Describe(Type<LocalSheet>& t) {
    t.Base<Component>();
    t.Field("title", &LocalSheet::title);
    t.Field("text", &LocalSheet::text);
    t.Field("seconds", &LocalSheet::seconds);
    t.Field("countdown", &LocalSheet::countdown);
    t.Field("bar", &LocalSheet::bar);
    t.Action("OnConfirm", &LocalSheet::OnConfirm);
    t.Action("OnCancel", &LocalSheet::OnCancel);
}

void LocalSheet::Show(SceneObject* scene, const std::string& title, const std::string& text,
                      Callback<bool> answer) {
    // Without a scene the answer is still given, as not confirmed, so the caller does not wait for
    // ever.
    if (!scene) return Answers::Add(answer, false);
    scene->isPersistent = true;
    LocalSheet& sheet = *scene->Get<LocalSheet>();
    sheet.title->SetText(title);
    sheet.text->SetText(text);
    sheet.end = World::Instance().RealTime() + sheet.seconds;
    sheet.answer = std::move(answer);
    Touches::GiveBackKeyTo({&sheet, &LocalSheet::OnCancel});
}

void LocalSheet::Frame() {
    if (seconds <= 0) return;
    const auto left = static_cast<float>(end - World::Instance().RealTime());
    if (left <= 0) return End(true);
    // Rounded up, so 4.2 seconds left reads 5 and 0 is never shown.
    countdown->SetText(std::to_string(static_cast<int>(std::ceil(left))));
    bar->fill = 1 - left / seconds;
}

void LocalSheet::End(bool isDone) {
    Touches::GiveBackKeyTo({});
    // The exchange empties the member, so the stored callback is handed over only once.
    Answers::Add(std::exchange(answer, {}), isDone);
    Object().Destroy();
}
