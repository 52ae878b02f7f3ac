"""Writes the design into the tables that the game reads: one function for each folder of content/tables."""
from design import Design, make_waves, numbers, read

SPAWN = "wave no time enemy_id gate lane".split()
MAP_START = ("gold health time_show_button_next time_auto_next_wave rate_3_star rate_2_star min_bonus_gem "
             "max_bonus_gem tower_lock").split()
UNIT = ("id health move_speed attack_speed armor resistance min_damage max_damage min_ranged_damage max_ranged_damage "
        "attack_range crit_chance crit_damage regen_rate damage_type ranged_damage_type").split()
ENEMY = UNIT + "gold_drop life gem_drop chance_drop exp".split()
RALLY = "rally_range rally_range2".split()
TOWERS = {"archer": [], "barrack": RALLY + ["time_train_soldier", "soldier_id"], "mage": RALLY,
          "golem": ["damage_range"], "dragon": RALLY + ["time_train_soldier", "soldier_id"]}
HERO = ([column.replace("regen_rate", "regent_rate") for column in UNIT] + "exp_up_level time_revive move_speed_fast "
        "life_steal time_cooldown_regent_rate detect_range".split())

SCRIPTED = {20: 17, 40: 39}        # bosses that the scripts of their maps bring; a spawn row would bring a second one
NEVER = 99                         # "opens" of a gate that only a script uses


def text(header, rows):
    """A table as the game reads it: no quotes, "|" for a comma inside a cell, numbers as short as they go."""
    def cell(value):
        return f"{round(value, 4):g}" if isinstance(value, float) else str(value).replace(",", "|")
    lines = [header] + [[cell(row.get(column, "")) for column in header] for row in rows]
    return "".join(",".join(line) + "\n" for line in lines)


def map_rows(design, row):
    """The spawns of a map. "time" counts from the spawn before; the first row carries the map's own values."""
    rows = []
    for number, wave in enumerate(make_waves(design, row)):
        before = 0
        wave = [spawn for spawn in wave if spawn[1] != SCRIPTED.get(row["id"])]
        for place, (at, enemy, gate) in enumerate(wave):
            lane = 1 if design.normal[enemy]["boss"] else ""       # no lane: the game draws one of three
            rows.append(dict(zip(SPAWN, (number, place, round(at - before, 2), enemy, gate, lane))))
            before = at
    rows[0].update({column: row[column] for column in MAP_START})
    return rows


def maps():
    for level, name in (("normal", "maps"), ("hell", "challenge_maps")):       # nightmare plays the normal maps
        design = Design(level)
        for row in design.maps:
            yield f"map/{name}/{row['id']}", SPAWN + MAP_START, map_rows(design, row)
    gates = []
    for row in design.maps:
        late = [int(wave) for wave in numbers(row["opens"]) if 0 < wave < NEVER]
        gates += [dict(map_id=row["id"], difficulty_type=level, wave_trigger=max(late)) for level in range(3) if late]
    yield "map/side_gate_data", "map_id difficulty_type wave_trigger".split(), gates


def enemies():
    for level, name in (("normal", "enemy"), ("nightmare", "enemy_hard"), ("hell", "enemy_challenge"),
                        ("normal", "enemy_tournament")):
        yield f"enemy/{name}", ENEMY, [row for row in Design(level).enemies.values() if row["id"] < 1000]
    yield "enemy/enemy_god", ENEMY, [row for row in Design().enemies.values() if row["id"] >= 1000]


def towers():
    rows = read("towers.csv")
    for kind, (name, own) in enumerate(TOWERS.items()):
        header = UNIT + "level branch cost sell_cost".split() + own
        yield f"tower/{name}_tower", header, [dict(row, id=kind) for row in rows if row["type"] == kind]


def heroes():
    for row in read("heroes.csv"):
        name = {"base": "hero_base", "growth": "hero_upgrade"}[row["row"]]
        yield f"hero/heroes/{row['id']}/{name}", HERO, [row]


def all_tables():
    """Every table that is made here: path below content/tables and text."""
    return {f"{path}.csv": text(header, rows)
            for folder in (maps, enemies, towers, heroes) for path, header, rows in folder()}
