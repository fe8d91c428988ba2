"""
Plays for long-evening.sh as a player would. Arguments: the game's log, the folder for the pictures, and the number of
minutes. Without the minutes, only takes the pictures. The variable GAME is the game's process.
"""
import os
import random
import sys
import time

from duel_by_pointer import play_duel
from pointer import Hand

SIZES = [(1600, 900), (562, 1000)]

# For each window, the buttons that lead to it from home. A number selects one of several buttons with the same role.
WINDOWS = {
    "Home": [], "UserProfile": ["Open"], "Leagues": ["League"], "Quests": ["Quests"], "MailList": ["Menu", "Mail"],
    "Leaders": ["Menu", "Leaders"], "Settings": ["Menu", "Settings"], "Bank": ["shop"], "Deck": ["Cards"],
    "CardPopup": ["Cards", ("Select", 5)],
}

# Windows in which the player looks around between the duels, and buttons that would lead out of the game
VISITED = ["Bank", "Deck", "CardPopup", "Quests", "Leagues", "Settings"]
AVOIDED = {"Lang", "DeleteAccount", "Social", "Support", "OurGames", "Pay", "Fight", "Coop", "TeamGo"}

hand = Hand(sys.argv[1], longest=600)
folder, minutes = sys.argv[2], float(sys.argv[3]) if len(sys.argv) > 3 else 0


def go_home():
    for _ in range(60):
        top, buttons = hand.top()
        if top == "Home" and "Profile" not in dict(buttons):
            return
        if top == "HudNew":
            play_duel(hand)
        elif top in ("Bank", "Deck"):
            hand.click(0.5, 0.95)
        hand.escape()
    hand.picture(f"{folder}/stuck.png")
    sys.exit(f"No way home from {hand.top()[0]}")


def visit(window):
    go_home()
    for step in WINDOWS[window]:
        roles, number = step if isinstance(step, tuple) else (step, 0)
        if roles == "shop":
            _, _, width, height = hand.window()
            hand.click(0.25 if width > height else 0.15, 0.95)
            continue
        found = []
        for _ in range(20):
            found = [place for role, place in hand.top()[1] if role in roles.split()]
            if len(found) > number:
                break
            time.sleep(0.5)
        else:
            sys.exit(f"No button {roles} on the way to {window}")
        hand.click(*found[number])
        time.sleep(1)


def look_around():
    """Clicks on anything in a window for a while, and scrolls."""
    visit(random.choice(VISITED))
    for _ in range(12):
        top, buttons = hand.top()
        places = [place for role, place in buttons if role not in AVOIDED and 0.05 < place[0] < 0.95 and 0.05 < place[1] < 0.9]
        if top == "Home" or not places:
            break
        hand.click(*random.choice(places))
        if random.random() < 0.3:
            hand.drag(0.6, 0.7, 0.6, 0.4)
    go_home()


def fight():
    go_home()
    hand.forget()
    hand.press("Home", "Fight")
    play_duel(hand)


def report(name):
    """Saves the pictures, and prints what the game takes."""
    for width, height in SIZES:
        hand.resize(width, height)
        for window in WINDOWS:
            try:
                visit(window)
                time.sleep(1)
            except SystemExit as fault:
                print(f"{name}: {fault}", flush=True)
            hand.picture(f"{folder}/{width}x{height}-{window}-{name}.png")
    go_home()
    time.sleep(21)
    process = f"/proc/{os.environ['GAME']}"
    with open(f"{process}/status") as status:
        memory = next(int(line.split()[1]) // 1024 for line in status if line.startswith("VmRSS"))
    frames = [line.split("#frames# ")[1] for line in hand.lines() if "#frames# " in line][-1]
    print(f"{name}: {memory} MB, {len(os.listdir(f'{process}/fd'))} open files, {frames}", flush=True)


hand.wait(lambda: hand.top()[0] == "Home", "home")
start, reports = time.time(), 0
while minutes:
    passed = (time.time() - start) / 60
    if passed >= min(10 * reports, minutes):
        report(f"{passed:03.0f}")
        reports += 1
    if passed >= minutes:
        break
    hand.end = time.time() + 900
    hand.resize(*random.choice([*SIZES, (1280, 720), (1000, 1000)]))
    try:
        random.choice([look_around, look_around, fight])()
    except SystemExit as fault:
        hand.picture(f"{folder}/stuck-{passed:03.0f}.png")
        print(f"{passed:.0f}: {fault}", flush=True)
if not minutes:
    report("new")
