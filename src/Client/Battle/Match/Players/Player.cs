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

/// <summary>A participant of a battle, human or bot. Every client has an object for each of them.</summary>
public sealed class Player(Storage storage, PlayerReadyData data, List<CardInfo> deck, BotBehaviour bot) : IDisposable
{
    /// <summary>Number of card ids that are reserved for each seat.</summary>
    public const int MaxUniqIndex = 100;

    private static readonly JsonSerializerOptions Indented = new() { WriteIndented = true };

    private readonly ShopRoll _roll = new(storage, deck);
    private BotBehaviour? _bot = bot;

    public int PlayerId => data.PlayerId;

    /// <summary>Id of the bot that takes over if the player leaves, or that has played from the start.</summary>
    public int ReplaceBotId => data.ReplaceBotId;

    /// <summary>Id on the rooms' server; empty if the participant was a bot from the start.</summary>
    public string PhotonUserId => data.PhotonUserId;

    public string Nick => data.Nick;

    public string Version => data.Version;

    public string AvatarPath => data.AvatarPath;

    public string AvatarFramePath => data.AvatarFramePath;

    public int CastleLevel => data.CastleLevel;

    public Team Team => data.Team;

    /// <summary>Seat within the team, 0 or 1.</summary>
    public int CoopOrder => data.CoopOrder;

    /// <summary>Whether the player was the master when they joined the battle.</summary>
    public bool IsHost => data.IsHost;

    public int FightsCount { get; set; } = data.FightsCount;

    public int WinsCount { get; set; } = data.WinCount;

    /// <summary><see cref="WinsCount"/> in percent of <see cref="FightsCount"/>; 0 before the first battle.</summary>
    public int WinRate => (int)Math.Round((double)WinsCount / int.Max(1, FightsCount) * 100.0);

    public int Rating { get; set; } = data.Rating;

    public int RatingMax { get; set; } = data.RatingMax;

    /// <summary>
    /// Whether the participant counts as a bot, either from the start or because a bot has replaced the player.
    /// </summary>
    public bool IsBot { get; set; } = data.IsBot;

    /// <summary>Whether the player has finished placing cards in this round. Only the master updates this.</summary>
    public bool IsReadyForFight { get; set; }

    /// <summary>
    /// Whether it is the player's turn in a co-op battle. Only the master updates this. The other clients find it in
    /// the <see cref="Rounds.SharedState"/>.
    /// </summary>
    public bool IsPicked { get; set; }

    public FightResultType BattleResult { get; set; }

    /// <summary>Index from which the master makes the id of the player's next card.</summary>
    public int NextUniqIndex { get; set; }

    /// <summary>The player's cards, sorted so that the strongest one is in the middle.</summary>
    public IReadOnlyList<CardInfo> Deck => deck;

    /// <summary>The player as a member of the room when the battle began; null if they weren't in it.</summary>
    public RoomPlayer? PhotonPlayer { get; set; }

    /// <summary>Timer that ends the player's turn in a co-op battle.</summary>
    public RealtimeTimer PickTimer { get; } = new(FrameLoop.Current);

    /// <summary>Number of cards that the player may still place. For bots, only the master knows it.</summary>
    public ReactiveProperty<int> Summons { get; } = new(0);

    public ShopData ShopData { get; } = new();

    /// <summary>What the rules of a battle need to know about the player.</summary>
    public BattleSeat Seat => new(Team, CoopOrder)
    {
        CastleLevel = CastleLevel, RatingMax = RatingMax, Summons = Summons.Value,
    };

    /// <summary>What the server needs to know about the player.</summary>
    public FightParticipant Participant => new(PlayerId, Team, CoopOrder, Rating, RatingMax, IsBot, ReplaceBotId);

    private byte SeatGroup => NetworkUtils.GetInterestGroup((int)Team, CoopOrder);

    /// <summary>
    /// Chooses the cards that the player is offered in a round. Only the master does this; it sends the cards to the
    /// other clients.
    /// </summary>
    /// <param name="summonSequence">
    /// Cards that the battle specifies, with their cells; null to draw cards from the player's deck.
    /// </param>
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

        // A player without a deck gets no cards.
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

    /// <summary>Removes the first offer with this card and counts the card as placed.</summary>
    public void OnBuyCardUnit(int cardId)
    {
        var index = Summons.Value > 0 ? ShopData.Cards.FindIndex(offer => offer.CardId == cardId) : -1;
        if (index >= 0)
        {
            ShopData.Cards.RemoveAt(index);
            Summons.Value--;
        }
    }

    /// <summary>
    /// Sets the cards in the player's hand. They are calculated from the cards that were dealt and from the player's
    /// squad, so that nobody can cheat by reporting another hand.
    /// </summary>
    public void Hold(IReadOnlyCollection<ShopCard> hand)
    {
        Summons.Value += hand.Count - ShopData.Cards.Count;
        ShopData.Cards.Clear();
        ShopData.Cards.AddRange(hand);
    }

    /// <summary>Updates the number of battles and victories after a battle. A draw counts as a victory.</summary>
    public void CountFight()
    {
        FightsCount++;
        if (BattleResult != FightResultType.Defeat)
        {
            WinsCount++;
        }
    }

    public void RoundFinished() => _roll.AllowRepetitions();

    /// <summary>Sends a message to this participant only.</summary>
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

    /// <param name="squad">Units that are already on the field when the bot takes over.</param>
    public void ActivateBot(List<SquadUnitInfo>? squad = null)
    {
        IsBot = true;
        _bot?.Activate(squad);
    }

    /// <summary>
    /// Lets a bot place the player's cards. Unlike with <see cref="ActivateBot"/>, the player still counts as human and
    /// receives their own messages.
    /// </summary>
    public void LetBotPlay() => _bot?.Activate(null);

    /// <summary>
    /// Stops the bot on this machine, because another client plays it now. The participant still counts as a bot.
    /// </summary>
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

    /// <summary>Returns values for the log.</summary>
    public Dictionary<string, object> ToDictionary() => new()
    {
        ["PlayerId"] = PlayerId, ["IsMaster"] = IsHost, ["Team"] = $"{Team}", ["IsReadyForFight"] = IsReadyForFight, ["Nick"] = Nick,
        ["Version"] = Version, ["CastleLevel"] = CastleLevel, ["Avatar"] = AvatarPath, ["AvatarFrame"] = AvatarFramePath,
    };

    public override string ToString() => JsonSerializer.Serialize(ToDictionary(), Indented);
}
