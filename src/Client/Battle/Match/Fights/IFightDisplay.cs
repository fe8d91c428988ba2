using Kesh.Simulation;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Fights;

/// <summary>Shows a battle's fights. If nobody watches, <see cref="HiddenFight"/> takes its place.</summary>
public interface IFightDisplay : IFightEvents
{
    /// <summary>
    /// Whether the current frames of the fight are skipped, because the player can't see them. Meanwhile, no short
    /// effects or numbers appear.
    /// </summary>
    bool IsUnseen { set; }

    /// <summary>Called once per displayed frame. Moves everything to its current position.</summary>
    /// <param name="share">Position between the last two logic frames, from 0 to 1.</param>
    void Place(float share);

    /// <summary>Called shortly before the opponents' half of the field opens.</summary>
    void AnnounceOpening()
    {
    }

    /// <summary>Hides a unit that is already on the field until <see cref="Appear"/> is called.</summary>
    void Conceal(BattleUnit unit)
    {
    }

    /// <param name="unit">One of the opponents' units.</param>
    /// <param name="atOnce">Whether the unit appears without a random delay.</param>
    void Appear(BattleUnit unit, bool atOnce)
    {
    }

    /// <param name="winner">The side whose units cheer. The other units leave the field.</param>
    void ShowEnd(Team winner)
    {
    }

    /// <summary>
    /// Called before the fight releases its units, because the next preparation begins. They fade from the field.
    /// </summary>
    void ShowLeaving()
    {
    }

    void IFightEvents.Log(FightLogLevel level, string line)
    {
        switch (level)
        {
            case FightLogLevel.Error:
                Runtime.Log.Error(line);
                break;
            case FightLogLevel.Warning:
                Runtime.Log.Warning(line);
                break;
        }
    }
}
