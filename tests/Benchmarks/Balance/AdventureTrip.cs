using Kesh.Client.Battle.Match.Adventure;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Time;
using Kesh.Runtime;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Modes;
using Kesh.Simulation.Numbers;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Simulates adventure runs of one player, who always takes the first of several offers and plays like a bot of their
/// league.
/// </summary>
internal sealed class AdventureTrip(Storage storage, FightContent content, AdventurePlayer player, FightRandom random)
{
    public BotDuel Matches { get; } = new(storage, content);

    /// <summary>Names of the opponents, modifiers and battlefields in each run so far.</summary>
    public List<HashSet<string>> Met { get; } = [];

    /// <summary>Plays a run for as long as the player wins. Returns the number of matches that they have won.</summary>
    /// <param name="most">Maximum number of matches, after which the player leaves the run.</param>
    /// <param name="finished">Called after each match, with the opponent and whether the player won.</param>
    public int Run(int most = int.MaxValue, Action<Bot, bool>? finished = null)
    {
        var user = new UserInfo(new ServerTime(TimeProvider.System), new PersistentSettings());
        var manager = new AdventureManager(storage, user);
        var route = new AdventureRun(storage, random, random, static error => throw new InvalidOperationException(error));
        var deck = manager.GenerateDecks(player.Cards, null)[0];
        user.AdventureMode.InsertModifier(manager.GenerateModifiers(onStart: true)[0]);
        var settings = storage.AdventureSettings;
        var (lives, difficulty) = (settings.CountLifes, 0);
        var met = new HashSet<string>();
        Met.Add(met);
        most = int.Min(most, settings.MaxMatches);
        for (var match = 1; match <= most; match++)
        {
            var bot = route.GenerateBot(player.League.Rating, difficulty);
            met.UnionWith([bot.Title, route.GetSkinPath() ?? "", .. user.AdventureMode.Modifiers.Select(static entry => entry.Modifier.Title)]);
            var rules = FightRules.Create(FightMode.Adventure, storage, new FightRulesConf
            {
                League = player.League, Bot = bot, Modifiers = [.. user.AdventureMode.Modifiers.Select(static entry => (entry.Modifier, entry.Rank))],
            });
            var opponent = BotPlayer.Create(bot, int.Max(1, player.CastleLevel + bot.CastleLevel), player.CastleLevel - 1, random);
            var self = new BotPlayer(random.Pick(player.League.GetUsualBots()), deck.Cards, player.CastleLevel);
            (lives, var left) = Matches.Run(rules, self, opponent, lives, random);
            finished?.Invoke(bot, lives > left);
            if (lives <= left)
            {
                return match - 1;
            }

            difficulty += route.GetsHarder(match) ? 1 : 0;
            deck.Cards.AddRange(AdventureManager.GenerateDeck(3, [], player.Cards, deck).Cards.Take(1));
            if (manager.GenerateModifiers(onStart: false) is [var modifier, ..])
            {
                user.AdventureMode.InsertModifier(modifier);
            }
        }

        return most;
    }
}
