using Kesh.Core.Collections;

namespace Kesh.Client.User;

/// <summary>
/// What the game remembers on this device, such as the cards that the player has seen and the chosen language. It is
/// stored as JSON with these property names.
/// </summary>
/// <remarks>
/// Some lists form pairs, such as <see cref="OffersDisplayResetTimeId"/> and <see cref="OffersDisplayResetTime"/>. One
/// contains ids, and the other contains the value of each id at the same index.
/// </remarks>
public sealed class PrefsData
{
    public List<int> HighlightedCardIds { get; set => field = value ?? []; } = [];

    /// <summary>Cards that the player has seen. The player's other cards are marked as new.</summary>
    public List<int> ViewedCardIds { get; set => field = value ?? []; } = [];

    public List<int> ViewedVideoCardIds { get; set => field = value ?? []; } = [];

    public List<int> ViewedQuestsIds { get; set => field = value ?? []; } = [];

    public List<int> QuestResetType { get; set => field = value ?? []; } = [];

    /// <summary>For each type of quests, the time of its last reset, in Unix seconds.</summary>
    public List<int> QuestResetTimeByType { get; set => field = value ?? []; } = [];

    public List<int> ViewedTipIds { get; set => field = value ?? []; } = [];

    /// <summary>How many battles the player had fought when they last closed the hint to start a battle.</summary>
    public int LastHighlightedFightNumber { get; set; }

    public string? Lang { get; set; }

    public bool StorageEmptyWarningShown { get; set; }

    public bool StorageHasBeenNotEmpty { get; set; }

    public bool AdventureInfoPopupShown { get; set; }

    public bool CardVideoExpanded { get; set; } = true;

    public List<int> OffersDisplayResetTimeId { get; set => field = value ?? []; } = [];

    /// <summary>
    /// For each offer, the time after which a visit to the home screen may open its window again, in Unix seconds.
    /// </summary>
    public List<int> OffersDisplayResetTime { get; set => field = value ?? []; } = [];

    public List<int> OfferPopupsViewedFinishTimeId { get; set => field = value ?? []; } = [];

    /// <summary>For each offer, the end time that it had when its window was last opened, in Unix seconds.</summary>
    public List<int> OfferPopupsViewedFinishTime { get; set => field = value ?? []; } = [];

    public FightConfiguratorData FightConfiguratorData { get; set => field = value ?? new(); } = new();

    /// <summary>
    /// Decks that wait for the player's next adventure run, each as the ids of its cards; empty if new ones will be
    /// drawn.
    /// </summary>
    public List<List<int>> OfferedDecks { get; set => field = value ?? []; } = [];

    /// <summary>Id of the player for whom <see cref="OfferedDecks"/> were drawn.</summary>
    public long OfferedDecksOf { get; set; }

    /// <summary>Ids of the modifiers that wait for the player's next adventure run.</summary>
    public List<int> OfferedModifiers { get; set => field = value ?? []; } = [];

    /// <summary>See <see cref="UserInfo.IsInMapRun"/>. This is the player's id; 0 if there is no such run.</summary>
    public long MapRunOf { get; set; }

    /// <summary>Finds the value of an id in a pair of lists.</summary>
    public static bool TryGet(List<int> ids, List<int> values, int id, out int value) => values.TryGetValue(ids.IndexOf(id), out value);

    public static void Set(List<int> ids, List<int> values, int id, int value)
    {
        var place = ids.IndexOf(id);
        if (place >= 0)
        {
            values[place] = value;
            return;
        }

        ids.Add(id);
        values.Add(value);
    }

    /// <summary>
    /// Clears each pair of lists that differ in length, because their values can't be matched to ids any more. Also
    /// removes missing decks.
    /// </summary>
    public void Repair()
    {
        OfferedDecks.RemoveAll(static deck => deck is null);
        foreach (var (ids, values) in new[]
        {
            (QuestResetType, QuestResetTimeByType),
            (OffersDisplayResetTimeId, OffersDisplayResetTime),
            (OfferPopupsViewedFinishTimeId, OfferPopupsViewedFinishTime),
        })
        {
            if (ids.Count != values.Count)
            {
                ids.Clear();
                values.Clear();
            }
        }
    }
}
