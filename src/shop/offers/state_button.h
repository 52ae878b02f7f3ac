// A button that claims or buys, and says so when that is done.
#pragma once
#include "framework/widgets/buttons.h"

class StateReceiveButtonUI final : public BaseButtonUI {
  public:
    Ref<Label> nameLb;  // these two are optional
    Ref<Image> img;     // goes when it is received
    std::vector<Ref<SceneObject>> otherGo;
    static void Describe(Type<StateReceiveButtonUI>& t);

    // Empty names are the usual ones.
    void SetData(bool interactable, bool isReceived, const std::string& canClickBtnName = "",
                 const std::string& receivedBtnName = "");
    // After SetData: a price, or why it cannot be had.
    void SetName(std::string name);

    // ---- nobody calls these at present ----
    void SetActionOtherGo(bool isActive);
};
