using Kesh.Core.Collections;

namespace Kesh.Client.User.Adventure;

/// <summary>The player's adventure run: a series of battles with its own deck, lives and modifiers.</summary>
public sealed class AdventureModeData
{
    public bool Active { get; set; }

    /// <summary>The treasure map that the player used to start the run; null if they used none.</summary>
    public ItemInfo? TreasureMap { get; set; }

    public DeckInfo? Deck { get; set; }

    public ReactiveCollection<ModifierData> Modifiers { get; } = new();

    public int Lives { get; set; }

    public int DifficultyLevel { get; set; }

    public int BattleFinishCount { get; set; }

    /// <summary>Number of lives that the player has won back during the run, with or without a video.</summary>
    public int HeartsResurrectCount { get; set; }

    public int RerollDecksCount { get; set; }

    public int RerollModifiersCount { get; set; }

    public int RerollCardsCount { get; set; }

    /// <summary>
    /// Adds a modifier. If the run already has it with another rank, the new rank replaces the old one.
    /// </summary>
    public void InsertModifier(ModifierData modifier)
    {
        for (var i = 0; i < Modifiers.Count; i++)
        {
            if (Modifiers[i].Modifier == modifier.Modifier)
            {
                Modifiers[i] = modifier;
                return;
            }
        }

        Modifiers.Add(modifier);
    }

    public void Clear()
    {
        (Active, TreasureMap, Deck) = (false, null, null);
        Modifiers.Clear();
        (Lives, DifficultyLevel, BattleFinishCount, HeartsResurrectCount) = (0, 0, 0, 0);
        (RerollDecksCount, RerollModifiersCount, RerollCardsCount) = (0, 0, 0);
    }
}
