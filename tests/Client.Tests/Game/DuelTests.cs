using Kesh.Client.App;
using Kesh.Client.App.Startup;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.DevTools;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;

namespace Kesh.Client.Tests.Game;

public sealed class DuelTests : GameFixture
{
    private readonly List<PlayerBattleFinishData> _results = [];
    private readonly IDisposable _subscription;

    public DuelTests()
    {
        Tweaks.Instance.AutoPlay = true;
        _subscription = Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _results.Add);
    }

    public override void Dispose()
    {
        _subscription.Dispose();
        Tweaks.Instance.AutoPlay = false;
        base.Dispose();
    }

    [Fact]
    public void A_duel_goes_from_home_through_its_rounds_and_home_again()
    {
        StartAtHome();
        for (var fight = 1; fight <= 2; fight++)
        {
            Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
            Until(() => _results.Count == fight, "the result");
            Until(() => Project.AppContext.AppPhase.Value == AppPhase.Base, "home");
            WaitFor(ScreenType.Home);
        }

        Assert.Empty(Errors);
    }

    protected override GameOptions ChangeGame(GameOptions options) => options with { IsUnwatched = true };
}
