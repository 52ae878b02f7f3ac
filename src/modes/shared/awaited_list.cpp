/*
 * Tells the player why a list has no rows. Begin clears both signs and starts a wait; Show picks
 * the sign for an answer, and GiveUp shows the failure when the wait runs out.
 */
#include "modes/shared/awaited_list.h"

REGISTER_COMPONENT(AwaitedList);

void AwaitedList::Describe(Type<AwaitedList>& t) {
    t.Base<Component>();
    t.Field("nobodyYet", &AwaitedList::nobodyYet);
    t.Field("notReached", &AwaitedList::notReached);
}

void AwaitedList::Begin(bool isEmpty) {
    hasRows = !isEmpty;
    nobodyYet->SetActive(false);
    notReached->SetActive(false);
    End();
    wait.emplace(0.0f, 5.0f, Action(this, &AwaitedList::GiveUp));
}

void AwaitedList::GiveUp() {
    // Rows or a sign that came meanwhile are left alone.
    if (!IsTold()) Show(true, true);
}

void AwaitedList::End() {
    if (wait) wait->End();
    wait.reset();
}

void AwaitedList::Show(bool isEmpty, bool hasFailed) {
    hasRows = !isEmpty;
    nobodyYet->SetActive(isEmpty && !hasFailed);
    notReached->SetActive(isEmpty && hasFailed);
}

bool AwaitedList::IsTold() const {
    return hasRows || nobodyYet->IsSelfActive() || notReached->IsSelfActive();
}
