// Nothing is absent in silence: whatever code or content names has to be there, and every component has to be
// used. The only exceptions stand beside this file in without_user.txt: what is meant to have no user. An
// entry that is no longer absent is a fault too.
//
//     ABSENCE_CHECK(Offers) { absences.NeedScene(offer.scene, "tables/shop/offers.csv"); }
#pragma once
#include <map>
#include <string>
#include <vector>

class Absences {
  public:
    // Lines "KIND NAME", each with its reason behind a colon.
    void ReadList(const std::string& file, const std::string& text);

    // `kind` and `name` are the words by which the list knows it; `place` is who asks for it.
    void Need(bool isThere, const std::string& kind, const std::string& name, const std::string& place);
    void NeedScene(const std::string& name, const std::string& place);
    void NeedTemplate(const std::string& path, const std::string& place);
    void NeedPicture(const std::string& name, const std::string& place);
    void NeedSound(const std::string& name, const std::string& place);
    void NeedText(const std::string& key, const std::string& place);

    // After all checks: what is absent and not listed, and what is listed and not absent.
    std::vector<std::string> Faults() const;

    using Check = void (*)(Absences& absences);
    static std::vector<Check>& Checks();

  private:
    std::map<std::string, std::string> listed, absent;  // "KIND NAME", and the first place that names it
    std::vector<std::string> listFaults;
};

#define ABSENCE_CHECK(Name)                                                                        \
    static void Find##Name(Absences&);                                                             \
    [[maybe_unused]] static const auto kFind##Name = Absences::Checks().emplace_back(&Find##Name); \
    static void Find##Name(Absences& absences)
