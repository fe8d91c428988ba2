using System.Globalization;
using Kesh.Content.Economy;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// A player uses one account on two devices, and changes between them all the time: in the middle of a purchase, a duel
/// or a new deck, just when a connection breaks, or after a tap without one. Nothing may be paid twice, lost or stuck.
/// </summary>
/// <remarks>
/// Environment variables for the long trial: KESH_SECONDS=1800 sets how long the player plays, in game time. KESH_SEED
/// sets the seed.
/// </remarks>
public sealed class TwoDevicesTests
{
    /// <summary>Amount of gems and of keys with which the player begins.</summary>
    private const int Wealth = 1_000_000;

    /// <summary>
    /// Shortest average time between two duels, in seconds. These duels are over much faster than real ones, and the
    /// server doesn't count results that come too fast.
    /// </summary>
    private const int SecondsForDuel = 35;

    [Fact]
    public void A_player_who_changes_between_two_devices_pays_once_and_loses_nothing() => Play(seconds: 30, seed: 3);

    [Fact(Explicit = true)]
    public void A_player_changes_between_two_devices_for_half_an_hour() => Play(
        int.Parse(Environment.GetEnvironmentVariable("KESH_SECONDS") ?? "1800", CultureInfo.InvariantCulture),
        int.Parse(Environment.GetEnvironmentVariable("KESH_SEED") ?? "1", CultureInfo.InvariantCulture));

    private static void Play(int seconds, int seed)
    {
        using var games = new SeveralGames(typeof(DeviceGame), isDev: true, 2, seed);
        new RovingPlayer(games, new Random(seed)).Play(seconds);
    }

    private sealed class RovingPlayer(SeveralGames games, Random random)
    {
        private readonly List<string> _deeds = [];
        private readonly MobileBankItems _bowl = games.Content.FindGold()[0];
        private readonly MobileBankItems _chest = games.Content.FindChest(MobileBankItems.BehaviourE.keys);

        /// <summary>How often each purchase was confirmed, and how often its end remained unknown.</summary>
        private readonly Dictionary<string, (int Sure, int Unsure)> _purchases = [];

        /// <summary>The last deck that was confirmed, then all later ones whose end remained unknown.</summary>
        private readonly List<string> _decks = [];

        private readonly double _begin = games.Now;
        private int _duels;
        private long _uid;
        private string _code = "";

        private double Now => games.Now - _begin;

        private string Bowl => $"buy {_bowl.Id}";

        private string Chest => $"buy {_chest.Id}";

        public void Play(int seconds)
        {
            var first = games.Players[0];
            _uid = Ask(first).Uid;
            _decks.Add(Ask(first).Deck);
            _purchases[Bowl] = _purchases[Chest] = (0, 0);
            Assert.True(Do(first, "earn") == true);
            TakeCode(first);
            while (Now < seconds)
            {
                var device = games.Players[random.Next(2)];
                ComeTo(device);
                switch (random.Next(12))
                {
                    case < 4:
                        Buy(device, Bowl);
                        break;
                    case < 6:
                        Buy(device, Chest);
                        break;
                    case < 9:
                        ChangeDeck(device);
                        break;
                    case < 11 when _duels * SecondsForDuel <= Now:
                        Fight(device);
                        break;
                    case 11:
                        TakeCode(device);
                        break;
                }
            }

            Compare();
        }

        /// <summary>Compares what the server has with what the player did.</summary>
        private void Compare()
        {
            // Each device may still have the result of a duel, which it sends when the player comes back to it.
            ComeTo(games.Players[0]);
            ComeTo(games.Players[1]);
            ComeTo(games.Players[0]);
            var end = Ask(games.Players[0]);
            var wins = games.Players.Sum(static player => player.Game.Told.Count(static line => line == "result 1"));
            var (bowls, chests) = ((Wealth - end.Gems) / (double)PriceOf(_bowl), end.Maps);
            var report = $"{end}, {wins} victories, {_purchases[Bowl]} bowls, {_purchases[Chest]} chests, decks {string.Join(' ', _decks)}\n"
                + $"{string.Join('\n', _deeds)}\n\n{games.Describe()}";
            Console.Error.WriteLine($"{_deeds.Count} deeds: {end}, {wins} victories, {_purchases[Bowl]} bowls, {_purchases[Chest]} chests");
            Assert.True(IsPossible(_purchases[Bowl], bowls) && IsPossible(_purchases[Chest], chests), report);
            Assert.True(end.Wins == wins && end.Keys == Wealth + CountWonKeys(wins) - (chests * PriceOf(_chest)), report);
            Assert.True(_decks.Contains(end.Deck), report);

            static int PriceOf(MobileBankItems item) => item.PriceAsInGame!.Data.Money;

            static bool IsPossible((int Sure, int Unsure) known, double real) => real >= known.Sure && real <= known.Sure + known.Unsure;
        }

        /// <summary>Returns how many keys the player gets for victories. There is a limit for each day.</summary>
        private int CountWonKeys(int wins)
        {
            var limit = games.Content.GetMoneyType((int)MoneyId.Keys)!.BehaviourAsDailyLimit!.LimitSkill!.Code;
            return Math.Min(wins * games.Content.SortedLeagues[0].WinReward.BonusId.Sum(MoneyId.Keys), games.Content.BaseSkills[limit]);
        }

        private void Buy(SeveralGames.Seat device, string what)
        {
            var (sure, unsure) = _purchases[what];
            _purchases[what] = Do(device, what, mayLeave: true) switch
            {
                true => (sure + 1, unsure),
                false => (sure, unsure),
                null => (sure, unsure + 1),
            };
        }

        private void ChangeDeck(SeveralGames.Seat device)
        {
            var cards = _decks[0].Split(',');
            random.Shuffle(cards);
            var deck = string.Join(',', cards);
            var isDone = Do(device, $"deck {deck}", mayLeave: true);
            if (isDone == true)
            {
                _decks.Clear();
            }

            if (isDone != false)
            {
                _decks.Add(deck);
            }
        }

        private void Fight(SeveralGames.Seat device)
        {
            _deeds.Add($"{Now:F1} {device.Name}: duel");
            _duels++;
            device.Do("duel");
            games.Step(random.Next(600));
        }

        private void TakeCode(SeveralGames.Seat device)
        {
            Assert.True(Do(device, "code") == true, games.Describe());
            _code = device.Game.Told[^1].Split(' ')[^1];
        }

        /// <summary>
        /// Returns true if the game has confirmed the deed, false if the deed must never be carried out, and null if
        /// the player doesn't know how it ended.
        /// </summary>
        /// <param name="mayLeave">Whether the player may leave the device at once, or lose the connection.</param>
        private bool? Do(SeveralGames.Seat device, string what, bool mayLeave = false)
        {
            if (mayLeave && random.Next(4) == 0)
            {
                return DoOffline(device, what);
            }

            var before = device.Game.Told.Count;
            var (isHasty, losesReply) = (mayLeave && random.Next(4) == 0, mayLeave && random.Next(4) == 0);
            _deeds.Add($"{Now:F1} {device.Name}: {what}{(isHasty ? ", hastily" : "")}{(losesReply ? ", without a reply" : "")}");
            if (losesReply)
            {
                device.Do("lose");
            }

            device.Do(what);
            if (isHasty || losesReply)
            {
                games.Step(random.Next(4));
                return IsDone() ? true : null;
            }

            games.Until(
                () =>
                {
                    if (IsDone() || (mayLeave && device.Game.Told.Skip(before).Contains("replaced")))
                    {
                        return true;
                    }

                    // The connection may still break because of the previous deed.
                    device.Do("return");
                    return false;
                },
                what, 60);
            return IsDone() ? true : null;

            bool IsDone() => HasDone(device, what, before);
        }

        /// <summary>
        /// The player does something without a connection and reads that it is lost. Then they either try again, or
        /// continue on the other device and come back later.
        /// </summary>
        private bool DoOffline(SeveralGames.Seat device, string what)
        {
            var (before, goesAway) = (device.Game.Told.Count, random.Next(2) == 0);
            _deeds.Add($"{Now:F1} {device.Name}: {what}, offline{(goesAway ? ", then elsewhere" : "")}");
            device.Do("unplug");
            device.Do(what);
            games.Until(() => device.Game.Told.Skip(before).Contains("connection lost"), "word of the lost connection", 60);
            if (goesAway)
            {
                ComeTo(games.Players.First(other => other != device));
                ComeTo(device);
                return false;
            }

            games.Until(
                () =>
                {
                    device.Do("return");
                    return HasDone(device, what, before);
                },
                what, 60);
            return true;
        }

        private static bool HasDone(SeveralGames.Seat device, string what, int before) =>
            device.Game.Told.Skip(before).Any(line => line.StartsWith($"done {what}", StringComparison.Ordinal));

        /// <summary>
        /// Goes to a device and waits until the player can play there. Signs in again if a new code has signed out the
        /// device since.
        /// </summary>
        private void ComeTo(SeveralGames.Seat device)
        {
            Return();
            if (Ask(device).Uid != _uid)
            {
                _deeds.Add($"{Now:F1} {device.Name}: signs in");
                device.Do($"enter {_code}");
                games.Until(() => device.Game.IsHome && Ask(device).Uid == _uid, "the player's account", 60);
                Return();
            }

            // The other game looks ready until it receives the message that the player has continued here. A real
            // player can't return to it within that moment.
            games.Until(
                () => games.Players.All(other => other == device || Ask(other) is not { IsConnected: true } there || there.Uid != _uid),
                "the other game to give way", 60);

            void Return() => games.Until(
                () =>
                {
                    device.Do("return");
                    return device.Game.IsHome;
                },
                $"{device.Name}. The player did:\n{string.Join('\n', _deeds.TakeLast(20))}\n", 600);
        }

        private static Holdings Ask(SeveralGames.Seat device)
        {
            device.Do("tell");
            var words = device.Game.Told[^1].Split(' ');
            var numbers = words[1..^1].Select(static word => int.Parse(word, CultureInfo.InvariantCulture)).ToArray();
            return new Holdings(numbers[0], numbers[1], numbers[2], numbers[3], numbers[4], numbers[5], numbers[6] == 1, words[^1]);
        }

        private sealed record Holdings(long Uid, int Gems, int Keys, int Maps, int Fights, int Wins, bool IsConnected, string Deck);
    }
}
