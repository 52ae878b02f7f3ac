// The cloud and the new day call features through rows: none that they count on may be lacking.
#include "cloud/cloud_steps.h"
#include "content/absences.h"
#include "data/data_storage.h"
#include "player/daily.h"

ABSENCE_CHECK(CloudRows) {
    for (const auto& moment : NamesOf(CloudMoment{}).Entries())
        absences.Need(
            !FeatureRow<CloudStep>::Where(&CloudStep::moment, static_cast<CloudMoment>(moment.value)).empty(),
            "cloud-step", std::string(moment.name), "cloud/cloud_steps.h");
    for (const auto& step : NamesOf(NewDayStep{}).Entries())
        absences.Need(Daily::NewDaySteps().contains(static_cast<NewDayStep>(step.value)), "new-day",
                      std::string(step.name), "player/daily.h");
}

ABSENCE_CHECK(FlagsOfCountries) {
    DataStorage::Instance().LoadData();
    for (const auto& [code, name] : BaseData::Instance().countries)
        absences.NeedPicture("CountryImage/" + code, "tables/social/country.csv");
}
