using Kesh.Core.Text;

namespace Kesh.Content.Adventure;

/// <summary>A rule that a run plays with, in growing ranks. Ranks count from 0.</summary>
[DictionaryTemplate(43, "adventureModifiers", "AdventureModifiers", "Приключение: Модификаторы"), Titled, Localized]
public sealed partial class AdventureModifiers : ContentEntity
{
    /// <summary>With places {0}, {1} … for the rank's numbers.</summary>
    [Localized, Required] public string Description;
    public partial AdventureModifiers? Parent { get; }
    [Asset(AssetKind.Picture), Required] public string Icon;
    [Required] public List<DiffValues> Ranks;
    public bool CanBeStarting;

    /// <summary>The description with the numbers of the rank at this place of the list.</summary>
    public string GetDescription(int rankIndex) =>
        rankIndex >= 0 && rankIndex < Ranks.Count && Ranks[rankIndex].Params is { Count: > 0 } numbers
            ? Description.F([.. numbers])
            : Description;

    /// <summary>The place in the list of the entry with this rank; -1 when there is none.</summary>
    public int FindRankIndex(int rank) => Ranks.FindIndex(entry => entry.Rank == rank);

    public sealed partial class DiffValues : ContentEntity
    {
        [AtLeast(0)] public int Rank;
        [Raw] public List<string> Params;

        /// <summary>Cast at the start of every fight.</summary>
        [IdOf<CardTalents>, Required] public List<int> Talents;
    }
}
