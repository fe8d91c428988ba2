/*
 * Records the sound events that the game raises while a player acts, and compares them with what
 * should be heard. The constructor subscribes to the events, and their handlers append to one
 * shared list in the order of arrival. A test brings the game to a certain point, usually clears
 * the list there, performs one action, lets time pass and then reads the list. The two battle
 * tests read the phase or the sound system step by step as well, because there the time at which a
 * sound plays matters too.
 */
using System.Text.Json;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Sounds;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests which sounds the game plays when the player does something.</summary>
public sealed class HeardSoundsTests : GameFixture
{
    /// <summary>
    /// The prefix tells the events apart: a bare path is a chain that starts, "no " one that stops,
    /// "to " a change of the background, and "back" the return to the previous background. A
    /// comparison with a bare path therefore ignores stops.
    /// </summary>
    private readonly List<string> _heard = [];
    private readonly IDisposable[] _listening;

    /// <summary>
    /// xUnit creates an instance for each test, so each one begins with an empty list and its own
    /// subscriptions, which Dispose ends.
    /// </summary>
    public HeardSoundsTests() => _listening =
    [
        Streams.Subscribe<SoundActionChainConfig?, object?>(SoundEvent.ExecuteChain, (chain, _) => _heard.Add(chain!.ConfigPath)),
        Streams.Subscribe<SoundActionChainConfig?, object?>(SoundEvent.StopChain, (chain, _) => _heard.Add("no " + chain!.ConfigPath)),
        Streams.Subscribe<SoundActionChainConfig?>(SoundEvent.BackgroundTo, chain => _heard.Add("to " + chain!.ConfigPath)),
        Streams.Subscribe(SoundEvent.BackgroundToPrevious, () => _heard.Add("back")),
    ];

    /// <summary>
    /// The pauses stand for a patient player, who clicks once a second, and an impatient one, who
    /// clicks ten times as often.
    /// </summary>
    [Theory]
    [InlineData(1f)]
    [InlineData(0.1f)]
    public void A_chest_sounds_once_when_it_opens_and_each_thing_in_it_sounds_too(float pause)
    {
        StartAtHome();
        var chest = User.Storage.VideoSettings.WinnerChestId!;
        ScreenType.Lootbox.Open(new LootboxWindowContext
        {
            Lootbox = chest, League = chest.DropCards[0].LeagueId, Type = LootboxWindow.Type.VideoChestOneButton, IsAfterWon = true,
        });
        Press(ScreenType.Lootbox, ButtonRole.Video);
        var window = WaitFor(ScreenType.Reward);
        StepSeconds(1.5f);
        // Opening the window must not sound like opening the chest. That sound belongs to the
        // click below.
        Assert.DoesNotContain("ui/chest", _heard);

        List<string> expected = ["ui/chest"];
        _heard.Clear();
        Click(window.GetButton(ButtonRole.Open)!.Button.Node);
        // Each pass notes the window's state if it has changed, clicks to continue and waits.
        // Starting with Reset keeps that state out of the expected sounds.
        for (var shown = StateRole.Reset; window.LastState != StateRole.Results; StepSeconds(pause))
        {
            if (window.LastState != shown)
            {
                shown = window.LastState;
                // Two cards in a row may share a state and add only one entry here, although each
                // may sound.
                expected.Add(shown switch { StateRole.Money => "ui/coins", StateRole.LuckCycle => "ui/gems", _ => "ui/card-take" });
            }

            Click(window.GetButton(ButtonRole.Overlay)!.Button.Node);
        }

        // The chest alone would prove little, so at least two rewards must have been seen as well.
        Assert.True(expected.Count > 2);
        // Distinct keeps the first occurrence of each name, so this compares which sounds occur
        // and in what order they first do. Coins, card, card and coins, card count as equal.
        Assert.Equal(expected.Distinct(), _heard.Where(static name => name is "ui/chest" or "ui/coins" or "ui/gems" or "ui/card-take").Distinct());
        // Distinct above would hide a chest that sounds twice.
        Assert.Single(_heard, "ui/chest");
    }

    [Fact]
    public void A_switch_sounds_once()
    {
        StartAtHome();
        ScreenType.Settings.Open();
        var settings = WaitFor(ScreenType.Settings);
        StepSeconds(0.5f);
        // Drops what was heard while the settings opened, since the whole list is compared below.
        _heard.Clear();
        Click(settings.GetToggle(ToggleRole.Music)!.Node);
        StepSeconds(0.5f);
        Assert.Equal(["ui/toggle"], _heard);
    }

    [Fact]
    public void Upgrades_have_a_sound_and_so_do_refused_ones_and_rewards_that_land()
    {
        StartAtHome();
        ScreenType.CardPopupWithTopPanel.Open(new CardWindowContext { CardInfo = User.AvailCards.First(User.CanUpgrade), FullMode = true });
        var card = UIController.GetScreenInfo(ScreenType.CardPopupWithTopPanel)!.Views.OfType<CardWindow>().Single();
        StepSeconds(0.6f);
        _heard.Clear();
        Click(card.GetButton(ButtonRole.Upgrade)!.Button.Node);
        StepSeconds(4f);
        Assert.Single(_heard, "ui/level-up");
        // Compares the order too: the four landings must follow each other from 1 to 4, each once.
        Assert.Equal(["ui/land-1", "ui/land-2", "ui/land-3", "ui/land-4"], _heard.Where(static name => name.StartsWith("ui/land")));

        _heard.Clear();
        // No time passes between this click and the check, so the refusal must be heard by the
        // time Click returns.
        Click(card.GetButton(ButtonRole.CantUpgrade)!.Button.Node);
        Assert.Equal(["ui/refuse"], _heard);
    }

    [Fact]
    public void Drums_and_brass_play_only_while_squads_fight_and_all_that_the_units_do_can_be_heard()
    {
        Tweaks.Instance.AutoPlay = true;
        StartAtHome();
        RunCommands("run_preconf_fight 901");
        Until(() => ScreenType.HudNew.IsOpened(), "the battle");
        _heard.Clear();
        var phase = Get<BattleContext>().BattlePhase;
        // Waiting for the phase to begin and then to end keeps the second pass from counting the
        // same fight again.
        for (var round = 0; round < 2; round++)
        {
            Until(() => phase.Value == BattlePhase.RoundFight, "the fight");
            Until(() => phase.Value != BattlePhase.RoundFight, "its end");
        }

        // EndsWith finds both the start and the stop, because the stop only has "no " in front.
        var changes = _heard.Where(static name => name.EndsWith("music/battle-fight")).ToList();
        // Only the last four entries count, which are a start and a stop for each of the two
        // rounds.
        Assert.Equal(["music/battle-fight", "no music/battle-fight", "music/battle-fight", "no music/battle-fight"], changes.Take(^4..));

        // A pan, a potlid, a goose and a ram fight each other. In the second round, a frog also shoots dumplings.
        string[] units =
        [
            "units/pan/create", "battle/shield", "battle/attack", "battle/hit-metal", "battle/hurt", "units/goose/death", "battle/shot-dumpling",
            "battle/land-dumpling",
        ];
        // Except leaves the sounds that were never heard, so a failure names them. Order and
        // repetition don't matter.
        Assert.Empty(units.Except(_heard));
    }

    [Fact]
    public void Each_rounds_result_has_its_tune_and_only_one_plays_at_a_time_even_after_the_battle()
    {
        var sounds = SoundAssets.ReadSettings(null);
        var start = sounds.GetBattleSound("round-start")!.Path;
        string[] ends = [sounds.BattleRoundWinSound!.Path, sounds.BattleRoundDefeatSound!.Path, "battle/round-draw"];
        string[] tunes = [start, .. ends, "ui/victory", "ui/defeat"];
        var played = new HashSet<string>();
        Tweaks.Instance.AutoPlay = true;
        StartAtHome();
        (User.Storage.GameSettings.WinRoundsCount, User.Storage.GameSettings.MaxRoundsCount) = (2, 3);
        var expected = new List<string>();
        // The handler translates each result into its tune when the round ends, which gives the
        // order that the heard tunes must have.
        using var results = Streams.Subscribe<PlayerEndRoundData>(NetPlayerEvent.RoundFinished, round => expected.Add(round.RoundResult switch
        {
            FightResultType.Victory => ends[0],
            FightResultType.Defeat => ends[1],
            _ => ends[2],
        }));
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => ScreenType.HudNew.IsOpened(), "the battle");
        // The counter stands still while the battle is on and its screen is open, however long
        // that takes. Then 60 more steps follow, in which a tune that outlasts the battle could
        // still overlap another.
        for (var after = 0; after < 60; after += Project.AppContext.AppPhase.Value == AppPhase.Battle && ScreenType.HudNew.IsOpened() ? 0 : 1)
        {
            Step();
            // A sound that is already stopping doesn't count, so one tune may fade out while the
            // next begins.
            var playing = Get<SoundSystem>().Current.Where(static sound => !sound.Stopping).Select(static sound => sound.Container!.ConfigPath)
                .Where(tunes.Contains).ToList();
            Assert.True(playing.Count < 2, $"""
                {string.Join(" and ", playing)} play at the same time. If the sound of a round's start is new, Sounds.json needs an entry for it in "chains":
                "{start}": {JsonSerializer.Serialize(new { hiPriorityChains = ends })}
                """);
            played.UnionWith(playing);
            // Rounds are wound only while no tune plays, so that none is cut off, and only until
            // the player's first victory.
            if (playing.Count == 0 && played.Contains(start) && !expected.Contains(ends[0]))
            {
                Streams.Raise(DebugEvent.WindRound);
            }
        }

        Assert.Contains(start, played);
        Assert.True(played.Count > 2, string.Join(" and ", played));
        Assert.Contains(ends[0], expected);
        // Each result must start its tune exactly once and in order. Stops don't match, because
        // their entries begin with "no ".
        Assert.Equal(expected, _heard.Where(ends.Contains));
    }

    [Fact]
    public void The_music_of_a_search_plays_until_the_battle_has_loaded_or_the_player_cancels()
    {
        StartAtHome();
        _heard.Clear();
        Press(ScreenType.Home, ButtonRole.Fight);
        var search = WaitFor(ScreenType.SearchOpponent);
        search.GetButton(ButtonRole.Cancel)!.Button.Click();
        WaitFor(ScreenType.Home);
        StepSeconds(0.5f);
        // Interface sounds are left out. Background changes stay, because their entries begin with
        // "to " or are "back".
        Assert.Equal(["to music/loading", "back"], _heard.Where(static name => !name.StartsWith("ui")));

        // When the search closes, the music of the home screen normally continues. It must not if a duel follows.
        ScreenType.SearchOpponent.Open(FightMode.Duel);
        StepSeconds(0.5f);
        _heard.Clear();
        // No step separates the closing from the start of the duel, so the game learns of both
        // before its next frame.
        ScreenType.SearchOpponent.Close();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        Step();
        Assert.DoesNotContain("back", _heard);
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { LoneSearchTime = TimeSpan.FromDays(1) };

    public override void Dispose()
    {
        Array.ForEach(_listening, static subscription => subscription.Dispose());
        base.Dispose();
    }
}
