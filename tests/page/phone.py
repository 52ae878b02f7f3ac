"""A phone with a real browser that plays the page: touches go through the browser, things are found by their names."""
import base64
import contextlib
import os
import re
import signal
import socket
import subprocess
import tempfile
import time
import urllib.request
from pathlib import Path

from selenium import webdriver
from selenium.webdriver.common.action_chains import ActionChains
from selenium.webdriver.common.actions import interaction
from selenium.webdriver.common.actions.action_builder import ActionBuilder
from selenium.webdriver.common.actions.pointer_input import PointerInput

ROOT = Path(__file__).resolve().parent.parent.parent
PATIENCE = 600  # seconds; other tests may take all of the machine meanwhile
CHROMIUM = """--headless --use-angle=swiftshader --enable-unsafe-swiftshader --disable-quic --no-first-run
    --disable-background-networking --disable-component-update --disable-sync""".split()


class Server:
    """The page's own server, at a port of its own. Without `world`, each plays by himself."""

    def __init__(self, folder=ROOT / "build/phone", world=None):
        with socket.socket() as free:
            free.bind(("127.0.0.1", 0))
            self.port = free.getsockname()[1]
        self.link = f"http://127.0.0.1:{self.port}/"
        self.served = [folder, str(self.port)] + ([world] if world else [])
        self.start()

    def start(self):
        self.process = subprocess.Popen([ROOT / "build/release/server", *self.served])
        for _ in range(100):
            with contextlib.suppress(OSError), socket.create_connection(("127.0.0.1", self.port)):
                return
            time.sleep(0.05)

    def stop(self):
        self.process.terminate()
        self.process.wait()


class Phone:
    def __init__(self, link, size=(844, 390), profile=None, engine="chromium", pictures=None, fineness=2):
        self.link, self.size, self.pictures, self.fineness = link, size, pictures, fineness
        self.profile = profile or tempfile.mkdtemp(prefix="phone_")
        self.engine = getattr(self, engine)
        self.open()
        self.finger = PointerInput(interaction.POINTER_TOUCH, "finger")

    def open(self):
        self.driver = self.engine()
        self.driver.set_script_timeout(300)  # on a machine that has much else to do

    def open_again(self):
        """Closes the browser before. That of WebKit's driver would forget everything, so there only the page goes."""
        if self.driver.name == "chrome":
            self.close()
            self.open()
        else:
            self.driver.get("about:blank")

    def chromium(self):
        options = webdriver.ChromeOptions()
        for flag in [*CHROMIUM, f"--user-data-dir={self.profile}"] + (["--no-sandbox"] if os.geteuid() == 0 else []):
            options.add_argument(flag)
        metrics = {"width": self.size[0], "height": self.size[1], "pixelRatio": self.fineness, "touch": True}
        options.add_experimental_option("mobileEmulation", {"deviceMetrics": metrics})
        options.set_capability("goog:loggingPrefs", {"browser": "ALL"})
        driver = webdriver.Chrome(options=options)
        if self.size[0] > 2 * self.size[1]:  # a long one has a camera hole and a home bar
            driver.execute_cdp_cmd("Emulation.setSafeAreaInsetsOverride", {"insets": {"left": 44, "right": 44, "bottom": 21}})
        return driver

    def webkit(self):
        options = webdriver.WebKitGTKOptions()
        options.binary_location = next(map(str, Path("/usr/lib").glob("*/webkit2gtk-4.1/MiniBrowser")))
        options.add_argument("--automation")
        driver = webdriver.WebKitGTK(options=options, executable_path="WebKitWebDriver")
        driver.set_window_size(*self.size)
        inside = driver.execute_script("return [innerWidth, innerHeight]")
        driver.set_window_size(*(2 * whole - page for whole, page in zip(self.size, inside)))
        return driver

    def do(self, script, *values):
        return self.driver.execute_script(script, *values)

    def look(self, name):
        """Where it is touched and what it says; none while it cannot be touched."""
        x, y, text = self.see(name)
        if not x:
            return None
        top = self.do("return Module.canvas.getBoundingClientRect().top")  # a keyboard moves it up
        return x * self.size[0], y * self.size[1] + top, text

    def see(self, name):
        """The same for what only shows; its text is none when it does not."""
        seen = self.do("return document.body.className === 'plays' && Module.ccall('Look', 'string', ['string'], [arguments[0]])", name)
        if not seen or seen.startswith("- it does not show"):
            return 0, 0, None
        place, _, text = seen.partition("\n")
        x, y = map(float, place.split()) if not place.startswith("-") else (0, 0)
        return x, y, text

    def until(self, name, seconds=30):
        end = time.time() + seconds
        while time.time() < end:
            if seen := self.look(name):
                return seen
            time.sleep(0.1)
        self.shot("fault.png")
        raise AssertionError(f"{name} does not come within {seconds} s")

    def touch_at(self, x, y):
        actions = ActionBuilder(self.driver, mouse=self.finger)
        actions.pointer_action.move_to_location(int(x), int(y)).pointer_down().pause(0.05).pointer_up()
        actions.perform()

    def touch(self, name, seconds=30):
        x, y, _ = self.until(name, seconds)
        self.touch_at(x, y)

    def touch_away(self, name):
        """Touches what goes by that. A busy machine may miss a touch."""
        self.until(name, 120)
        while place := self.look(name):
            self.touch_at(*place[:2])
            self.answer()

    def enter(self):
        """From the title into the game."""
        self.touch_away("touch_to_play")

    def answer(self):
        """Lets the game answer a touch: it takes half a second, and more on a busy machine, where the game's own time passes
        more slowly. No longer: a notice would be gone."""
        self.driver.execute_async_script("""const done = arguments[0];
            let left = 500, last = 0;
            const count = (now) => {
                left -= Math.min(now - (last || now), 200);
                last = now;
                left < 0 ? done() : requestAnimationFrame(count);
            };
            requestAnimationFrame(count);""")

    def hurry(self, times):
        """From now on the game's clock runs so many times as fast."""
        self.do("""window.clock ??= { real: performance.now.bind(performance) };
            const at = performance.now(), from = clock.real(), times = arguments[0];
            performance.now = () => at + (clock.real() - from) * times;""", times)

    def play(self, lines):
        """Steps of a scripted play, as far as a player could take them; src/engine/play/play.h tells what they mean."""
        last = lambda: None
        for line in lines:
            step, _, rest = line.partition("#")[0].strip().partition(" ")
            words = rest.split()
            if not step:
                continue
            again, last = last, lambda: None
            if step == "tap":
                self.touch(words[0], PATIENCE)
                self.answer()
                last = lambda name=words[0]: (place := self.look(name)) and self.touch_at(*place[:2])
            elif step == "until" and words[0] == "not":
                self.wait_for(lambda: self.see(words[1])[2] is None, line, again)
            elif step == "until":
                seconds = float(words[1]) if len(words) > 1 else 60
                self.hurry(8 if seconds > 60 else 1)  # it fights by itself
                self.wait_for(lambda: self.see(words[0])[2] is not None, line, again, max(2 * seconds, PATIENCE))
                self.hurry(1)
            elif step == "wait":
                time.sleep(float(words[0]))
            elif step == "back":
                self.driver.back()
                self.answer()
                last = self.driver.back
            elif step == "type":
                field = self.driver.switch_to.active_element
                assert field.rect["y"] + field.rect["height"] < 0.45 * self.size[1], "a keyboard would cover what he writes"
                field.send_keys(rest)
            elif step == "shot":
                self.answer()  # the screen may just be opening
                while self.do("return document.getElementById('wait').className === 'shows'"):  # for its pictures
                    self.answer()
                self.shot(self.pictures / f"{self.size[0]}_{words[0]}")
            elif step == "expect" and words[0] != "sound":
                self.expect(words, rest)
            elif step not in ("expect", "options"):
                raise ValueError(f"no player does this: {line}")

    def wait_for(self, holds, line, again, seconds=PATIENCE):
        """What he has just done, he does again now and then: a busy machine may miss a touch."""
        begun = tried = time.time()
        while not holds():
            assert time.time() < begun + seconds, f"{line}: this does not come"
            if time.time() > tried + 10:
                again()
                tried = time.time()
            time.sleep(0.1)

    def expect(self, words, rest):
        if words[0] == "not":
            assert self.see(words[1])[2] is None, rest
            return
        text = self.see(words[0])[2]
        assert text is not None, f"{rest}: it does not show"
        if len(words) == 3 and words[1] in "<>":
            number = int(re.search(r"\d+", text)[0])
            assert (number < int(words[2])) == (words[1] == "<"), f"{rest}: {text}"
        elif len(words) > 1:
            assert text == rest.partition(" ")[2], f"{rest}: {text}"

    def start(self, *options, record=None):
        """Comes by the link; `options` are the program's. What lies in the folder `record` is his from then on."""
        if not options and not record:
            self.driver.get(self.link)
            return
        files = {file.name: base64.b64encode(file.read_bytes()).decode() for file in Path(record).iterdir()} if record else {}
        # The page waits for a touch: however busy the machine is, it begins when it has been given everything. It has no
        # word for that, and before it comes a picture: a browser keeps 10 MB for the first letters that a page shows.
        with urllib.request.urlopen(self.link) as page:
            self.driver.get(self.link + re.search(r"files/\w+\.png", page.read().decode())[0])
        self.do("sessionStorage.setItem('rests', 'silently')")
        self.driver.get(self.link)
        self.do("""const [options, files] = arguments;
            Module.arguments.push(...options);
            Module.onRuntimeInitialized = () => {
                for (const name in files) FS.writeFile('/record/' + name, Uint8Array.from(atob(files[name]), (c) => c.charCodeAt()));
            }""", options, files)
        while self.do("return document.body.className === 'asks'"):
            self.touch_at(self.size[0] / 2, self.size[1] / 2)
            time.sleep(0.2)

    def fetched(self):
        """The bytes that had come over the line when the title stood there."""
        return self.do("""const [title] = performance.getEntriesByName('title');
            const before = performance.getEntries().filter((entry) => entry.responseEnd <= title.startTime);
            return before.reduce((sum, { transferSize }) => sum + transferSize, 0)""")

    def processes(self):
        """The browser's own, below its driver."""
        found = [Path("/proc", str(self.driver.service.process.pid))]
        for process in found:
            with contextlib.suppress(OSError):
                for thread in (process / "task").iterdir():
                    found += [Path("/proc", child) for child in (thread / "children").read_text().split()]
        return found

    def page(self):
        """The page's own process."""
        return max(self.processes(), key=held)

    def memory(self):
        """What the page's process holds and no other does, in MB."""
        return held(self.page()) >> 10

    def spent(self):
        """The seconds of a processor that the page's first thread, in which the game runs, has taken by now."""
        page = self.page()
        user, system = (page / "task" / page.name / "stat").read_text().rpartition(")")[2].split()[11:13]
        return (int(user) + int(system)) / os.sysconf("SC_CLK_TCK")

    def shot(self, file):
        self.driver.save_screenshot(str(file))

    def kill(self):
        """As a battery that is taken out."""
        for process in self.processes()[1:]:
            with contextlib.suppress(OSError):
                os.kill(int(process.name), signal.SIGKILL)
        self.driver.service.stop()

    def close(self):
        self.driver.quit()

    def log(self):
        """What has gone wrong since the last time."""
        return [entry["message"] for entry in self.driver.get_log("browser") if "Ignored attempt" not in entry["message"]]


def record_id(phone):
    return phone.do("""const text = (name) => new TextDecoder('latin1').decode(FS.readFile('/record/' + name));
        const files = FS.readdir('/record').filter((name) => /^player.db(-wal)?$/.test(name));
        return files.map(text).join('').match(/record_id.{8}([0-9a-f]{16})/)[1]""")


def held(process):
    """By this process alone, in KB; of a page it is the most, since all others are the browser's."""
    with contextlib.suppress(OSError):
        parts = re.findall(r"Private_\w+: +(\d+)", (process / "smaps_rollup").read_text())
        if b"--type=renderer" in (line := (process / "cmdline").read_bytes()) or b"WebKitWebProcess" in line:
            return sum(map(int, parts))
    return 0
