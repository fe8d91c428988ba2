using Kesh.Content.Battle;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Gives each lane two sides, so that units don't hide the enemies that they fight: the foremost unit on the player's
/// side is drawn further to the left, and the enemy that it meets further to the right.
/// </summary>
internal static class LaneSides
{
    /// <summary>Distance to the nearest enemy at which a unit begins to step aside, in world units.</summary>
    private const float FirstStep = 2.1f;

    /// <summary>Distance to the nearest enemy at which a unit is fully aside, in world units.</summary>
    private const float LastStep = 1.3f;

    /// <summary>
    /// How much closer to the enemy a unit must be to take the place at the front from another one, in world units. Of
    /// two units that are side by side, the one with the lower id is at the front.
    /// </summary>
    private const float Lead = 0.2f;

    /// <summary>Returns how far the unit should step aside now, from -1 for fully left to 1 for fully right.</summary>
    public static float Find(UnitView view, List<UnitView> views)
    {
        if (view.Unit!.State is BattleUnitStatesE.Spawn or BattleUnitStatesE.BattleCry)
        {
            // Units stay in the middle of their cells until they begin to fight. When one is revived, it gets up where
            // it is.
            return view.Side;
        }

        var enemy = float.PositiveInfinity;
        foreach (var other in views)
        {
            if (other.IsOpponent != view.IsOpponent && IsInLane(other, view))
            {
                var way = other.Home.Y - view.Home.Y;
                enemy = MathF.Abs(way) < MathF.Abs(enemy) ? way : enemy;
            }
        }

        var share = float.Clamp((FirstStep - MathF.Abs(enemy)) / (FirstStep - LastStep), 0f, 1f);
        if (share == 0f)
        {
            return 0f;
        }

        foreach (var other in views)
        {
            if (other.IsOpponent == view.IsOpponent && IsInLane(other, view))
            {
                var lead = (other.Home.Y - view.Home.Y) * MathF.Sign(enemy);
                if (lead < MathF.Abs(enemy))
                {
                    lead += other.UniqId < view.UniqId ? Lead / 2f : -Lead / 2f;
                    share = MathF.Min(share, float.Clamp(0.5f - (lead / Lead), 0f, 1f));
                }
            }
        }

        return view.IsOpponent ? share : -share;
    }

    private static bool IsInLane(UnitView other, UnitView view) =>
        other.State == UnitView.Presence.Standing && !other.IsDigging && other.Unit!.LogicCoords.Col == view.Unit!.LogicCoords.Col;
}
