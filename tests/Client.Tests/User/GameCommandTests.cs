/*
 * Tests the messages that the game's commands send to the server, and how unsent commands are kept
 * in the settings. The message tests build a command, turn it into an Amf with ToAmf and compare
 * its text or single fields. The cache tests store commands through one CommandsCache and load
 * them through another that shares the same PersistentSettings, as after a restart.
 */
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Net.Commands;
using Kesh.Runtime;
using Kesh.Simulation.Units;

namespace Kesh.Client.Tests.User;

public sealed class GameCommandTests : IDisposable
{
    /// <summary>
    /// Takes log messages and drops them. The test framework creates and disposes an instance for
    /// each test, so the sink lasts for one test only.
    /// </summary>
    private readonly IDisposable _quiet = Log.AddSink((_, _) => { });

    public void Dispose() => _quiet.Dispose();

    [Fact]
    public void The_fields_of_a_command_are_sent_in_order_with_its_number_and_name_last()
    {
        // The number follows the name in "sq". A command that hasn't been given one sends 0, as
        // the next lines show.
        AssertWire("cardId=17; sq=cardUpgrade;12; rc=cardUpgrade; ", new CardUpgradeCommand(17) { UniqId = 12 });
        AssertWire("sq=checkQuests;0; rc=checkQuests; ", new CheckQuestsCommand());
        AssertWire(
            "cards={ 5={ count=2;  }; 7={ count=1;  };  }; sq=setUserData;0; rc=setUserData; ",
            new SetCardCommand((5, 2), (7, 1)));
        AssertWire("money={ 1=10; 2=20; 3=30;  }; sq=setUserData;0; rc=setUserData; ", new SetCurrencyCommand(10, 20, 30));
        // The message holds one less than the constructor's argument: 3 is sent as 2.
        AssertWire("stage=2; sq=skipCareerTo;0; rc=skipCareerTo; ", new SkipCareerToCommand(3));
        Assert.True(new ClientUserEventCommand("a", "b").ToAmf()["param"].IsUndef());
    }

    [Fact]
    public void A_duel_against_a_bot_names_the_bot()
    {
        // The bot has a player number of its own, 2, but the messages name it by ReplaceBotId and
        // give 0 as the opponent.
        var bot = new FightParticipant(2, Team.Red, 0, 900, 950, IsBot: true, ReplaceBotId: 7);
        var started = new FightStartedCommand(1, FightMode.Duel, 0, bot, []).ToAmf();
        AssertFields(started, ("botId", "7"), ("opponentUid", "0"), ("type", "duel"), ("deckIndex", "1"));

        var finished = new FightFinishCommand(Duel, Self, [Self, bot]).ToAmf();
        AssertFields(finished, ("botId", "7"), ("opponentUid", "0"), ("isWinner", "1"));
        // Changes whenever a field is added to or removed from the message.
        Assert.Equal(27, finished.AssocSize());

        // Another battle may have exactly the same result. Its message must differ anyway, because the server would
        // otherwise take it for a repetition.
        Assert.NotEqual(finished.Encode(), new FightFinishCommand(Duel, Self, [Self, bot]).ToAmf().Encode());
    }

    [Fact]
    public void The_result_of_a_coop_battle_names_the_first_seat_and_the_opponent_in_the_opposite_one()
    {
        // The copied statistics still describe a fight against bot 7. The expected botId of 0
        // shows that the participants decide.
        var coop = Duel with { FightMode = FightMode.Coop };
        // The order is mixed, so taking the first entry or the first opponent would fail. The
        // opponent must be 1003, which has the same seat as Self in the other team.
        FightParticipant[] all =
        [
            new(1004, Team.Blue, 1, 1, 1, false, 0),
            Self,
            new(1002, Team.Red, 1, 1, 1, false, 0),
            new(1003, Team.Red, 0, 800, 810, false, 0),
        ];
        var finished = new FightFinishCommand(coop, Self, all).ToAmf();
        AssertFields(finished, ("hostUid", $"{Self.PlayerId}"), ("opponentUid", "1003"), ("opponentRating", "800"), ("botId", "0"));
        Assert.Equal("coop", new FightStartedCommand(1, FightMode.Coop, 0, all[2], []).ToAmf()["type"].StringValue());
    }

    [Fact]
    public void A_saved_result_is_the_same_after_loading_it()
    {
        var command = new FightFinishCommand(Duel, Self, [Self]);
        var settings = new PersistentSettings();
        var cache = new CommandsCache(settings, CachedCommands.Restorers);
        cache.Add(command);
        cache.Add(new SetTutorialPhaseCommand(4));

        // Equal bytes mean that even the part that makes two identical results differ is saved, so
        // a message sent again after loading is recognisable as a repetition.
        var kept = new CommandsCache(settings, CachedCommands.Restorers).LoadCommands();
        Assert.Equal(command.ToAmf().Encode(), kept[0].ToAmf().Encode());
        Assert.Equal(4, kept[1].ToAmf().GetInt("tutorialPhaseIndex"));
    }

    [Fact]
    public void A_starting_game_takes_over_saved_commands_of_closed_games_but_not_of_running_ones()
    {
        var settings = new PersistentSettings();
        // The first owner is this test's own process, which is running. The second, "1-1", stands
        // for a closed game.
        Keep(ProcessMark.Own, 6);
        Keep("1-1", 5);

        // Copies the second command to the key that earlier versions of the game used.
        settings.SetString(CommandsCache.CachedCommands, settings.GetString($"{CommandsCache.CachedCommands}.1-1"));

        var next = new CommandsCache(settings, CachedCommands.Restorers, "2-2");
        Assert.True(next.HasCachedCommand());
        // One 5 comes from the key of "1-1", the other from the key without an owner. The 6 stays
        // where it is, because its owner still runs.
        Assert.Equal([5, 5], Phases(next));
        next.Clear();
        // Clearing removes only what the new game had taken over, so the running one still finds
        // its command, and its key is the only one left.
        Assert.Equal([6], Phases(new CommandsCache(settings, CachedCommands.Restorers)));
        Assert.Single(settings.FindKeys(CommandsCache.CachedCommands));

        void Keep(string owner, int phase) =>
            new CommandsCache(settings, CachedCommands.Restorers, owner).Add(new SetTutorialPhaseCommand(phase));

        static IEnumerable<int> Phases(CommandsCache cache) =>
            cache.LoadCommands().Select(command => command.ToAmf().GetInt("tutorialPhaseIndex"));
    }

    private static FightParticipant Self { get; } = new(1000, Team.Blue, 0, 1000, 1000, false, 0);

    /// <summary>
    /// The tests share this object, so they make variants of it using "with" instead of changing
    /// it.
    /// </summary>
    private static FightStatistics Duel { get; } = new()
    {
        BattleResult = FightResultType.Victory,
        IsBotFight = true,
        OpponentId = 7,
        BattleTotalDuration = 60,
        Rounds = [new RoundStatistics(1000, 20.5f, 10, 0)],
        LastPlayerSquad = [new SquadUnitStatistics(3, true, 1, 2, 0, 0, 1)],
        DamagesInfo =
        [
            new DamageStatistics { UnitId = 3, IsCastleDamage = true, Column = 2, Damage = 10 },
            new DamageStatistics { UnitId = 3, DamagedUnitId = 4, IsKilled = true, OursIsAttacker = true, Damage = 5 },
        ],
        Heals = [1, 2],
        Modifiers = new Dictionary<int, int> { [5] = 1 },
    };

    /// <summary>
    /// Compares pairs, so a failure shows the field's name beside its value. Numbers are compared
    /// as text.
    /// </summary>
    private static void AssertFields(Amf message, params (string Key, string Value)[] fields) =>
        Assert.Equal(fields, fields.Select(field => (field.Key, message.GetString(field.Key))));

    /// <summary>
    /// Adds the outer braces, so the expected texts contain only the fields, including the space
    /// after the last semicolon.
    /// </summary>
    private static void AssertWire(string expected, CommandBase command) =>
        Assert.Equal($"{{ {expected} }}", command.ToAmf().ToMixArray().ToString());
}
