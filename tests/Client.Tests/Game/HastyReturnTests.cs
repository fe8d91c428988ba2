using System.Numerics;
using Kesh.Client.App.StartPopups;
using Kesh.Client.Foundation;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Players come home from a duel and click at once, while their rewards still fly and popups are due. They must see all
/// these popups, and "Duel!" must work afterwards.
/// </summary>
public sealed class HastyReturnTests : HastyFixture
{
    /// <summary>A few spoons below the second league.</summary>
    private int Rating => User.Storage.SortedLeagues[0].Rating - 9;

    /// <summary>Maximum time that a calm player may need to come home and to see all popups, in seconds.</summary>
    private const double LongestWay = 60;

    /// <summary>Time without a new popup after which a calm player is sure that there is none, in seconds.</summary>
    private const float Patience = 4f;

    private static readonly ScreenType[] Due = [ScreenType.PopupAlert, ScreenType.NewLeague];

    private static readonly ScreenType[] Tabs = [ScreenType.Bank, ScreenType.Deck];

    private static readonly Vector2[] Sizes = [new(750f, 1334f), new(1600f, 900f), new(1000f, 1000f)];

    /// <summary>The popups that have opened since the player came home.</summary>
    private readonly HashSet<ScreenType> _shown = [];

    private IDisposable? _watch;

    protected override int Length => 8;

    private ScreenType Top => Project.AppContext.TopScreen.Value;

    private bool IsHome => Project.AppContext.AppPhase.Value == AppPhase.Base && Top == ScreenType.Home && ScreenType.Home.IsOpened();

    /// <summary>Whether home's menu is open. The next click beside it only closes it.</summary>
    private static bool IsMenuOpen => Window.GetWindow(ScreenType.Home)?.GetButton(ButtonRole.Cancel)?.Button.Node.IsActive == true;

    [Fact]
    public void After_quick_actions_at_home_the_player_has_seen_all_popups_and_can_start_a_duel() => PlayAll(Enumerable.Range(1, 10));

    /// <summary>KESH_SEEDS sets the seeds, for example KESH_SEEDS=100-500.</summary>
    [Theory(Explicit = true)]
    [InlineData(false)]
    [InlineData(true)]
    public void After_many_quick_actions_at_home_the_player_has_seen_all_popups_and_can_start_a_duel(bool isWide)
    {
        IsWide = isWide;
        PlayAll(QuickSeries.ReadSeeds("1-300"));
    }

    public override void Dispose()
    {
        _watch?.Dispose();
        base.Dispose();
    }

    protected override GameOptions ChangeGame(GameOptions options) => options with { IsUnwatched = true };

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    protected override void Begin(int seed)
    {
        if (!IsRunning)
        {
            StartAtHome();
            _watch?.Dispose();
            _watch = Streams.Subscribe<ScreenOpeningInfo>(UiEvent.ScreenOpened, info => _shown.Add(info.Screen));
        }

        Assert.Null(ComeHome());

        // The server gives nothing for victories that follow each other faster than real ones can.
        Pass(TimeSpan.FromMinutes(1));
        RunCommands($"set_rating {Rating}");
        Until(() => User.Rating.Value == Rating, "the rating");

        // Without a window, the game skips the screen that hands the rewards over to home.
        User.SetValue(NewLeagueQueueAdder.HIGHLIGHTED_LEAGUE_RATING, "0");
        User.LostBattle = new LostBattle(5, IsCoop: false);
        Get<FightRewardStorage>().Add(CurrencyType.Gold, 60);
        WinDuel();
        _shown.Clear();
        Seen.Clear();
        Until(static () => ScreenType.Home.IsOpened(), "home");
        StepTimed(new Random(seed).Next(60));
    }

    private protected override QuickAction Choose(Random chance)
    {
        LookAround();
        var (held, pause) = (chance.Next(1, 10), (int)(90 * MathF.Pow(chance.NextSingle(), 2f)));
        var (name, place) = Seen.ElementAt(chance.Next(Seen.Count));
        var anywhere = Stage.Size * new Vector2(chance.NextSingle(), chance.NextSingle());
        return chance.Next(100) switch
        {
            < 25 when FindDuelButton() is { } duel => QuickAction.Click("Duel!", duel, held, pause),
            < 65 => QuickAction.Click(name, place, held, pause),
            < 80 => QuickAction.Click("somewhere", anywhere, held, pause),
            < 90 => new($"{name} {place:0} to {anywhere:0}", () => place, () => anywhere, held + 1, pause),
            < 93 => QuickAction.Strike(Key.Enter, pause),
            < 96 => QuickAction.Strike(Key.Escape, pause),
            _ => Resize(Sizes[chance.Next(Sizes.Length)], pause),
        };
    }

    /// <summary>Gives the window another shape, and then clicks outside it.</summary>
    private QuickAction Resize(Vector2 size, int pause) => QuickAction.Click(
        $"window of {size}",
        () =>
        {
            Stage.Size = size;
            return new Vector2(float.MinValue);
        },
        1, pause);

    protected override string? FindFault()
    {
        if (ComeHome() is { } fault)
        {
            return fault;
        }

        if (Due.Except(_shown).ToList() is { Count: > 0 } missed)
        {
            return $"the player has missed {string.Join(", ", missed)}";
        }

        Click(FindDuelButton()!.Value);
        return ScreenType.SearchOpponent.IsOpened() || Project.AppContext.AppPhase.Value == AppPhase.Battle || !IsHome
            ? null
            : "\"Duel!\" does nothing";
    }

    private static Vector2? FindDuelButton() =>
        Window.GetWindow(ScreenType.Home)?.GetButton(ButtonRole.Fight)?.Button.Node is { IsActive: true } node ? ScriptedHand.PlaceOf(node) : null;

    /// <summary>Leaves battles and windows, and waits for further popups. Returns what is wrong, or null.</summary>
    private string? ComeHome()
    {
        var (end, homeSince) = (Stage.Loop.Clock.RealTime + LongestWay, double.MaxValue);
        while (Stage.Loop.Clock.RealTime < end)
        {
            var now = Stage.Loop.Clock.RealTime;
            homeSince = IsHome && !IsMenuOpen ? Math.Min(homeSince, now) : double.MaxValue;
            if (now - homeSince > Patience)
            {
                return null;
            }

            if (Project.AppContext.AppPhase.Value == AppPhase.Battle)
            {
                Streams.Raise(UiEvent.FightModeReturnToBase);
            }
            else if (Tabs.Contains(Top))
            {
                MainMenuTabs.Home.Activate();
            }
            else if (IsHome ? IsMenuOpen : Window.GetWindow(Top) != null)
            {
                Click(!IsHome && FindWayOut() is { } way ? ScriptedHand.PlaceOf(way.Node) : new Vector2(2f, Stage.Size.Y / 2f));
            }

            StepSeconds(0.5f);
        }

        return $"the player can't come home. On top: {Top}, locked: {Stage.Pointers.IsLocked}";
    }
}
