"""
Plays the tutorial for tutorial-by-pointer.sh until the second battle, and clicks where the tutorial's hand points.
Arguments: the game's log, and the beginning of the pictures' paths.
"""
import sys
import time

from pointer import Hand

hand = Hand(sys.argv[1], longest=420)
pictures = sys.argv[2] if len(sys.argv) > 2 else None
followed = 0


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
            # The rewards explain themselves, without the hand.
            hand.wait(lambda: hand.seen("OnScreenClosed Reward") or hand.click(0.5, 0.6), "the end of the rewards")
    elif hand.buttons("FightFinishDuel", "Ok"):
        picture("finish")
        hand.press("FightFinishDuel", "Ok")
    elif hand.buttons("FightRewardsDuel", "Continue"):
        picture("rewards")
        hand.press("FightRewardsDuel", "Continue")
    elif time.time() > hand.end:
        picture("stuck")
        sys.exit(f"Nothing points anywhere after {followed} steps")
    time.sleep(0.2)

print(f"In the second fight after {followed} steps")
