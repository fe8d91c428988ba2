/*
 * Drives the game with random actions from a seeded generator and checks the state that they leave
 * behind. The test calls Do once for each step, then ComeHome and CompareWithServer, and finally
 * searches the log for exceptions. Do either disturbs the game, for example by killing the server,
 * or lets Touch click a button. They all draw from _chance, so one draw more or less changes
 * everything that a seed does afterwards. _deeds records the actions for the failure messages.
 */
using System.Numerics;
using Kesh.Client.Foundation;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.App;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui.Controls;
using Kesh.Net.Connection;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Plays like a person who touches whatever they see. Meanwhile, the server dies and comes back, the window changes its
/// size, and the game reloads. In the end, the player must come home, and the log must contain no exceptions except
/// those about the missing server.
/// </summary>
/// <remarks>
/// The environment variable KESH_SEEDS sets the seeds, for example KESH_SEEDS=100-120. KESH_STEPS sets the number of
/// actions for each seed.
/// </remarks>
public sealed class RestlessPlayerTrial : GameFixture
{
    /// <summary>
    /// In seconds of the stage's clock, which ComeHome compares with its start.
    /// </summary>
    private const double LongestWayHome = 300;

    private static readonly int Steps = int.Parse(Environment.GetEnvironmentVariable("KESH_STEPS") ?? "300");

    /// <summary>Sizes of narrow and wide windows, and of some in between.</summary>
    private static readonly Vector2[] Windows = [new(562, 1000), new(360, 640), new(1600, 900), new(2560, 1080), new(900, 600), new(1000, 800)];

    private readonly List<string> _deeds = [];
    /// <summary>
    /// Counts clicks by the text that Touch makes from screen, button and parent. Text keys stay
    /// valid when the game is closed and its buttons are built again.
    /// </summary>
    private readonly Dictionary<string, int> _touched = [];
    private Random _chance = new(0);
    private bool _isNewcomer;

    public static TheoryData<int> Seeds => [.. QuickSeries.ReadSeeds("1-4")];

    /// <summary>
    /// Explicit keeps the trial out of normal runs; it has to be asked for.
    /// </summary>
    [Theory(Explicit = true), MemberData(nameof(Seeds))]
    public void A_restless_player_always_comes_home_and_sees_what_the_server_has(int seed)
    {
        _chance = new Random(seed);
        // One seed in four plays a newcomer; among 1 to 4, that is 4. This is set before the
        // server restarts because ChangeServer reads it for HasTutorial.
        _isNewcomer = seed % 4 == 0;
        KillServer();
        StartServer();
        BuildConfig.FlavourType = FlavourType.Dev;
        try
        {
            StartGame();
            if (!_isNewcomer)
            {
                // The upper bound is excluded, so this imports user 1, 2 or 3. A newcomer skips it
                // and keeps the fresh user.
                RunCommands($"user_import {_chance.Next(1, 4)}");
            }

            for (var i = 0; i < Steps; i++)
            {
                Do(_chance.Next(1000));
            }

            // Has to come before the comparison, because it also starts the server again if the
            // last steps left it dead.
            ComeHome();
            CompareWithServer();
        }
        catch (Exception error)
        {
            // Failed assertions from ComeHome and CompareWithServer arrive here too, so that each
            // message ends with the latest deeds.
            Assert.Fail($"{error.GetType().Name}: {error.Message}\n{error.StackTrace}\nHe did:\n{string.Join('\n', _deeds.TakeLast(60))}");
        }

        // An entry with a stack trace counts as an exception, while plain error messages are
        // ignored. Those about the missing server are expected, since Do kills it.
        var exceptions = Errors.FindAll(static line =>
            line.Contains("\n   at ", StringComparison.Ordinal)
            && !line.Contains("There is no server", StringComparison.Ordinal));
        Assert.True(exceptions.Count == 0, $"{string.Join('\n', exceptions.Take(5))}\nHe did:\n{string.Join('\n', _deeds.TakeLast(60))}");
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true, HasTutorial = _isNewcomer };

    /// <summary>Starts the game again and compares what it showed before with what the server has recorded.</summary>
    private void CompareWithServer()
    {
        HearAll();
        // Describe returns texts, so this snapshot stays as it is when the game ends and the user
        // is loaded again.
        var shown = Describe();
        EndGame();
        StartGame();
        Until(() => User.Id.Value > 0 && Get<EsrvManager>().IsConnected, "the next login");
        var real = Describe();
        // Goes through the keys of both sides, so an entry that only one side has is a difference
        // too: its missing value is null.
        var differences = real.Keys.Union(shown.Keys).Where(key => real.GetValueOrDefault(key) != shown.GetValueOrDefault(key))
            .Select(key => $"{key}: shown {shown.GetValueOrDefault(key)}, real {real.GetValueOrDefault(key)}").ToList();
        Assert.True(differences.Count == 0, string.Join('\n', differences));
    }

    private Dictionary<string, string> Describe()
    {
        var user = User;
        // Collected ids go through Sort, so their order doesn't matter, whereas decks and emoji
        // keep theirs. Of the daily reward's time, only the date counts. Purchases are limited to
        // ids that MobileBankItems contains.
        var parts = new Dictionary<string, string>
        {
            ["nick"] = user.Nick.Value,
            ["music"] = $"{user.IsMusicOn.Value} {user.IsSoundOn.Value}",
            ["tutorial"] = $"{user.TutorialPhaseIndex.Value}",
            ["castle"] = $"{user.CastleLevel.Value} {user.CastleExperience.Value}",
            ["decks"] = string.Join(" / ", user.Decks.Select(static deck => string.Join(' ', deck.Cards.Select(static card => card.CardId)))),
            ["emoji"] = string.Join(' ', user.EmojiDeck.Select(static emoji => emoji.Id)),
            ["looks"] = $"{user.Avatar.Value?.Id} {user.AvatarFrame.Value?.Id}",
            ["day"] = $"{user.DailyRewardId.Value} {user.DailyRewardsIndex.Value} {user.DailyRewardsTime.Value.Date:d}",
            ["ladder"] = Sort(user.CollectedRatingRewards),
            ["pass"] = $"{Sort(user.CollectedBattlePassRewards)} / {Sort(user.CollectedBattlePassPremiumRewards)}",
            ["bought"] = Sort(user.PurchasedBankItems.Where(user.Storage.MobileBankItems.ContainsKey)),
            ["chests"] = Sort(user.BankLootboxesInProgress.Keys),
            ["videos"] = $"{user.ChestAdProgress.Value}",
            ["leftovers"] = string.Join(' ', user.BattlePassLastSeasonsRewards),
            ["deals"] = string.Join(' ', user.DailyOffers.Select(static offer => $"{offer.OfferId}{(offer.IsBought ? "!" : "")}")),
        };
        Add("money", user.Money, static amount => $"{amount.Value}");
        Add("skill", user.Skills, static skill => $"{skill.Value}");
        Add("quest", user.Quests, static quest => $"{quest.Status} {quest.Value}/{quest.Goal}");
        Add("community", user.CommunitiesStatuses, static status => $"{status}");
        foreach (var card in user.AvailCards)
        {
            parts[$"card {card.CardId}"] = $"{card.LevelIndex} {card.Count}";
        }

        // A day's free maps aren't compared, because the game shows them before the server gives them.
        foreach (var item in user.Items.Where(item => item.Count > 0 && item.Item != user.Storage.AdventureSettings.CurrencyItem))
        {
            // Items with a count of zero are left out, so one that was used up equals one that has
            // no entry.
            parts[$"item {item.ItemId}"] = $"{item.Count}";
        }

        foreach (var letter in user.MailBox)
        {
            parts[$"letter {letter.LetterId}"] = $"{letter.IsOpened.Value} {letter.IsEarned.Value}";
        }

        foreach (var stage in user.ChallengeCollectionData.ChallengeCollection.SelectMany(static challenge => challenge.StageCollection))
        {
            parts[$"challenge {stage.ChallengeData.Id} {stage.Id}"] =
                $"{stage.IsCompleted} {string.Join(' ', stage.TaskCollection.Select(static task => $"{task.Status}:{task.Value}"))}";
        }

        foreach (var adventure in user.AdventureCollection)
        {
            parts[$"event {adventure.Id}"] = $"{Sort(adventure.ClaimedRewards)} {string.Join(' ', adventure.StageCollection
                .SelectMany(static stage => stage.GoalCollection).Select(static goal => $"{goal.Id}.{goal.Stage}:{goal.Status}:{goal.Value}"))}";
        }

        return parts;

        static string Sort(IEnumerable<int> ids) => string.Join(' ', ids.Order());

        // Writes one entry for each key of a map. The word in front keeps maps apart that share
        // keys, for example "money 3" and "skill 3".
        void Add<TKey, TValue>(string what, Dictionary<TKey, TValue> map, Func<TValue, string> describe)
            where TKey : notnull
        {
            foreach (var (key, value) in map)
            {
                parts[$"{what} {key}"] = describe(value);
            }
        }
    }

    private void Do(int chance)
    {
        // The first matching case wins, so order matters. With a server, 0 to 14 kills it and 15
        // to 24 reloads the game. Without one, 0 to 199 brings it back and all else is a touch, so
        // the other disturbances happen only while a server runs.
        switch (chance)
        {
            case < 15 when Server != null:
                Note("the server dies");
                KillServer();
                break;
            case < 200 when Server == null:
                Note("the server is back");
                StartServer();
                break;
            case < 25:
                Note("the game loads anew");
                Streams.Raise(SyncEvent.ReloadApp);
                break;
            case < 32:
                Note("the game is closed and opened");
                EndGame();
                StartGame();
                break;
            case < 42:
                Note("the window goes or comes");
                Stage.IsMinimized = !Stage.IsMinimized;
                break;
            case < 45:
                Stage.Size = Windows[_chance.Next(Windows.Length)];
                Note($"the window is {Stage.Size}");
                break;
            case < 51:
                Note("hours go by");
                // Passes 1 to 39 hours, so the date changes in some cases and not in others.
                Pass(TimeSpan.FromHours(_chance.Next(1, 40)));
                break;
            case < 73:
                Note("a key");
                Finish(new ScriptedHand(Stage).Strike(_chance.Next(2) == 0 ? Key.Escape : Key.Enter));
                break;
            case < 130:
                Note("a drag");
                Finish(new ScriptedHand(Stage).Drag(SomePlace(), SomePlace(), _chance.Next(2, 12), throws: true));
                break;
            default:
                Touch();
                break;
        }

        // Two actions out of three are followed by a wait of up to one second, or up to ten in one
        // case out of ten. After the others, the next action comes at once.
        if (_chance.Next(3) > 0)
        {
            StepSeconds((float)_chance.NextDouble() * (_chance.Next(10) == 0 ? 10f : 1f));
        }
    }

    private void Touch()
    {
        var usable = FindUsableButtons();
        if (usable.Count == 0)
        {
            // Lets time pass, so that a screen without usable buttons can change before the next
            // try.
            StepSeconds(0.5f);
            return;
        }

        // The player mostly presses buttons that they haven't pressed often.
        var top = Project.AppContext.TopScreen.Value;
        // Draws four buttons, possibly the same one repeatedly, and takes the least touched. If
        // their counts are 5, 0, 3 and 5, the second wins; on a tie, the first drawn does.
        var chosen = Enumerable.Range(0, 4).Select(_ => usable[_chance.Next(usable.Count)]).MinBy(button => _touched.GetValueOrDefault(Describe(button)))!;
        _touched[Describe(chosen)] = _touched.GetValueOrDefault(Describe(chosen)) + 1;
        Note(Describe(chosen));
        Finish(new ScriptedHand(Stage).Click(chosen.Node));

        string Describe(Button button) => $"{top}: {button.Node.Name} of {button.Node.Parent?.Name}";
    }

    private Vector2 SomePlace() => new(_chance.Next((int)Stage.Size.X), _chance.Next((int)Stage.Size.Y));

    /// <summary>
    /// Until runs the game while the hand is still at work, so the deed is over before the caller
    /// goes on.
    /// </summary>
    private void Finish(Task deed) => Until(() => deed.IsCompleted, "a touch");

    private void Note(string deed) => _deeds.Add($"{Stage.Loop.Clock.RealTime:0.0} {deed}");

    /// <summary>
    /// Closes whatever is in the way until the home screen is open, as a player would who only wants to go home.
    /// </summary>
    private void ComeHome()
    {
        Note("the player wants to go home");
        // Do may have left the window minimized and the server dead, so both are put right before
        // the search for a way home.
        Stage.IsMinimized = false;
        if (Server == null)
        {
            StartServer();
        }

        for (var end = Stage.Loop.Clock.RealTime + LongestWayHome; Stage.Loop.Clock.RealTime < end; StepSeconds(0.5f))
        {
            var top = Project.AppContext.TopScreen.Value;
            // Having the home screen on top isn't enough: the app must also be in its base phase,
            // the screen opened and the pointers unlocked, so that the player could act again.
            if (top == ScreenType.Home && Project.AppContext.AppPhase.Value == AppPhase.Base && ScreenType.Home.IsOpened() && !Stage.Pointers.IsLocked)
            {
                return;
            }

            // If the top screen has no window yet, this round only waits for the half second in
            // the loop's header.
            if (Window.GetWindow(top) != null)
            {
                if (FindWayOut() is { } way)
                {
                    Note($"{top}: {way.Node.Name}");
                    Finish(new ScriptedHand(Stage).Click(way.Node));
                }
                else
                {
                    // Without a way out, any usable button will do. Touch prefers those with few
                    // clicks, so repeated rounds tend to try different ones.
                    Touch();
                }
            }
        }

        // Reached only when the time is up, since success returns from within the loop.
        Assert.Fail(
            $"The player never came home. On top: {Project.AppContext.TopScreen.Value}, locked: {Stage.Pointers.IsLocked}\n"
                + string.Join('\n', _deeds.TakeLast(60)));
    }
}
