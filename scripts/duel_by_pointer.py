"""Plays a duel for duel-by-pointer.sh. Arguments: the game's log, and the beginning of the pictures' paths."""
import sys
import time

from pointer import Hand

hand = Hand(sys.argv[1], longest=600)
seen, wait = hand.seen, hand.wait
pictures = sys.argv[2] if len(sys.argv) > 2 else None


def picture(name):
    if pictures:
        hand.picture(f"{pictures}-{name}.png")


def cards():
    return hand.buttons("HudNew", "Select")


rounds = 0
while True:
    # Each round logs two of these lines, one for each player.
    wait(lambda: seen("/OnRoundStarted/ ") >= 2 * (rounds + 1) or seen("TopScreen : FightFinishDuel"), f"round {rounds + 1}")
    if seen("TopScreen : FightFinishDuel"):
        break
    rounds += 1
    wait(cards, "the hand")
    picture(f"round-{rounds}")
    hand.drag(*cards()[0], 0.42 + 0.08 * (rounds % 3), 0.57)
    for _ in range(3):
        if cards():
            hand.click(*cards()[0])
    hand.press("HudNew", "Fight")
    wait(lambda: seen("/OnPreparationFinished/") >= rounds, f"the fight of round {rounds}")

for screen, role in (("FightFinishDuel", "Ok"), ("FightRewardsDuel", "Continue")):
    wait(lambda: hand.buttons(screen, role), screen)
    picture(screen)
    hand.press(screen, role)
wait(lambda: seen("OnSceneLoaded Base") >= 2, "home")
time.sleep(2)
picture("home")
bought = seen("Raise NetMasterEvent.BuyCardUnit")
print(f"Home again after {rounds} rounds with {bought} cards placed")
sys.exit(0 if bought > 0 else 1)
