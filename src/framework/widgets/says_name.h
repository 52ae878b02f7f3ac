// Where only the sign of a number stands: a touch says what it is called.
#pragma once
#include "framework/widgets/buttons.h"

class SaysName final : public BaseButtonUI {
  public:
    std::string words;
    static void Describe(Type<SaysName>& t) { t.Base<BaseButtonUI>(); }
    void OnClickBtn() override;
};
