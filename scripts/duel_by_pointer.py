"""The hand of duel-by-pointer.sh: moves and presses the display's pointer, and reads in the game's log what it has done."""
import ctypes
import sys
import time

LONGEST = 600
x11, test = ctypes.CDLL("libX11.so.6"), ctypes.CDLL("libXtst.so.6")
x11.XOpenDisplay.restype = ctypes.c_void_p
x11.XDefaultRootWindow.argtypes = [ctypes.c_void_p]
x11.XDefaultRootWindow.restype = ctypes.c_ulong
display = ctypes.c_void_p(x11.XOpenDisplay(None))
root = ctypes.c_ulong(x11.XDefaultRootWindow(display))
end = time.time() + LONGEST


def window():
    """Left, top, width and height of the game's window."""
    ignored, children, count = ctypes.c_ulong(), ctypes.POINTER(ctypes.c_ulong)(), ctypes.c_uint()
    x11.XQueryTree(display, root, ctypes.byref(ignored), ctypes.byref(ignored), ctypes.byref(children), ctypes.byref(count))
    for i in range(count.value):
        box = [ctypes.c_int() for _ in range(6)]
        x11.XGetGeometry(display, ctypes.c_ulong(children[i]), ctypes.byref(ignored), *map(ctypes.byref, box))
        if box[2].value > 200:
            return [number.value for number in box[:4]]
    sys.exit("The game has no window")


def move(x, y):
    left, top, width, height = window()
    test.XTestFakeMotionEvent(display, -1, int(left + x * width), int(top + y * height), 0)
    x11.XFlush(display)
    time.sleep(0.05)


def button(down):
    test.XTestFakeButtonEvent(display, 1, down, 0)
    x11.XFlush(display)
    time.sleep(0.1)


def click(x, y):
    move(x, y)
    button(1)
    button(0)
    time.sleep(0.9)


def drag(x, y, to_x, to_y):
    move(x, y)
    button(1)
    for i in range(1, 16):
        move(x + (to_x - x) * i / 15, y + (to_y - y) * i / 15)
    button(0)
    time.sleep(0.9)


def seen(text):
    with open(sys.argv[1], errors="ignore") as log:
        return log.read().count(text)


def wait(condition, what):
    while not condition():
        if time.time() > end:
            sys.exit(f"Waited in vain for {what}")
        time.sleep(0.2)


rounds = 0
while True:
    # Each round begins with a line for either player.
    wait(lambda: seen("/OnRoundStarted/ ") >= 2 * (rounds + 1) or seen("TopScreen : FightFinishDuel"), f"round {rounds + 1}")
    if seen("TopScreen : FightFinishDuel"):
        break
    rounds += 1
    time.sleep(2 if rounds == 1 else 6)
    drag(0.26, 0.88, 0.3, 0.57)
    for _ in range(3):
        click(0.26, 0.88)
    click(0.9, 0.9)
    wait(lambda: seen("/OnPreparationFinished/") >= rounds, f"the fight of round {rounds}")

time.sleep(2)
click(0.5, 0.91)
wait(lambda: seen("TopScreen : FightRewardsDuel"), "the rewards")
for height in (0.68, 0.72, 0.76, 0.8, 0.84, 0.88):
    if seen("OnSceneLoaded Base") < 2:
        click(0.5, height)
wait(lambda: seen("OnSceneLoaded Base") >= 2, "home")
bought = seen("Raise NetMasterEvent.BuyCardUnit")
print(f"Home again after {rounds} rounds with {bought} cards placed")
sys.exit(0 if bought > 0 else 1)
