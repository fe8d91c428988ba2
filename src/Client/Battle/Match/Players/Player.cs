using System.Reflection;
using System.Text.Json;
using Kesh.Client.Battle.Match.Bots;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Shop;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Core.Time;
using Kesh.Runtime;
using Kesh.Simulation.Modes;
using Kesh.Simulation.Units;
using R3;

namespace Kesh.Client.Battle.Match.Players;

/// <summary>One participant of a battle as every client sees him, human or not.</summary>
public sealed class Player(Storage storage, PlayerReadyData data, List<CardInfo> deck, BotBehaviour bot) : IDisposable
{
    /// <summary>Ids of shop cards that each seat has to itself.</summary>
    public const int MaxUniqIndex = 100;

    private static readonly JsonSerializerOptions Indented = new() { WriteIndented = true };

    private readonly ShopRoll _roll = new(storage, deck);
    private BotBehaviour? _bot = bot;

    public int PlayerId => data.PlayerId;

    /// <summary>The bot that plays on for him, or the one that he is.</summary>
    public int ReplaceBotId => data.ReplaceBotId;

    /// <summary>Empty for bots.</summary>
    public string PhotonUserId => data.PhotonUserId;

    public string Nick => data.Nick;

    public string Version => data.Version;

    public string AvatarPath => data.AvatarPath;

    public string AvatarFramePath => data.AvatarFramePath;

    public int CastleLevel => data.CastleLevel;

    public Team Team => data.Team;

    /// <summary>His seat within the team.</summary>
    public int CoopOrder => data.CoopOrder;

    /// <summary>He was the master when he came.</summary>
    public bool IsHost => data.IsHost;

    public int FightsCount { get; set; } = data.FightsCount;

    public int WinsCount { get; set; } = data.WinCount;

    /// <summary>After a few fights the rate says nothing but how these went.</summary>
    public bool HasWinRate => FightsCount >= 10;

    /// <summary>Percents.</summary>
    public int WinRate => (int)Math.Round((double)WinsCount / int.Max(1, FightsCount) * 100.0);

    public int Rating { get; set; } = data.Rating;

    public int RatingMax { get; set; } = data.RatingMax;

    /// <summary>Played by the master, from the start or since he left.</summary>
    public bool IsBot { get; set; } = data.IsBot;

    /// <summary>He has no more to place in this round.</summary>
    public bool IsReadyForFight { get; set; }

    /// <summary>It is his turn, in co-op fights.</summary>
    public bool IsPicked { get; set; }

    public FightResultType BattleResult { get; set; }

    /// <summary>Of his shop cards' ids.</summary>
    public int NextUniqIndex { get; set; }

    /// <summary>The strongest card stands in the middle.</summary>
    public IReadOnlyList<CardInfo> Deck => deck;

    /// <summary>None for bots.</summary>
    public RoomPlayer? PhotonPlayer { get; set; }

    /// <summary>Ends his turn, in co-op fights.</summary>
    public RealtimeTimer PickTimer { get; } = new(FrameLoop.Current);

    /// <summary>Cards that he may still place.</summary>
    public ReactiveProperty<int> Summons { get; } = new(0);

    public ShopData ShopData { get; } = new();

    /// <summary>What the rules of a fight ask about him.</summary>
    public BattleSeat Seat => new(Team, CoopOrder)
    {
        CastleLevel = CastleLevel, RatingMax = RatingMax, Summons = Summons.Value,
    };

    /// <summary>What the game server wants to know of him.</summary>
    public FightParticipant Participant => new(PlayerId, Team, CoopOrder, Rating, RatingMax, IsBot, ReplaceBotId);

    private byte SeatGroup => NetworkUtils.GetInterestGroup((int)Team, CoopOrder);

    /// <summary>New offers for a round. The master does this and tells the others.</summary>
    /// <param name="summonSequence">The cards of a scripted fight and where they go; none in any other.</param>
    public void FillBattleShop(IReadOnlyList<ScriptedCard>? summonSequence)
    {
        ShopData.Cards.Clear();
        if (summonSequence != null)
        {
            Log.Info($"#logic# FillBattleShop #{PlayerId}: Player summon sequence: {summonSequence.Count}");
            foreach (var card in summonSequence)
            {
                ShopData.Cards.Add(new ShopCard
                {
                    UniqId = GetNextCardUniqId(), CardId = card.CardId, LevelIndex = card.LevelIndex, Coords = card.Coords,
                });
            }

            return;
        }

        Log.Info($"#pve# #logic# FillBattleShop #{PlayerId}: Player summons: {Summons.Value}");

        // Without a deck there is nothing to offer.
        while (ShopData.Cards.Count < Summons.Value && _roll.GetNextCardUnit() is { } card)
        {
            ShopData.Cards.Add(new ShopCard
            {
                UniqId = GetNextCardUniqId(), CardId = card.CardId, LevelIndex = card.LevelIndex,
            });
        }

        Log.Info($"#pve# #logic# FillBattleShop #{PlayerId}: Cards count: {ShopData.Cards.Count}");
    }

    public int GetNextCardUniqId() => (MaxUniqIndex * SeatGroup) + NextUniqIndex++;

    /// <summary>Takes the first offer of that card.</summary>
    public void OnBuyCardUnit(int cardId)
    {
        var index = Summons.Value > 0 ? ShopData.Cards.FindIndex(offer => offer.CardId == cardId) : -1;
        if (index >= 0)
        {
            ShopData.Cards.RemoveAt(index);
            Summons.Value--;
        }
    }

    /// <summary>What he still has of his offers. His squads tell it: nobody has to believe what he says of his cards.</summary>
    public void Hold(IReadOnlyCollection<ShopCard> hand)
    {
        Summons.Value += hand.Count - ShopData.Cards.Count;
        ShopData.Cards.Clear();
        ShopData.Cards.AddRange(hand);
    }

    /// <summary>The battle is over.</summary>
    public void CountFight()
    {
        FightsCount++;
        if (BattleResult != FightResultType.Defeat)
        {
            WinsCount++;
        }
    }

    public void RoundFinished() => _roll.AllowRepetitions();

    /// <summary>Tells this participant alone.</summary>
    public void Send(BaseData record)
    {
        if (record.GetType().GetCustomAttribute<NetworkEventAttribute>() is { } e)
        {
            var isAtMaster = PhotonPlayer is { IsMasterClient: true } && !IsBot;
            NetworkUtils.Send(
                (NetPlayerEvent)e.Type,
                record,
                isAtMaster ? NetworkUtils.OptionsMaster : NetworkUtils.PlayerGroupOptions[SeatGroup]);
        }
    }

    /// <param name="squad">What stands already, when the bot takes over.</param>
    public void ActivateBot(List<SquadUnitInfo>? squad = null)
    {
        IsBot = true;
        _bot?.Activate(squad);
    }

    /// <summary>
    /// A bot places his cards from now on, but he stays who he is: for the player of this machine, who still gets his messages.
    /// </summary>
    public void LetBotPlay() => _bot?.Activate(null);

    /// <summary>He stays a bot; somebody else plays him.</summary>
    public void DeactivateBot() => _bot?.Deactivate();

    public void PerformBotLogic() => _bot?.Perform();

    public void Dispose()
    {
        _bot?.Dispose();
        _bot = null;
        PickTimer.Stop();
        ShopData.Cards.Clear();
        Summons.Value = 0;
    }

    /// <summary>For the log.</summary>
    public Dictionary<string, object> ToDictionary() => new()
    {
        ["PlayerId"] = PlayerId, ["IsMaster"] = IsHost, ["Team"] = $"{Team}", ["IsReadyForFight"] = IsReadyForFight, ["Nick"] = Nick,
        ["Version"] = Version, ["CastleLevel"] = CastleLevel, ["Avatar"] = AvatarPath, ["AvatarFrame"] = AvatarFramePath,
    };

    public override string ToString() => JsonSerializer.Serialize(ToDictionary(), Indented);
}
