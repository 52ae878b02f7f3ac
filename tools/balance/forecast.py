"""Plays every campaign map on a line and says who wins: enemies walk towards the gate, towers stand beside the road,
soldiers and heroes stop whom they meet, gold is spent as soon as it is there. guide.md says what it leaves out."""
import math
from types import SimpleNamespace

from design import make_waves, numbers, toughness

STEP = 0.5             # seconds of one step of the forecast
TO_ROAD = 1.5          # distance from a tower to the road
UNSEEN = 2.0           # first stretch of a road, on which nothing can be hit
GOLD_A_SECOND = 3      # for calling a wave early, fixed in the game
HERO_SKILLS = 2.0      # what a hero's skills add to its blows
UPGRADES = 1.9         # what all upgrades add to a tower, as played: they multiply with one another
SKILL_PRICE, SKILL_GAIN, SKILL_LEVELS = 60, 0.12, 6   # skills of a finished tower: price and gain of one level
WASTE = 0.85           # what is left of a tower's damage after misses and blows on the dying
FORM = 0.16            # how much one player's battles differ from one another

# aim: good places and right kinds of towers; heroes: how well they are led; upgrades, level: share of what a free
# player owns on that map; idle: share of the gold that lies about; call: share of the countdown that is called early
TRAITS = ("aim", "heroes", "upgrades", "level", "idle", "call", "towers")
PLAYERS = {who: SimpleNamespace(**dict(zip(TRAITS, traits))) for who, *traits in (
    ("weak", 0.85, 0.7, 0.7, 0.85, 0.15, 0.0, "AABAAMABAGAAMB"),
    ("sensible", 1.0, 1.0, 1.0, 1.0, 0.08, 0.3, "ABMAGAMBAGMAAM"),
    ("strong", 1.12, 1.3, 1.15, 1.05, 0.0, 0.4, "ABMGAMAGBMAGAM"),
    ("bare", 1.0, 1.0, 0.0, 0.8, 0.08, 0.3, "ABMAGAMBAGMAAM"),          # the sensible one without upgrades
)}


class Blocker:
    """A soldier at its flag, or a hero (spot None), who goes to the foremost enemy."""
    def __init__(self, spot, gate, health, damage, armor, away):
        self.spot, self.gate, self.full, self.health = spot, gate, health, health
        self.damage, self.armor, self.away, self.back, self.foe = damage, armor, away, 0, None


def average(row, ranged):
    low, high = ("min_ranged_damage", "max_ranged_damage") if ranged else ("min_damage", "max_damage")
    return (row[low] + row[high]) / 2 / row["attack_speed"] * (1 + row["crit_chance"] * row["crit_damage"] / 1e4)


def against(foe, magic):
    return 100 / (100 + max(foe.kind["resistance" if magic else "armor"], 0))


class Battle:
    def __init__(self, design, row, who, strength=1.0):
        self.design, self.row, self.p = design, row, PLAYERS[who]
        self.roads, self.strength = numbers(row["road"]), strength
        self.common = row["common"] * min(self.roads)          # length of the road that all gates share
        self.gold, self.lives, self.time = row["gold"], row["health"], 0.0
        self.foes, self.towers, self.blockers, self.earned = [], [], [], 0
        self.bonus = 1 + UPGRADES * (row["upgrades"] + design.level["upgrades"]) / 100 * self.p.upgrades
        self.locked = {tuple(int(n) for n in lock.split("_")) for lock in str(row["tower_lock"]).split("@") if lock}
        level = min(20, (row["hero_level"] + design.level["heroes"]) * self.p.level)
        for hero in numbers(row["heroes"]):
            base, growth = [h for h in design.heroes if h["id"] == hero]
            now = {key: base[key] + growth[key] * level if isinstance(base[key], (int, float)) else base[key]
                   for key in base if key not in ("name", "row", "role", "price", "map_unlock_id", "status")}
            damage = max(average(now, True), average(now, False)) * HERO_SKILLS * self.p.heroes * self.bonus ** 0.5
            self.blockers.append(Blocker(None, None, now["health"] * self.p.heroes, damage, now["armor"], 18))

    def place(self, number):
        """Where the n-th tower stands: the middle of the common road first, then outwards."""
        reach = max(self.common, 0.5 * min(self.roads))
        order = (0.5, 0.32, 0.68, 0.18, 0.84, 0.42, 0.6, 0.25, 0.76, 0.1, 0.94, 0.37, 0.55, 0.88)
        at = reach * order[number % len(order)]
        return at, None if at <= self.common or len(self.roads) == 1 else number % len(self.roads)

    def offer(self):
        """What to buy next: a tower on a free point, else the cheapest level or skill. Price, tower, its new row."""
        if len(self.towers) < self.row["points"]:
            kind = "ABMG".index(self.p.towers[len(self.towers) % len(self.p.towers)])
            new = self.design.towers[0 if (kind, 0, 0) in self.locked else kind, 0, 0]
            return new["cost"], None, new
        offers = [(math.inf, None, None)]
        for tower in self.towers:
            upper = tower.row["type"], tower.row["level"] + 1, 0
            if upper in self.design.towers and upper not in self.locked:
                offers.append((self.design.towers[upper]["cost"], tower, self.design.towers[upper]))
            elif tower.row["level"] == 3 and tower.skills < SKILL_LEVELS:
                offers.append((SKILL_PRICE, tower, None))
        return min(offers, key=lambda offer: offer[0])

    def spend(self):
        while True:
            price, tower, new = self.offer()
            if self.gold < price / (1 - self.p.idle):
                return
            self.gold -= price
            if not new:
                tower.skills += 1
                continue
            if not tower:
                at, gate = self.place(len(self.towers))
                tower = SimpleNamespace(at=at, gate=gate, skills=0)
                self.towers.append(tower)
            tower.row = new
            if new["type"] == 1:
                for old in [b for b in self.blockers if b.spot == tower.at]:
                    self.blockers.remove(old)
                    if old.foe:
                        old.foe.held = None
                health, damage = new["health"] * self.bonus ** 0.5, average(new, False) * self.bonus
                self.blockers += [Blocker(tower.at, tower.gate, health, damage, new["armor"], 13) for _ in range(3)]

    def power(self, tower):
        gain = WASTE * self.bonus * self.p.aim * (1 + SKILL_GAIN * tower.skills)
        return average(tower.row, True) * gain

    def shoot(self):
        for tower in self.towers:
            row = tower.row
            if row["type"] == 1:
                continue
            half = math.sqrt(row["attack_range"] ** 2 - TO_ROAD ** 2) * self.row["bends"]
            ground = row["type"] == 3
            seen = [f for f in self.foes if f.health > 0 and abs(f.left - tower.at) < half and f.left < f.road - UNSEEN
                    and (tower.gate is None or tower.gate == f.gate) and not (ground and f.kind["flies"])]
            if not seen:
                continue
            aim = min(seen, key=lambda f: f.left)
            hit = [f for f in seen if abs(f.left - aim.left) < row["damage_range"]][:6] if ground else [aim]
            for foe in hit:
                foe.health -= self.power(tower) * STEP * against(foe, row["ranged_damage_type"])

    def block(self):
        for b in self.blockers:
            if self.time < b.back:
                continue
            if b.foe and (b.foe.health <= 0 or b.foe.left <= 0):
                b.foe = None
            if not b.foe:
                free = [f for f in self.foes if f.health > 0 and not f.kind["flies"] and not f.held and (
                    f.left < 0.7 * f.road if b.spot is None else
                    abs(f.left - b.spot) < 0.9 and (b.gate is None or b.gate == f.gate))]
                if not free:
                    b.health = min(b.full, b.health + b.full * 0.04 * STEP)
                    continue
                b.foe = min(free, key=lambda f: f.left)
                b.foe.held = b
            foe = b.foe
            foe.health -= b.damage * STEP * against(foe, False)
            b.health -= max(average(foe.kind, False), average(foe.kind, True)) * STEP * 100 / (100 + b.armor)
            if b.health <= 0:
                b.back, b.health, b.foe, foe.held = self.time + b.away, b.full, None, None

    def run(self, waves, log=None):
        """Plays all waves; answers the lives that are left."""
        queue, number, starts = [], 0, 0.0
        self.spend()
        while 0 < self.lives and self.time < 3000 and (queue or self.foes or number < len(waves)):
            if number < len(waves) and self.time >= starts:
                queue += [(self.time + at, (number, enemy, gate)) for at, enemy, gate in waves[number]]
                pause = self.row["time_auto_next_wave"]
                starts = self.time + waves[number][-1][0] + pause * (1 - self.p.call)
                early = pause * self.p.call * GOLD_A_SECOND if number else 0
                self.gold, self.earned, number = self.gold + early, self.earned + early, number + 1
                if log is not None:
                    health = sum(self.health(number - 1, spawn[1]) for spawn in waves[number - 1])
                    damage = sum(self.power(t) for t in self.towers if t.row["type"] != 1)
                    log.append((number, self.time, len(waves[number - 1]), health, self.earned, damage, self.lives))
            for due, (wave, enemy, gate) in [entry for entry in queue if entry[0] <= self.time]:
                road = self.roads[min(gate, len(self.roads) - 1)]
                self.foes.append(SimpleNamespace(kind=self.design.enemies[enemy], health=self.health(wave, enemy),
                                                 held=None, left=road, road=road, gate=gate))
            queue = [entry for entry in queue if entry[0] > self.time]
            for foe in self.foes:
                if not foe.held:
                    foe.left -= foe.kind["move_speed"] * STEP
            self.shoot()
            self.block()
            for foe in self.foes:
                if foe.health <= 0:
                    self.gold += foe.kind["gold_drop"]
                    self.earned += foe.kind["gold_drop"]
                elif foe.left <= 0:
                    self.lives -= foe.kind["life"]
            self.foes = [foe for foe in self.foes if foe.health > 0 and foe.left > 0]
            self.spend()
            self.time += STEP
        return max(self.lives, 0)

    def health(self, wave, enemy):
        """An enemy's health in this battle: the table (and its second life), raised by map, wave and a fixed share."""
        kind = self.design.enemies[enemy]
        extra = self.row["id"] / 40 + (2 if kind["boss"] else 1) if self.row["id"] else 0
        return kind["health"] * (1 + kind["again"]) * (1 + extra) * self.strength * toughness(
            self.design, self.row, wave, enemy)


def margin(design, row, who, waves=None):
    """How many times as healthy the enemies could be before this player loses."""
    waves, low, high = waves or make_waves(design, row), 0.2, 4.0
    for _ in range(7):
        middle = math.sqrt(low * high)
        low, high = (middle, high) if Battle(design, row, who, middle).run(waves) else (low, middle)
    return math.sqrt(low * high)


def forecast(design, row):
    """One line for one map."""
    waves = make_waves(design, row)
    battle = Battle(design, row, "sensible")
    lives = battle.run(waves)
    health = sum(battle.health(number, spawn[1]) for number, wave in enumerate(waves) for spawn in wave)
    margins = [margin(design, row, who, waves) for who in PLAYERS]
    lost = 50 * math.erfc(math.log(margins[1]) / FORM / math.sqrt(2))
    stars = 0 if not lives else 3 if lives >= row["rate_3_star"] else 2 if lives >= row["rate_2_star"] else 1
    return "{:3} {:24}{:5}{:6}{:7.1f}{:8}{:7.0f}k   {:6.2f}{:10.2f}{:8.2f}{:6.2f}{:7.0f}%{:6}".format(
        row["id"], row["name"], len(waves), sum(map(len, waves)), battle.time / 60, round(row["gold"] + battle.earned),
        health / 1000, *margins, lost, stars)


def show_map(design, row):
    """One map wave by wave: what arrives, and what the gold earned so far has bought against it."""
    waves, names, logs = make_waves(design, row), row["waves"].split(), []
    for who in list(PLAYERS)[:3]:
        logs.append([])
        Battle(design, row, who).run(waves, logs[-1])
    print(f"\n{row['id']} {row['name']}: gold earned, damage a second that it bought, lives, for three players")
    print("wave             at s  enemies  health  a second        weak             sensible            strong")
    for number, wave in enumerate(waves):
        entries = [log[number] if number < len(log) else None for log in logs]
        first = next((entry for entry in entries if entry), None)
        if first:
            length = wave[-1][0] + row["time_auto_next_wave"]
            print(f"{number:3} {names[number]:10}{first[1]:7.0f}{first[2]:9}{first[3]:8.0f}{first[3] / length:10.0f}",
                  *("  |{:6.0f}{:6.0f}{:4}".format(*entry[4:]) if entry else f"  |{'lost':>16}" for entry in entries))


def tune(design, row):
    """The strengths of the first and the last wave that bring a sensible player closest to "aim"."""
    def miss(scale, tilt):
        tried = dict(row, first=round(row["first"] * scale / tilt), last=round(row["last"] * scale))
        far = abs(math.log(margin(design, tried, "sensible") / row["aim"]))
        return far + 0.05 * abs(math.log(scale)) + 0.05 * abs(math.log(tilt)), tried["first"], tried["last"]
    return min(miss(scale, tilt) for scale in (0.8, 0.9, 1, 1.1, 1.25) for tilt in (0.8, 1, 1.25))[1:]


