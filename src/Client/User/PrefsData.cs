using Kesh.Core.Collections;

namespace Kesh.Client.User;

/// <summary>
/// What the game remembers on this device alone: what the player has seen, and the chosen language. Stored as JSON by
/// these names. Lists named in pairs go together: a value stands at the place of its id.
/// </summary>
public sealed class PrefsData
{
    public List<int> HighlightedCardIds { get; set => field = value ?? []; } = [];

    /// <summary>Others show as new.</summary>
    public List<int> ViewedCardIds { get; set => field = value ?? []; } = [];

    public List<int> ViewedVideoCardIds { get; set => field = value ?? []; } = [];

    public List<int> ViewedQuestsIds { get; set => field = value ?? []; } = [];

    public List<int> QuestResetType { get; set => field = value ?? []; } = [];

    /// <summary>Unix seconds of the last reset of each type of quests.</summary>
    public List<int> QuestResetTimeByType { get; set => field = value ?? []; } = [];

    public List<int> ViewedTipIds { get; set => field = value ?? []; } = [];

    /// <summary>The number of fights at which the hint to fight was last put away.</summary>
    public int LastHighlightedFightNumber { get; set; }

    public string? Lang { get; set; }

    public bool StorageEmptyWarningShown { get; set; }

    public bool StorageHasBeenNotEmpty { get; set; }

    public bool AdventureInfoPopupShown { get; set; }

    public bool CardVideoExpanded { get; set; } = true;

    public List<int> OffersDisplayResetTimeId { get; set => field = value ?? []; } = [];

    /// <summary>Unix seconds before which the offer doesn't open by itself again.</summary>
    public List<int> OffersDisplayResetTime { get; set => field = value ?? []; } = [];

    public List<int> OfferPopupsViewedFinishTimeId { get; set => field = value ?? []; } = [];

    /// <summary>When the offer was to end as the player saw it, in Unix seconds.</summary>
    public List<int> OfferPopupsViewedFinishTime { get; set => field = value ?? []; } = [];

    public FightConfiguratorData FightConfiguratorData { get; set => field = value ?? new(); } = new();

    /// <summary>The value that stands at the place of the id.</summary>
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

    /// <summary>Of pairs that don't fit nothing can be told any more.</summary>
    public void Repair()
    {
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
