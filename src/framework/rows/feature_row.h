// A row of one of the tables that the screens at home are made from. A feature writes its rows in its own
// source, so that none of those screens has to know it:
//
//     static const FeatureRow<WorldMapBadge> kQuestBadge{{.type = BadgeType::Quest, .count = CountRewards}};
#pragma once
#include <algorithm>
#include <vector>

#include "engine/core/log.h"

template <class Row>
class FeatureRow {
  public:
    explicit FeatureRow(Row given) : row(std::move(given)) {
        auto isLater = [this](const Row* other) { return other->order > row.order; };
        Table().insert(std::find_if(Table().begin(), Table().end(), isLater), &row);
    }
    ~FeatureRow() { std::erase(Table(), &row); }
    FeatureRow(const FeatureRow&) = delete;

    // By their `order`.
    static const std::vector<const Row*>& All() { return Table(); }
    // The same, of those whose field has that value: Where(&WorldMapDoor::place, DoorPlace::Menus).
    template <class T>
    static std::vector<const Row*> Where(T Row::*field, const std::type_identity_t<T>& value) {
        std::vector<const Row*> found = Table();
        std::erase_if(found, [&](const Row* other) { return other->*field != value; });
        return found;
    }
    // Runs those of that moment. One that fails is logged, and the others run.
    template <class Moment, class... Given>
    static void Run(Moment moment, Given&... given) {
        for (const Row* step : Where(&Row::moment, moment)) {
            try {
                step->run(given...);
            } catch (const std::exception& e) {
                Log::Exception(e);
            }
        }
    }

    const Row row;

  private:
    static std::vector<const Row*>& Table() {
        static std::vector<const Row*> rows;
        return rows;
    }
};
