using Kesh.Client.App.Unwatched;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Commands;
using Kesh.Server.Commands.Fights;
using Kesh.Server.Game;
using Kesh.Server.Rooms;

namespace Kesh.Benchmarks.Balance;

/// <summary>Sends the results of a player's matches to a real server, and adds up the value of the rewards.</summary>
internal sealed class Purse : IDisposable
{
    /// <summary>Value of a gem, in gold. The shop sells gold for gems at about this rate.</summary>
    private const int GoldForGem = 10;

    /// <summary>
    /// Time that passes at the server with each match, in seconds. The server limits how often it pays for matches, so
    /// each one needs some time.
    /// </summary>
    private const int SecondsPerMatch = 60;

    private readonly Storage _storage;
    private readonly AdventurePlayer _player;
    private readonly SimulatedClock _clock = new();
    private readonly AccountStore _accounts = new(null);
    private readonly GameServer _server;
    private readonly Link _link = new();
    private readonly Amf _state;
    private int _number;

    public Purse(Storage storage, AdventurePlayer player)
    {
        (_storage, _player) = (storage, player);
        var matchmaker = new Matchmaker(storage, new RoomGuests(_clock), _clock, TimeSpan.Zero);
        _server = new GameServer(_accounts, AllCommands.Create(storage, matchmaker), new PlayerRules(storage), _clock);
        var (uid, key) = _server.Login("device");
        _server.Receive(_link, new Amf { ["rc"] = "auth", ["sq"] = "auth;0", ["cid"] = $"{uid}", ["key"] = key });
        _state = _accounts.Find(uid)!.State;
    }

    public int Matches { get; private set; }

    /// <summary>
    /// Value of all gold, gems and cards that the player has earned so far, in gold. The value of a card is the price
    /// of all its upgrades, divided by the number of cards that they need.
    /// </summary>
    public double Earned { get; private set; }

    public void SetOut(int map)
    {
        _state["items"][$"{map}"] = 1;
        Ask("adventureStart", new Amf { ["itemId"] = map });
    }

    public void Book(string type, Bot opponent, bool isWon, int wonRounds)
    {
        Matches++;
        _clock.Advance(SecondsPerMatch);
        (_state["rating"], _state["ratingMax"]) = (_player.League.Rating - 50, _player.League.Rating - 50);
        var before = Count();
        Amf Fight() => new() { ["type"] = type, ["botId"] = opponent.Id, ["opponentRating"] = _player.League.Rating - 50 };
        Ask("fightStarted", Fight());
        var result = Fight();
        (result["battleResult"], result["winRoundCount"], result["fightNumber"]) = (isWon ? 1 : 2, wonRounds, Matches);
        Ask("fightFinish", result);
        Earned += Count() - before;
    }

    public void Dispose() => _server.Dispose();

    private double Count()
    {
        var money = _state["money"];
        return money.GetInt($"{(int)MoneyId.Gold}") + (GoldForGem * money.GetInt($"{(int)MoneyId.Gems}"))
            + _state["cards"].Content.Sum(card => card.Value.GetInt("count") * GoldFor(_storage.Cards[int.Parse(card.Key)].Rarity!));
    }

    private static double GoldFor(CardRarity rarity) =>
        (double)rarity.Upgrades.Sum(static step => step.Money) / rarity.Upgrades.Sum(static step => step.CardCost);

    private void Ask(string name, Amf message)
    {
        (message["rc"], message["sq"]) = (name, $"{name};{++_number}");
        if (!_server.Receive(_link, message))
        {
            throw new InvalidOperationException($"The server refuses {name}");
        }
    }

    private sealed class Link : ClientLink
    {
        public override void SendFrame(byte[] frame)
        {
        }

        public override void Close() => throw new InvalidOperationException("The server has closed the connection");
    }
}
