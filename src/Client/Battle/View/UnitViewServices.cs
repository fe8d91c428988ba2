using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Pools;

namespace Kesh.Client.Battle.View;

/// <summary>What all unit views of a battle share.</summary>
public sealed class UnitViewServices
{
    public required BattlegroundView Battleground { get; init; }

    public required SharedPool Pool { get; init; }

    public required BattleTemplates Templates { get; init; }

    public Tweaks Tweaks { get; init; } = Tweaks.Instance;

    /// <summary>Nothing that happens to them is heard.</summary>
    public bool IsSilent { get; init; }

    /// <summary>Hit points in one part of a bar.</summary>
    public required int HpInCell { get; init; }
}
