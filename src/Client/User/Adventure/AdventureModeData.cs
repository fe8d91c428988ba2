using Kesh.Core.Collections;

namespace Kesh.Client.User.Adventure;

/// <summary>The player's run: a chain of fights with a deck, lives and rules of its own.</summary>
public sealed class AdventureModeData
{
    public bool Active { get; set; }

    /// <summary>The map that opened the run.</summary>
    public ItemInfo? TreasureMap { get; set; }

    public DeckInfo? Deck { get; set; }

    public ReactiveCollection<ModifierData> Modifiers { get; } = new();

    public int Lives { get; set; }

    public int DifficultyLevel { get; set; }

    public int BattleFinishCount { get; set; }

    /// <summary>Lives won back by videos.</summary>
    public int HeartsResurrectCount { get; set; }

    public int RerollDecksCount { get; set; }

    public int RerollModifiersCount { get; set; }

    public int RerollCardsCount { get; set; }

    /// <summary>A higher rank takes the place of the lower one.</summary>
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
