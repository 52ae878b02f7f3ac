#include "engine/scene/world.h"

// Where several of a kind lie on each other, as the rings of fire of a whole troupe, only the first one is
// drawn, or nobody could be told apart in them.
class ShownOnce final : public Component {
  public:
    float room = 1;         // around the first one, in units of the world
    Ref<SceneObject> look;  // what is drawn of it
    static void Describe(Type<ShownOnce>& t) {
        t.Base<Component>();
        t.Field("room", &ShownOnce::room);
        t.Field("look", &ShownOnce::look);
    }
    void OnEnable() override {
        all.push_back(this);
        isNew = true;
    }
    void OnDisable() override { std::erase(all, this); }
    // When the first one has burnt down, the next is seen.
    void Frame() override {
        if (isNew || World::Instance().FrameCount() % 8 == 0) look->SetActive(!IsCovered());
        isNew = false;
    }

  private:
    bool IsCovered() const {
        for (const ShownOnce* other : all) {
            if (other == this) return false;
            if (other->Object().name == Object().name && other->look->IsSelfActive() &&
                Distance(other->Object().WorldPosition(), Object().WorldPosition()) < room)
                return true;
        }
        return false;
    }
    static inline std::vector<ShownOnce*> all;  // in the order in which they came
    bool isNew = false;
};
REGISTER_COMPONENT(ShownOnce);
