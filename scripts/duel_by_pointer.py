"""The hand of duel-by-pointer.sh."""
import sys
import time

from pointer import Hand

hand = Hand(sys.argv[1], longest=600)
seen, wait, click = hand.seen, hand.wait, hand.click
rounds = 0
while True:
    # Each round begins with a line for either player.
    wait(lambda: seen("/OnRoundStarted/ ") >= 2 * (rounds + 1) or seen("TopScreen : FightFinishDuel"), f"round {rounds + 1}")
    if seen("TopScreen : FightFinishDuel"):
        break
    rounds += 1
    time.sleep(2 if rounds == 1 else 6)
    hand.drag(0.26, 0.88, 0.3, 0.57)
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
