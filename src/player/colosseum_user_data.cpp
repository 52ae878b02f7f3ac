#include "player/colosseum_user_data.h"

void DataUserFlashSaleBundleModeColosseum::Describe(Type<DataUserFlashSaleBundleModeColosseum>& t) {
    t.Field("timeEndBundle", &DataUserFlashSaleBundleModeColosseum::timeEndBundle).Json("_0");
    t.Field("isPurchaseBundle", &DataUserFlashSaleBundleModeColosseum::isPurchaseBundle).Json("_1");
}

void ColosseumUserData::Describe(Type<ColosseumUserData>& t) {
    using C = ColosseumUserData;
    t.Field("heroesCollection", &C::_heroesCollection).Json("0");
    t.Field("currentStage", &C::_currentStage).Json("1");
    t.Field("timeClearStages", &C::_timeClearStages).Json("2");
    t.Field("currentSeason", &C::_currentSeason).Json("3");
    t.Field("dataStateLockItemColosseumPass", &C::_dataStateLockItemColosseumPass).Json("4");
    t.Field("dataPieceHeroes", &C::_dataPieceHeroes).Json("5");
    t.Field("numCountWatchVideoInExchange", &C::_numCountWatchVideoInExchange).Json("6");
    t.Field("isPremiumColosseumPass", &C::_isPremiumColosseumPass).Json("7");
    t.Field("numBundleOpenInFlashSale", &C::_numBundleOpenInFlashSale).Json("8");
    t.Field("dataUserBundleFlashSale", &C::_dataUserBundleFlashSale).Json("9");
    t.Field("isPremiumColosseumPass1", &C::_isPremiumColosseumPass1).Json("10");
    t.Field("dataStateLockItemColosseumPass1", &C::_dataStateLockItemColosseumPass1).Json("11");
    t.Field("NumBundleOpenInFlashSale", &C::_numBundleOpenInFlashSale).WriteOnly();
    t.Field("DataUserBundleFlashSale", &C::_dataUserBundleFlashSale).WriteOnly();
}

void ColosseumUserData::UpdateDataPieceHero(int idHero, int amount) {
    _dataPieceHeroes[idHero] += amount;
    SaveData();
}

int ColosseumUserData::GetQuantityPiecesHero(int idHero) const {
    const int* pieces = _dataPieceHeroes.Find(idHero);
    return pieces ? *pieces : 0;
}
