"""The design in numbers: the CSV files of this folder, the enemies of each difficulty and the waves of each map."""
import csv
import math
import os

HERE = os.path.dirname(os.path.abspath(__file__))
ROLES = ("main", "shot", "fast", "tank", "help", "air", "boss")
LONGEST_GROUP = 20     # seconds: who would come later closes up
HEELS = 1.15           # seconds between two enemies, whatever their groups; less behind one of a denser group
SQUAD = 3              # so many of a group may shoot
HERD = 32              # so many strike


def read(name):
    """The rows of a table in this folder, numbers as numbers."""
    def value(text):
        for kind in (int, float):
            try:
                return text if "_" in text else kind(text)
            except ValueError:
                pass
        return text
    with open(os.path.join(HERE, name), newline="", encoding="utf-8") as file:
        return [{key: value(cell) for key, cell in row.items()} for row in csv.DictReader(file)]


def save(name, rows):
    """Writes a table of this folder back."""
    with open(os.path.join(HERE, name), "w", newline="", encoding="utf-8") as file:
        table = csv.DictWriter(file, list(rows[0]), lineterminator="\n")
        table.writeheader()
        table.writerows(rows)


def numbers(cell):
    return [float(part) for part in str(cell).split()]


class Design:
    def __init__(self, level="normal"):
        self.level = next(row for row in read("difficulties.csv") if row["name"] == level)
        self.normal = {row["id"]: row for row in read("enemies.csv")}
        self.enemies = {key: harder(row, self.level) for key, row in self.normal.items()}
        self.towers = {(row["type"], row["level"], row["branch"]): row for row in read("towers.csv")}
        self.heroes = read("heroes.csv")
        self.maps = read("maps.csv")
        if level == "hell":
            self.maps = [dict(row, tower_lock="") for row in self.maps]
        self.groups = {}
        for line, row in enumerate(read("waves.csv"), 2):
            if row["role"] not in ROLES and row["role"] not in self.normal:
                raise SystemExit(f"tools/balance/waves.csv:{line}: {row['role']} is neither a role nor the id of an enemy")
            self.groups.setdefault(row["wave"], []).append(row)


def harder(enemy, level):
    """An enemy's row on a difficulty. Enemies of the first maps gain most, as they have the most to catch up."""
    row = dict(enemy)
    row["health"] = round(row["health"] * (1 + (level["health"] - 1) / (1 + row["first_map"] / 12)))
    row["exp"] = round(row["exp"] * level["exp"])
    for column in ("min_damage", "max_damage", "min_ranged_damage", "max_ranged_damage"):
        row[column] = round(row[column] * level["damage"])
    for column in ("armor", "resistance"):
        row[column] += level["defence"]
    return row


# ---- waves -----------------------------------------------------------------------------------------------------

def threat(enemy):
    """What an enemy takes from a wave's budget: its health, more when it is armoured, fast or in the air."""
    defence = 1 + (enemy["armor"] + enemy["resistance"]) / 200
    return enemy["health"] * defence * math.sqrt(max(enemy["move_speed"], 0.3) / 0.7) * (1.25 if enemy["flies"] else 1)


def shoots(enemy):
    """Whoever shoots stops where he first sees one of ours: a herd of them would stand on one spot."""
    return enemy["min_ranged_damage"] > 0 and not enemy["boss"]


def toughness(design, row, wave, enemy):
    """How many times as healthy an enemy of that wave is: as its table says at first, "tough" from the middle on.
    A boss is left as he is: more health would only make the wait for his fall longer."""
    if design.normal[enemy]["boss"]:
        return 1
    if row["id"] == 0:
        return row["tough"] * (1 + wave / 2)    # they have to get past towers at their full strength
    return 1 + (row["tough"] - 1) * min(2 * wave / (len(row["waves"].split()) - 1), 1)


def in_a_row(spawns):
    """Who would tread on the heels of the one before him comes later."""
    row, free = [], 0
    for at, enemy, gate, room in sorted(spawns, key=lambda spawn: spawn[0]):
        row.append((max(at, free), enemy, gate))
        free = row[-1][0] + room
    return row


def make_waves(design, row):
    """The spawns of a map: for each wave a list of (seconds since the wave began, enemy id, gate)."""
    cast = {part.split(":")[0]: [int(i) for i in part.split(":")[1].split("/")] for part in row["cast"].split()}
    for role, kinds in cast.items():
        if role not in ROLES or any(kind not in design.normal for kind in kinds):
            raise SystemExit(f"tools/balance/maps.csv: map {row['id']}: {role} is no role, or enemies.csv lacks one of {kinds}")
    if any(shoots(design.normal[kind]) for kind in cast["main"]):
        raise SystemExit(f"tools/balance: map {row['id']}: a column is made of those who strike, not of {cast['main']}")
    opens, names = numbers(row["opens"]), row["waves"].split()
    waves = []
    for number, name in enumerate(names):
        progress = number / max(len(names) - 1, 1)
        budget = row["first"] * (row["last"] / row["first"]) ** progress
        gates = [gate for gate, wave in enumerate(opens) if wave <= number]
        spawns = []

        def choose(role):
            kinds = [role] if isinstance(role, int) else cast.get(role, cast["main"])
            return design.normal[kinds[min(int(progress * len(kinds)), len(kinds) - 1)]]

        def send(enemy, group, strength, most):
            count = min(max(round(strength / threat(enemy)), 1), most)
            gap = min(group["gap"], LONGEST_GROUP / count)
            for k in range(count):
                gate = {"first": gates[0], "last": gates[-1], "turn": gates[number % len(gates)]}.get(
                    group["gate"], gates[k % len(gates)])
                spawns.append((group["start"] + k * gap, enemy["id"], gate, min(gap, HEELS)))
            return strength - count * threat(enemy)

        for group in design.groups[name]:
            enemy = choose(group["role"])
            most = 1 if group["role"] == "boss" or enemy["boss"] else SQUAD if shoots(enemy) else HERD
            rest = send(enemy, group, budget * group["share"], most)
            if most == SQUAD and rest > threat(choose("main")) / 2:    # the strength of the others is the column's
                send(choose("main"), group, rest, HERD)
        waves.append(in_a_row(spawns))
    return waves
