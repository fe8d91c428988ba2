using Kesh.Core.Text;

namespace Kesh.Content.Adventure;

/// <summary>
/// A rule that changes the fights of an adventure run. If the player chooses it again, its rank rises. Ranks count from
/// 0.
/// </summary>
[DictionaryTemplate(43, "adventureModifiers", "AdventureModifiers", "Приключение: Модификаторы"), Titled, Localized]
public sealed partial class AdventureModifiers : ContentEntity
{
    /// <summary>
    /// Text for players. Its placeholders {0}, {1} and so on stand for the numbers of the current rank.
    /// </summary>
    [Localized, Required] public string Description;
    public partial AdventureModifiers? Parent { get; }
    [Asset(AssetKind.Picture), Required] public string Icon;
    [Required] public List<DiffValues> Ranks;
    public bool CanBeStarting;

    /// <summary>
    /// Returns the description with the numbers of one rank, given by its index in <see cref="Ranks"/>.
    /// </summary>
    public string GetDescription(int rankIndex) =>
        rankIndex >= 0 && rankIndex < Ranks.Count && Ranks[rankIndex].Params is { Count: > 0 } numbers
            ? Description.F([.. numbers.Select(Storage.LocalizeNumber)])
            : Description;

    /// <summary>Returns the picture of one rank, given by its index in <see cref="Ranks"/>.</summary>
    public string GetIcon(int rankIndex) => Ranks.ElementAtOrDefault(rankIndex) is { Icon.Length: > 0 } rank ? rank.Icon : Icon;

    /// <summary>Returns the index of the entry with this rank, or -1 if there is none.</summary>
    public int FindRankIndex(int rank) => Ranks.FindIndex(entry => entry.Rank == rank);

    public sealed partial class DiffValues : ContentEntity
    {
        [AtLeast(0)] public int Rank;
        [Raw] public List<string> Params;

        /// <summary>Picture of this rank; empty if it is the modifier's own.</summary>
        [Asset(AssetKind.Picture)] public string Icon;

        /// <summary>Talents that are cast at the start of every fight.</summary>
        [IdOf<CardTalents>, Required] public List<int> Talents;
    }
}
