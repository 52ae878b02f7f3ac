/*
 * Runs a sprite's states, each with a keyed clip and ways that lead to other states. A text is
 * parsed into a StateMachine once for its name and then only read, so what differs between
 * animators (state, time, parameters) stays in the component. Tick moves the clip on, hands out
 * its calls and tries the ways; Set tries them at once, and Enter is where a state begins. Calls
 * run game code that may enter a state or switch the animator off in the middle of a Tick, so Call
 * reports that and Tick then stops.
 */
#include "engine/animation/sprite_animator.h"

#include <map>

REGISTER_COMPONENT(SpriteAnimator);

struct SpriteAnimator::StateMachine {
    struct Condition {
        std::string name;
        // Otherwise the sign itself, '>', '<' or '=', with `number` on its right side.
        char compare = '!';  // '!': is set, '0': is not
        float number = 0;
    };
    struct Transition {
        std::string to;
        // The index of `to`, filled in when the whole text is read. It stays -1 for an unknown
        // name, and ChangeState keeps such a way shut.
        int state = -1;
        bool atEnd = false;
        std::vector<Condition> conditions;
        int line = 0;
    };
    struct State {
        std::string name;
        bool loops = false;
        std::string speed;  // a parameter
        KeyedClip clip;
        std::vector<Transition> ways;
    };
    std::vector<State> states;

    // All animators of that name share one.
    static const StateMachine& Of(const std::string& name);
    int Find(std::string_view name) const {
        for (size_t i = 0; i < states.size(); ++i)
            if (states[i].name == name) return static_cast<int>(i);
        return -1;
    }

    // Works in two passes: a way may name a state that stands further down, so names become
    // indices only after the last line.
    explicit StateMachine(const std::string& name) {
        const std::string path = "animators/" + name + ".txt";
        ReadClipLines(path, [this](auto& words, int line) -> std::string {
            // Lines other than "state" belong to the state read last, so their place in the text
            // matters. The returned text is the reason for refusing a line; an empty one accepts
            // it.
            if (words[0] == "state") return ReadState(words);
            if (states.empty()) return "the first line is \"state NAME SECONDS\"";
            return words[0] == "go" ? ReadTransition(words, line) : states.back().clip.Read(words);
        });
        for (State& state : states)
            for (Transition& way : state.ways)
                if ((way.state = Find(way.to)) < 0)
                    Log::Error("content/" + path + ":" + std::to_string(way.line) + ": there is no state \"" +
                               way.to + "\"");
    }

    std::string ReadState(const std::vector<std::string_view>& words) {
        State state;
        // The length must be above zero: in a looping state Tick takes one length off its seconds
        // in each round, and with zero it would never finish.
        if (words.size() < 3 || !ParseNumber(words[2], state.clip.length) || state.clip.length <= 0)
            return "\"state\" takes a name and its seconds";
        state.name = words[1];
        if (Find(state.name) >= 0) return "there is a state \"" + state.name + "\" already";
        for (size_t i = 3; i < words.size(); ++i) {
            if (words[i] == "loop")
                state.loops = true;
            else if (words[i] == "speed" && i + 1 < words.size())
                state.speed = words[++i];
            else
                return "after a state's seconds stands \"loop\" or \"speed NAME\"";
        }
        states.push_back(std::move(state));
        return "";
    }

    std::string ReadTransition(const std::vector<std::string_view>& words, int line) {
        const char* usage = "a way is \"go STATE [end] [when CONDITION and CONDITION...]\"";
        // A bare "go STATE" is refused, as a way needs "end" or a condition; with neither it would
        // be open at the first look.
        if (words.size() < 3) return usage;
        Transition way;
        way.to = words[1];
        way.line = line;
        size_t i = 2;
        if (words[i] == "end") way.atEnd = true, ++i;
        // Each round reads one condition: "when" before the first, "and" before the others. "when
        // water > 2 and sunny" gives {water, '>', 2} and {sunny, '!', 0}.
        for (bool isFirst = true; i < words.size(); isFirst = false) {
            if (words[i] != (isFirst ? "when" : "and") || ++i >= words.size()) return usage;
            Condition condition;
            if (words[i] == "not") {
                condition.compare = '0';
                if (++i >= words.size()) return usage;
            }
            condition.name = words[i++];
            if (i + 1 < words.size() && (words[i] == ">" || words[i] == "<" || words[i] == "=")) {
                condition.compare = words[i][0];
                if (!ParseNumber(words[i + 1], condition.number)) return usage;
                i += 2;
            }
            way.conditions.push_back(std::move(condition));
        }
        states.back().ways.push_back(std::move(way));
        return "";
    }
};

void SpriteAnimator::Describe(Type<SpriteAnimator>& t) {
    t.Base<Component>();
    t.Field("animator", &SpriteAnimator::animator);
    t.Field("speed", &SpriteAnimator::speed);
    t.Field("isRealTime", &SpriteAnimator::isRealTime);
}

const SpriteAnimator::StateMachine& SpriteAnimator::StateMachine::Of(const std::string& name) {
    // Entries of a std::map keep their address when others are added, so the pointers that
    // animators hold stay good. The text is read only when the name is new.
    static std::map<std::string, StateMachine> machines;
    return machines.try_emplace(name, name).first->second;
}
// Short enough to stand in the place of its calls, of which every step has some hundred.
inline const SpriteAnimator::StateMachine& SpriteAnimator::States() const {
    // Looked up at the first use and then kept; a later change of `animator` does not load another
    // machine.
    if (!machine) machine = &StateMachine::Of(animator);
    return *machine;
}

// Begins the first state anew whenever the component is switched on. Without any states `state`
// stays -1, and Tick then does nothing.
void SpriteAnimator::OnEnable() {
    StartClock();
    if (!animator.empty() && !States().states.empty()) Enter(0);
}

std::string_view SpriteAnimator::State() const {
    return state < 0 ? std::string_view() : States().states[static_cast<size_t>(state)].name;
}
float SpriteAnimator::ClipLength(std::string_view name) const {
    int found = States().Find(name);
    return found < 0 ? 0 : States().states[static_cast<size_t>(found)].clip.length;
}
void SpriteAnimator::Play(std::string_view name) {
    int found = States().Find(name);
    if (found >= 0)
        Enter(found);
    else
        Log::Warning("the animator " + animator + " has no state \"" + std::string(name) + "\"");
}

void SpriteAnimator::Set(std::string_view name, float value, bool isTrigger) {
    auto found = std::find_if(parameters.begin(), parameters.end(),
                              [&](const Parameter& parameter) { return parameter.name == name; });
    // A parameter comes into being when it is first set. Until then GetFloat gives 0, so "not
    // NAME" holds for it.
    if (found == parameters.end()) found = parameters.insert(found, {std::string(name)});
    found->value = value;
    found->isTrigger = isTrigger;
    // The ways are tried here and not at the next Tick, so the state may already be another when
    // the setter returns. Before the first state the value is only stored.
    if (state >= 0) ChangeState();
}
// A trigger that names no state becomes a parameter of value 1. If it opens no way now, it keeps
// that value and waits for one that does.
void SpriteAnimator::SetTrigger(std::string_view name) {
    int found = States().Find(name);
    if (found >= 0)
        Enter(found);
    else
        Set(name, 1, true);
}
float SpriteAnimator::GetFloat(std::string_view name) const {
    for (const Parameter& parameter : parameters)
        if (parameter.name == name) return parameter.value;
    return 0;
}

void SpriteAnimator::Enter(int index) {
    const StateMachine::State& next = States().states[static_cast<size_t>(index)];
    state = index;
    time = 0;
    hasEnded = false;
    // Counts entries and not changes of index, so that Call also notices a state that was entered
    // again from itself.
    ++entered;
    player.Begin(next.clip, Object(), true);
    player.Show(0);
}

// Tries the ways in the order of the text and takes at most one. `hasEnded` stays set in a state
// that does not loop, so an "end when ..." way can still open long after the clip is over.
bool SpriteAnimator::ChangeState() {
    for (const StateMachine::Transition& way : States().states[static_cast<size_t>(state)].ways) {
        bool isOpen = way.state >= 0 && (!way.atEnd || hasEnded);
        for (const StateMachine::Condition& condition : way.conditions) {
            float value = GetFloat(condition.name);
            isOpen = isOpen && (condition.compare == '!'   ? value != 0
                                : condition.compare == '0' ? value == 0
                                : condition.compare == '>' ? value > condition.number
                                : condition.compare == '<' ? value < condition.number
                                                           : value == condition.number);
        }
        if (!isOpen) continue;
        // Uses up only the triggers that this way names, and does so before Enter, so that they
        // cannot open a way of the next state as well.
        for (Parameter& parameter : parameters)
            for (const StateMachine::Condition& condition : way.conditions)
                if (parameter.isTrigger && parameter.name == condition.name) parameter.value = 0;
        Enter(way.state);
        return true;
    }
    return false;
}

// False when the call has led to another state, or switched the animator off.
bool SpriteAnimator::Call(std::string_view name) {
    const uint32_t before = entered;
    event(name);
    if (IsActive()) CallAction(Object(), name);
    return IsActive() && entered == before;
}

void SpriteAnimator::Tick(float seconds) {
    // When a way opens here, the new state starts at 0 and the time of this step is not spent on
    // it.
    if (state < 0 || ChangeState()) return;
    const StateMachine::State& present = States().states[static_cast<size_t>(state)];
    const float length = present.clip.length;
    seconds *= speed;
    // A state whose speed parameter was never set finds none here and runs at the animator's own
    // speed.
    for (const Parameter& parameter : parameters)
        if (parameter.name == present.speed) seconds *= parameter.value;
    // Each round plays up to the end of the clip at most. With length 1.2, time 1.1 and 0.3
    // seconds, the first round shows 1.2, and a looping state then shows 0.2 in a second one.
    while (seconds > 0 && !hasEnded) {
        const float to = time + seconds;
        // The margin keeps a rounding error from costing another step. What is left over may then
        // be slightly below zero, which ends the loop.
        const bool isOver = to > length - 1e-4f;
        time = std::min(to, length);
        player.Show(time);
        // Past the end, so that calls at the clip's last moment come even if `to` fell just short
        // of it.
        while (const std::string* name = player.NextCall(isOver ? length + 1 : to))
            if (!Call(*name)) return;
        if (!isOver) return;
        hasEnded = true;
        // `hasEnded` is set before this, since ways with "end" are open only then. For a loop it
        // is taken back below, so they get one chance in each round.
        if (ChangeState() || !present.loops) return;
        hasEnded = false;
        seconds = to - length;
        time = 0;
        player.Rewind();
    }
}
