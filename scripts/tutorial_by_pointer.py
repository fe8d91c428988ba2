"""The hand of tutorial-by-pointer.sh: a newcomer who touches only what he is shown, until he is in his second fight."""
import sys
import time

from pointer import Hand

hand = Hand(sys.argv[1], longest=420)
pictures = sys.argv[2] if len(sys.argv) > 2 else None
followed = done = 0


def passes(place, until):
    """Touches where no hand points: the screens between the lessons say themselves what to do."""
    tries = 0
    while not until():
        if tries > 30:
            sys.exit(f"Stuck at {place}")
        hand.click(*place)
        tries += 1


def picture(name):
    if pictures:
        hand.picture(f"{pictures}-{name}.png")


while hand.seen("OnSceneLoaded CoreGameplay") < 2:
    lines = hand.lines()
    points = [line.split("points at ")[1].split() for line in lines if "The hand points at" in line]
    if len(points) > followed:
        followed = len(points)
        dialogs = [line.split("opened ")[-1] if "dialog opened" in line else line.split("dialog ")[1].split(" opened")[0]
                   for line in lines if "#tutor# dialog" in line and "opened" in line]
        picture(f"{followed:02}-{dialogs[-1]}")
        x, y, to_x, to_y = map(float, points[-1])
        print(f"{dialogs[-1]}: {x:.2f} {1 - y:.2f}" + (f" to {to_x:.2f} {1 - to_y:.2f}" if (x, y) != (to_x, to_y) else ""), flush=True)
        if (x, y) == (to_x, to_y):
            hand.click(x, 1 - y)
        else:
            hand.drag(x, 1 - y, to_x, 1 - to_y)
        if "chest" in dialogs[-1]:
            passes((0.5, 0.6), lambda: hand.seen("TopScreen : Reward") and "TopScreen : Reward" not in [
                line for line in hand.lines() if "TopScreen :" in line][-1])
    elif hand.seen("TopScreen : FightFinishDuel") > done:
        done += 1
        time.sleep(3)
        picture("finish")
        width, height = hand.window()[2:]
        tall = width < 1.25 * height
        hand.click(0.5, 0.91 if tall else 0.73)
        hand.wait(lambda: hand.seen("TopScreen : FightRewardsDuel"), "the rewards")
        time.sleep(2)
        picture("rewards")
        for x, y in [(x, y / 100) for x in ((0.5,) if tall else (0.5, 0.65, 0.75)) for y in range(56, 90, 4)]:
            if not hand.seen("OnSceneLoaded Base"):
                hand.click(x, y)
    elif time.time() > hand.end:
        picture("stuck")
        sys.exit(f"Nothing points anywhere after {followed} steps")
    time.sleep(0.2)

print(f"In the second fight after {followed} steps")
