using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.View;
using Kesh.Client.DevTools;
using Kesh.Core.Events;
using Kesh.Engine.Tree;

namespace Kesh.Client.Tests.Game;

/// <summary>A battle as a player sees it: with its field, units and castles, though without a window.</summary>
public sealed class WatchedDuelTests : GameFixture
{
    public WatchedDuelTests() => Tweaks.Instance.AutoPlay = true;

    public override void Dispose()
    {
        Tweaks.Instance.AutoPlay = false;
        base.Dispose();
    }

    [Fact]
    public void Squads_are_seen_in_preparations_and_fights()
    {
        var (rounds, fights) = (0, 0);
        using var started = Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, data => rounds = data.RoundIndex + 1);
        using var fighting = Streams.Subscribe(SyncEvent.RoundFightStarted, () => fights++);
        StartAtHome();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => fights == 1, "the first fight");
        var units = UnitsSeen();
        Assert.Contains(units, static unit => unit.IsOpponent);
        Assert.Contains(units, static unit => !unit.IsOpponent);
        Assert.All(units, static unit => Assert.True(unit.Node.LocalScale.X > 0.3f, $"{unit.Card} can't be seen"));

        Until(() => rounds == 2, "the second round");
        StepSeconds(1f);
        units = UnitsSeen();
        Assert.Contains(units, static unit => unit is { IsOpponent: true, Ghost.Node.IsActive: true });
        Assert.Contains(units, static unit => unit is { IsOpponent: false, IsMovable: false });
        Until(() => fights == 2, "the second fight");
        Assert.Empty(Errors);
    }

    private List<UnitView> UnitsSeen()
    {
        var units = new List<UnitView>();
        Stage.Root.GetAllInChildren(units, includeInactive: false);
        return units;
    }
}
