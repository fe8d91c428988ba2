"""Plays a duel for duel-by-pointer.sh. Arguments: the game's log, and the beginning of the pictures' paths."""
import sys
import time

from pointer import Hand


def play_duel(hand, picture=lambda name: None):
    """Plays a duel that is about to begin, until the player is at home again. Returns the number of rounds."""
    seen, wait = hand.seen, hand.wait

    def rounds():
        # Each round logs two of these lines, one for each player.
        return seen("/OnRoundStarted/ ") // 2

    def buttons(role):
        return hand.buttons("HudNew", role)

    def is_over():
        return seen("TopScreen : FightFinishDuel")

    played = 0
    while True:
        wait(lambda: is_over() or rounds() > played and buttons("Select"), f"round {played + 1}")
        if is_over():
            break
        played = rounds()
        picture(f"round-{played}")
        hand.drag(*buttons("Select")[0], 0.42 + 0.08 * (played % 3), 0.57)

        # If a unit is on that tile, a hint says so and is in front for a few seconds.
        wait(lambda: hand.top()[0] != "Hint", "the end of the hint")
        for _ in range(3):
            if cards := buttons("Select"):
                hand.click(*cards[0])

        # On a slow machine, the time for placing cards can end before the player has pressed the button.
        wait(lambda: buttons("Fight") or seen("/OnPreparationFinished/") >= played, f"the fight of round {played}")
        while button := buttons("Fight"):
            hand.click(*button[0])
            time.sleep(1)

    homes = seen("OnSceneLoaded Base")
    for screen, role in (("FightFinishDuel", "Ok"), ("FightRewardsDuel", "Continue")):
        wait(lambda: hand.buttons(screen, role), screen)
        picture(screen)
        hand.press(screen, role)

    def is_home():
        # On the way, the game may offer a chest for a video.
        if hand.top()[0] == "Lootbox":
            hand.escape()
        return seen("OnSceneLoaded Base") > homes

    wait(is_home, "home")
    time.sleep(2)
    picture("home")
    return played


if __name__ == "__main__":
    player = Hand(sys.argv[1], longest=600)
    played = play_duel(player, *(lambda name: player.picture(f"{path}-{name}.png") for path in sys.argv[2:]))
    bought = player.seen("Raise NetMasterEvent.BuyCardUnit")
    print(f"Home again after {played} rounds with {bought} cards placed")
    sys.exit(0 if bought > 0 else 1)
