using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Pools;
using Kesh.Content.Facts;

namespace Kesh.Client.Battle.View;

/// <summary>Services and settings that all unit views of a battle share.</summary>
public sealed class UnitViewServices
{
    public required BattlegroundView Battleground { get; init; }

    public required SharedPool Pool { get; init; }

    public required BattleTemplates Templates { get; init; }

    public required CardShows Shows { get; init; }

    public Tweaks Tweaks { get; init; } = Tweaks.Instance;

    /// <summary>Whether the units make no sounds.</summary>
    public bool IsSilent { get; init; }

    /// <summary>Number of hit points between two lines of a health bar.</summary>
    public required int HpInCell { get; init; }
}
