"""Writes the design into the tables that the game reads: one function for each folder of content/tables."""
import json
import math

from design import Design, make_waves, numbers, read, toughness

SPAWN = "wave no time enemy_id gate lane".split()
MAP_START = ("gold health time_show_button_next time_auto_next_wave rate_3_star rate_2_star min_bonus_gem "
             "max_bonus_gem tower_lock").split()
UNIT = ("id health move_speed attack_speed armor resistance min_damage max_damage min_ranged_damage max_ranged_damage "
        "attack_range crit_chance crit_damage regen_rate damage_type ranged_damage_type").split()
ENEMY = UNIT + "gold_drop life gem_drop chance_drop exp number_skill".split()
RALLY = "rally_range rally_range2".split()
TOWERS = {"archer": [], "barrack": RALLY + ["time_train_soldier", "soldier_id"], "mage": RALLY,
          "golem": ["damage_range"], "dragon": RALLY + ["time_train_soldier", "soldier_id"]}
ARENA = ("enemy_id pos_x pos_y pos_z health_increment damage_increment armor_increment resistance_increment "
         "move_speed_increment range_auto_attack").split()
HERO = ([column.replace("regen_rate", "regent_rate") for column in UNIT] + "exp_up_level time_revive move_speed_fast "
        "life_steal time_cooldown_regent_rate detect_range".split())
SKIN = ("id hero_id skin_id health damage armor magic_resistance attack_speed range crit_rate crit_damage health_regen "
        "life_steal movement_speed respawn_time skill_cooldown").split()
SHOOTS, FIGHTS = ("attack", "attack_speed", "attack", "attack_speed", "atk_range"), ("attack", "health", "attack_speed")
ENHANCED = {"archer": SHOOTS, "barrack": FIGHTS, "mage": SHOOTS, "golem": SHOOTS, "dragon": FIGHTS}

RUBY, LEVEL_UP, HERO_ITEM = 0, 4, 7                     # item types
GODS = 1000                                             # first enemy id of the gods and what they call
SUMMONED = 1                                            # the hero that only the power item brings
HERO_EVENTS = {13: 3008}                                # a newcomer wins Zivado with his medals
HERO_LEVELS, PROMOTION = 20, 0.03                       # a promotion step's part of a hero's stats at the last level
OWN_LOOK = 100                                          # row id of hero 0's own look; nobody sells it
GROWTH, ENDLESS, LOOP = 1.115, 60, 5                    # of a tournament: health from wave to wave; waves; that repeat
PACE, PAUSE = 0.6, 10                                   # its part of the time between enemies; seconds between waves
HERO_TRIAL, HERO_TRIAL_GROWTH = 0, 1.07                 # its table is the first of the tournament's, but lets a hero shine
ARENA_ROWS = {1: (-0.6,), 2: (0.3, -1.7), 3: (0.8, -0.6, -2)}   # where so many enemies stand above each other
TRIAL_GOLD = 2000
TOWER_UPGRADES = 125               # five trees of five places with five levels
SCRIPTED = {20: 17, 40: 39}        # bosses that the scripts of their maps bring; a spawn row would bring a second one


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


def toughen(design, row, spawns):
    for spawn in spawns:
        spawn["health_increment"] = round(100 * (toughness(design, row, spawn["wave"], spawn["enemy_id"]) - 1))


def maps():
    for level, name in (("normal", "maps"), ("hell", "challenge_maps")):       # nightmare plays the normal maps
        design = Design(level)
        for row in design.maps:
            spawns = map_rows(design, row)
            toughen(design, row, spawns)
            yield f"map/{name}/{row['id']}", SPAWN + ["health_increment"] + MAP_START, spawns
    gates = []
    for row in design.maps:
        if row["side_gate"] != "":
            wave = int(numbers(row["opens"])[int(row["side_gate"])])
            gates += [dict(map_id=row["id"], difficulty_type=level, wave_trigger=wave) for level in range(3)]
    yield "map/side_gate_data", "map_id difficulty_type wave_trigger".split(), gates
    rules = [row["challenge"].split("_") for row in design.maps[1:]]
    yield ("challenge/challenge_text_asset", "id map_id condition_type condition_value".split(),
           [dict(id=number, map_id=number, condition_type=kind, condition_value=value)
            for number, (kind, value) in enumerate(rules, 1)])


def arena_team(stage):
    """The enemies of a stage of the colosseum in their two rows, at so many times their health and damage."""
    def row(enemies, x):
        ids = [int(enemy) for enemy in numbers(enemies)]
        return [(enemy, x + (0.3 if y == ARENA_ROWS[1][0] else 0), y) for enemy, y in zip(ids, ARENA_ROWS[len(ids)])]
    return [dict(dict.fromkeys(ARENA, 0), enemy_id=enemy, pos_x=x, pos_y=y, pos_z=round(y / 10, 2), range_auto_attack=20,
                 health_increment=round(stage["health"] - 1, 2), damage_increment=round(stage["damage"] - 1, 2))
            for enemy, x, y in row(stage["front"], 3.3) + row(stage["back"], 5.3)]


def hero_at(design, hero, level):
    """A hero's row at a level."""
    base, growth = (row for row in design.heroes if row["id"] == hero)
    grows = "health armor resistance min_damage max_damage min_ranged_damage max_ranged_damage".split()
    return dict(base, **{column: base[column] + growth[column] * level for column in grows})


def other_modes():
    """Battles outside the campaign: the waves of its maps, in the tournament again and again, and the two arenas."""
    design = Design()
    for mode in read("modes.csv"):
        row = dict(design.maps[mode["map"]], tower_lock="")
        row["waves"] = mode["patterns"] or " ".join(row["waves"].split()[:mode["waves"]])
        row.update({column: mode[column] for column in ("cast", "gold", "first", "last") if mode[column] != ""})
        spawns, header = map_rows(design, row), SPAWN + MAP_START
        if mode["tough"]:
            row["tough"], header = mode["tough"], SPAWN + ["health_increment"] + MAP_START
            toughen(design, row, spawns)
        if mode["list"] == "tournament_maps":
            header = SPAWN + ["loop", "health_increment", "damage_increment"] + MAP_START[:4]
            growth = HERO_TRIAL_GROWTH if mode["index"] == HERO_TRIAL else GROWTH
            if mode["index"] != HERO_TRIAL:
                for spawn in spawns:
                    spawn["time"] = round(spawn["time"] * PACE, 2)
                spawns[0]["time_auto_next_wave"] = PAUSE
            first = spawns[-1]["wave"] + 1
            spawns += [dict(wave=wave, loop=first - LOOP + (wave - first) % LOOP) for wave in range(first, ENDLESS)]
            for spawn in spawns:
                health = mode["start"] * growth ** spawn["wave"]
                spawn.update(health_increment=round(100 * health - 100), damage_increment=round(100 * health ** 0.5 - 100))
        yield f"map/{mode['list']}/{mode['index']}", header, spawns

    for stage in read("colosseum.csv"):
        yield f"map/colosseum_maps/{stage['stage']}", ARENA, arena_team(stage)
    for god in range(5):
        yield f"map/trial_of_gods_maps/{god}", ["enemy_id", "gold"], [dict(enemy_id=GODS + god, gold=TRIAL_GOLD)]


def ladder(cell, steps, units=None):
    """The values of a column for each step: one value for all, the first and the last, or each. A letter behind them
    multiplies: "3 b" is three blows of the one who has the skill, "0.2 h" a fifth of its health."""
    *values, unit = cell.split() if cell[-1].isalpha() else (*cell.split(), None)
    values = [float(value) for value in values]
    if len(values) == 1:
        values *= steps
    elif len(values) == 2 < steps:
        values = [values[0] + (values[1] - values[0]) * step / (steps - 1) for step in range(steps)]
    if len(values) != steps:
        raise ValueError(f"{cell}: {steps} values wanted")
    if unit:
        values = [value * units[step][unit] for step, value in enumerate(values)]
        return [float(round(value)) if value >= 10 else round(value, 1) for value in values]
    return [round(value, 2) for value in values]


def skill_table(path, columns, steps):
    return path, list(columns), [{column: values[step] for column, values in columns.items()} for step in range(steps)]


def blow(row):
    """The average hit of a unit, without critical ones."""
    return max(row["min_damage"] + row["max_damage"], row["min_ranged_damage"] + row["max_ranged_damage"]) / 2


def grouped(rows, *keys):
    """The rows in groups of equal keys, in order."""
    groups = {}
    for row in rows:
        groups.setdefault(tuple(row[key] for key in keys), []).append(row)
    return groups.items()


# What a column of an enemy skill grows by on nightmare and hell; the others stay as they are.
HARDER = {"value": (1, 1.25, 1.5), "max_value": (1, 1.25, 1.5), "ratio": (1, 1.25, 1.5), "time": (1, 1.15, 1.3)}


def enemies():
    levels = [Design(level).enemies for level in ("normal", "nightmare", "hell")]
    skills = grouped(read("enemy_skills.csv"), "enemy", "skill")
    for level in levels:
        for number, row in level.items():
            row["number_skill"] = sum(enemy == number for (enemy, _), _ in skills)
    for name, rows in zip(("enemy", "enemy_hard", "enemy_challenge", "enemy_tournament"), levels + levels[:1]):
        yield f"enemy/{name}", ENEMY, [row for row in rows.values() if row["id"] < GODS]
    yield "enemy/enemy_god", ENEMY, [row for row in levels[0].values() if row["id"] >= GODS]
    for (enemy, skill), rows in skills:
        if enemy not in levels[0]:
            raise SystemExit(f"tools/balance/enemy_skills.csv: enemies.csv has no enemy {enemy}")
        units = [{"b": blow(level[enemy])} for level in levels]
        columns = {}
        for row in rows:
            column, cell = row["column"], str(row["value"])
            if column == "content":
                columns[column] = [cell] * 3
                continue
            columns[column] = ladder(cell, 3, units)
            if len(cell.split()) == 1:
                growth = HARDER.get(column if column in HARDER else column.rstrip("12"), (1, 1, 1))
                columns[column] = [round(value * by, 2) for value, by in zip(columns[column], growth)]
        yield skill_table(f"enemy/enemy_skills/enemy{enemy}_skill{skill}", columns, 3)


def towers():
    rows = read("towers.csv")
    for kind, (name, own) in enumerate(TOWERS.items()):
        header = UNIT + "level branch cost sell_cost".split() + own
        yield f"tower/{name}_tower", header, [dict(row, id=kind) for row in rows if row["type"] == kind]
    archer, soldier = Design().towers[0, 1, 0], dict(Design().towers[1, 2, 0])
    soldier.update(min_ranged_damage=soldier["min_damage"], max_ranged_damage=soldier["max_damage"])
    yield "support/support_archer", UNIT, [dict(archer, id=0)]
    yield "support/support_barrack", UNIT + ["time_train_soldier"], [dict(soldier, id=0)]
    finished = {f"{row['type']}_{row['level']}_{row['branch']}": row for row in rows}
    for (skill, tower), columns in grouped(read("tower_skills.csv"), "skill", "tower"):
        units = [{"b": blow(finished[tower])}] * 3
        yield skill_table(f"tower/skill_data/{skill}",
                          {row["column"]: ladder(str(row["value"]), 3, units) for row in columns}, 3)


def heroes():
    design = Design()
    rows = design.heroes
    skills = dict(grouped(read("hero_skills.csv"), "hero", "skill"))
    for base, growth in zip(rows[::2], rows[1::2]):
        hero = base["id"]
        yield f"hero/heroes/{hero}/hero_base", HERO, [base]
        yield f"hero/heroes/{hero}/hero_upgrade", HERO, [growth]

        bought = [hero_at(design, hero, level) for level in (1, 5, 10, 15, 20)]
        units = [{"b": blow(row), "h": row["health"]} for row in bought]
        for skill in range(4):
            if (hero, skill) in skills:
                columns = {row["column"]: ladder(str(row["value"]), 5, units) for row in skills[hero, skill]}
                yield skill_table(f"hero/heroes/{hero}/hero_skills/{skill}", columns, 5)
        if hero != SUMMONED:
            best = bought[-1]
            step = dict(health_increment=best["health"], armor_increment=best["armor"],
                        melee_atk_increment=(best["min_damage"] + best["max_damage"]) / 2,
                        ranged_atk_increment=(best["min_ranged_damage"] + best["max_ranged_damage"]) / 2,
                        resistance_increment=best["resistance"])
            step = {column: round(value * PROMOTION, 1) for column, value in step.items()}
            yield (f"hero/heroes/{hero}/hero_promote", ["level", "hero_piece_require", "ruby_require", *step],
                   [dict(step, level=n, hero_piece_require=5 + n, ruby_require=20 * n) for n in range(1, 21)])
    yield ("hero/hero_exp", "id quantity type price spent_type".split(),
           [dict(id=level, quantity=1, type=LEVEL_UP, price=10 * level, spent_type=RUBY)
            for level in range(HERO_LEVELS + 1)])
    yield ("hero/hero_unlock",
           "id quantity type price spent_type product_id purchase_price vip_point map_unlock_id "
           "exclusive_event_type".split(),
           [dict(id=row["id"], quantity=1, type=HERO_ITEM, price=row["price"] or 0, spent_type=RUBY,
                 product_id=f"hero{row['id']}" if row["price"] else "", purchase_price=dollars(row["price"] or 0),
                 vip_point=10 * math.ceil(dollars(row["price"] or 0)),
                 map_unlock_id=row["map_unlock_id"], exclusive_event_type=HERO_EVENTS.get(row["id"], 0))
            for row in rows[::2]])


def dollars(rubies):
    """The store's price for something that costs so many rubies."""
    return math.ceil(rubies / 125) - 0.01 if rubies else 0


def skins():
    """Every hero's own look and the skins that are sold, each worth 3 to 5 % of one stat of the hero at its best."""
    design, sold = Design(), read("skins.csv")
    looks, offers = [], []
    for base in design.heroes[::2]:
        if base["id"] == SUMMONED:
            continue
        best = hero_at(design, base["id"], HERO_LEVELS)
        best = dict(health=best["health"], armor=best["armor"], magic_resistance=best["resistance"], damage=blow(best))
        looks.append(dict(id=OWN_LOOK + base["id"], hero_id=base["id"], skin_id=0))
        for skin in (skin for skin in sold if skin["hero"] == base["id"]):
            number, part = sold.index(skin), 2.5 + skin["rarity"] * 0.625
            gain = best[skin["stat"]] * part / 100 if skin["stat"] in best else part
            looks.append({"id": number, "hero_id": skin["hero"], "skin_id": skin["skin"], skin["stat"]: round(gain, 1)})
            offers.append(dict(item_id=number, id=skin["skin"], quantity=1, type=skin["item_type"], price=dollars(600),
                               product_id=f"skin{number}", vip_point=10 * math.ceil(dollars(600)), is_lock="false",
                               exclusive_event_type=0, topaz_price=2500, skin_rarity=skin["rarity"]))
    yield "hero_skin/hero_skin_data", SKIN, looks
    yield "hero_skin/hero_skin_unlock", list(offers[0]), offers


def enhancements():
    """Ten levels for each tower and three for a whole type; the hammers are bronze, then silver, then gold.
    Bronze ones never lose their use."""
    header = "index level stats_gain value ratio".split()
    for kind, (name, stats) in enumerate(ENHANCED.items()):
        rows = []
        for level in range(1, 11):
            hammer = "bronze" if level < 4 else "silver" if level < 8 else "gold"
            rows.append({"index": level - 1, "level": level, "stats_gain": stats[(level - 1) % len(stats)], "value": 0,
                         "ratio": 1.5, "bronze": level // 2, "silver": 0, "gold": 0, hammer: 2 + level})
        for stage in range(6):
            yield f"enhance_tower/data_enhance_{name}/{stage}", header + ["bronze", "silver", "gold"], rows
        yield (f"enhance_tower/data_enhance_archer_master/{kind}", header,
               [dict(index=index, level=level, stats_gain=stats[0], value=0, ratio=ratio)
                for index, (level, ratio) in enumerate(((3, 1), (6, 2), (10, 3)))])


def runes():
    """Twenty levels, each as good as the last; a six-star rune pays the full price, a one-star rune a sixth of it."""
    rows = []
    for level in range(21):
        prices = [round(star / 6 * (20 + 5 * level)) for star in range(1, 7)]
        rows.append(dict(id=level, level=level, chance=(100, 80, 60, 40)[max(level - 1, 0) // 5],
                         gem_price="@".join(["0"] * 6), crystal_price="@".join(map(str, prices))))
    yield "rune/rune_enhance", list(rows[0]), rows


def expected_players():
    """What the forecast takes a player to bring to each map and difficulty, for the game's option --map and for the
    battles that measure the balance."""
    def player(level, upgrades, **more):
        return json.dumps(dict(more, heroLevel=int(level + 0.5), upgrades=round(upgrades / 100 * TOWER_UPGRADES)))
    maps = [player(row["hero_level"], row["upgrades"], heroes=[int(hero) for hero in numbers(row["heroes"])])
            for row in Design().maps]
    levels = [player(row["heroes"], row["upgrades"]) for row in read("difficulties.csv")]
    return '{"maps": [\n  ' + ",\n  ".join(maps) + '\n], "difficulties": [\n  ' + ",\n  ".join(levels) + "\n]}\n"


def all_tables():
    """Every table that is made here: path below content/tables and text."""
    return {f"{path}.csv": text(header, rows)
            for folder in (maps, other_modes, enemies, towers, heroes, skins, enhancements, runes)
            for path, header, rows in folder()} | {"../settings/expected_players.json": expected_players()}
