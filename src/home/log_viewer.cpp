/*
 * Opens and closes a page with the kept log lines, filling its list anew at each opening.
 */
#include "home/log_viewer.h"

#include "engine/core/log_history.h"

REGISTER_COMPONENT(LogViewer);

void LogViewer::Describe(Type<LogViewer>& t) {
    t.Base<Component>();
    t.Field("page", &LogViewer::page);
    t.Field("list", &LogViewer::list);
    t.Action("OnClickLog", &LogViewer::OnClickLog);
}

void LogViewer::OnClickLog() {
    page->SetActive(!page->IsSelfActive());
    if (!page->IsSelfActive()) return;
    // Copied in reverse and held by the fill function, since the list asks for its cells later.
    // Lines logged meanwhile shift no index; they appear at the next opening.
    const std::vector lines(LogHistory::Lines().rbegin(), LogHistory::Lines().rend());
    list->count = [count = static_cast<int>(lines.size())] { return count; };
    list->fill = [lines](int index, SceneObject& cell) {
        static constexpr uint32_t kColors[] = {0xFFF6DF, 0xFFE48A, 0xFF8A7A};  // by level
        const LogHistory::Line& line = lines[static_cast<size_t>(index)];
        cell.Get<Label>()->SetText(line.text);
        cell.Get<Label>()->color = Color::FromHex(kColors[static_cast<int>(line.level)]);
    };
    list->Reload();
}
