"""The network that a phone has for itself, with one line to this machine. It takes root's rights."""
import ctypes
import fcntl
import os
import queue
import struct
import subprocess
import threading
import time
from concurrent.futures import ThreadPoolExecutor

CLONE_NEWNET = 0x40000000
TUNSETIFF, IFF_TUN, IFF_NO_PI = 0x400454CA, 0x0001, 0x1000


class Network:
    """While it is `bad`, an answer takes 0.3 s, and for two of every eight seconds nothing arrives: no end hears why."""

    count = 0

    def __init__(self):
        Network.count += 1
        self.machine, own = (f"10.97.{Network.count}.{end}" for end in (1, 2))
        self.bad = False
        self.thread = ThreadPoolExecutor(1)
        near = open_end(self.machine, own)
        far = self.run(lambda: enter() or open_end(own, self.machine)).result()
        for source, target in (near, far), (far, near):
            under_way = queue.SimpleQueue()
            threading.Thread(target=self.take, args=(source, under_way), daemon=True).start()
            threading.Thread(target=self.bring, args=(under_way, target), daemon=True).start()

    def run(self, work, *values):
        """Whatever the work opens or starts is in this network."""
        return self.thread.submit(work, *values)

    def take(self, source, under_way):
        while packet := os.read(source, 1 << 16):
            if not (self.bad and time.time() % 8 < 2):
                under_way.put((time.time() + (0.15 if self.bad else 0), packet))

    def bring(self, under_way, target):
        while True:
            due, packet = under_way.get()
            time.sleep(max(due - time.time(), 0))
            os.write(target, packet)


def enter():
    """The thread that calls this has a network of its own from now on."""
    libc = ctypes.CDLL(None, use_errno=True)
    if libc.unshare(CLONE_NEWNET):
        raise OSError(ctypes.get_errno(), "a network of its own takes root's rights")
    subprocess.run(["ip", "link", "set", "lo", "up"], check=True)


def open_end(here, there):
    """One end of a line; what is read from it has been sent to the address `there`."""
    end = os.open("/dev/net/tun", os.O_RDWR)
    name = fcntl.ioctl(end, TUNSETIFF, struct.pack("16sH22x", b"", IFF_TUN | IFF_NO_PI))[:16].rstrip(b"\0").decode()
    subprocess.run(["ip", "address", "add", here, "peer", there, "dev", name], check=True)
    subprocess.run(["ip", "link", "set", name, "up", "mtu", "9000"], check=True)
    return end
