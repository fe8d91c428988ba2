using System.Globalization;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>Gives the game's rules access to a player. Reads and changes the player's state directly.</summary>
public sealed partial class Player(Amf state, Storage storage) : IPlayer
{
    /// <summary>Key under which the player's state contains the build number of their game.</summary>
    internal const string BuildKey = "build";

    /// <summary>The player's state, exactly as it is sent to the game.</summary>
    public Amf State => state;

    public int Uid => state.GetInt("uid");

    public int Rating => state.GetInt("rating");

    public int RatingMax => state.GetInt("ratingMax");

    public int TutorialPhaseIndex => state.GetInt("tutorialPhaseIndex");

    public int CastleLevel => state.GetInt("castleLevel");

    /// <summary>
    /// Id of the <see cref="BotLevels"/> record that sets the strength of the player's bots.
    /// </summary>
    public int BotLevel
    {
        get => state.GetInt("botLevel");
        set => state["botLevel"] = value;
    }

    public DateTimeOffset Registered => DateTimeOffset.FromUnixTimeSeconds(state.GetLong("registerTime"));

    /// <summary>
    /// Build number of the game with which the player last logged in; null before the first login, and if the game's
    /// version doesn't end with a number.
    /// </summary>
    public int? Build => state.ContainsKey(BuildKey) ? state.GetInt(BuildKey) : null;

    public bool HasPremium => GetSkill(Skill.BattlePassPremium) > 0;

    public IEnumerable<int> CardIds => Map("cards").Content.Keys.Select(id => int.Parse(id, CultureInfo.InvariantCulture));

    /// <summary>
    /// Returns the skill's full value. The state only contains the difference from the start value, except for the two
    /// league ratings, which have their own keys.
    /// </summary>
    public int GetSkill(string code) => code switch
    {
        Skill.LeagueRating => Rating,
        Skill.LeagueRatingMax => RatingMax,
        _ => storage.BaseSkills[code] + Map("skills").GetInt(code),
    };

    public void SetSkill(string code, int value)
    {
        switch (code)
        {
            case Skill.LeagueRating:
                state["rating"] = value;
                break;
            case Skill.LeagueRatingMax:
                state["ratingMax"] = value;
                break;
            default:
                Map("skills")[code] = value - storage.BaseSkills[code];
                break;
        }
    }

    public void AddSkill(string code, int value) => SetSkill(code, GetSkill(code) + value);

    /// <summary>
    /// Raises the player's battle pass by a number of stages. The points that they have already collected for the next
    /// stage stay. The bonus levels after the last stage count as stages too.
    /// </summary>
    public void RaisePass(BattlePassSeason? season, int stages)
    {
        if (season is not { Stages: [.., var last] })
        {
            return;
        }

        var score = GetSkill(Skill.BattlePassScores);
        var beyond = score < last.Points ? 0 : (score - last.Points) / season.BonusLevelPoints;
        var reached = season.Stages.Count(stage => stage.Points <= score) + beyond;
        SetSkill(Skill.BattlePassScores, score + StartOf(reached + stages) - StartOf(reached));

        int StartOf(int stage) => stage == 0 ? 0
            : stage <= season.Stages.Count ? season.Stages[stage - 1].Points
            : last.Points + ((stage - season.Stages.Count) * season.BonusLevelPoints);
    }

    public bool HasCard(int cardId) => Map("cards").ContainsKey(Key(cardId));

    public string? GetValue(string key) => Map("values").ContainsKey(key) ? Map("values").GetString(key, "") : null;

    public void SetValue(string key, string value) => Map("values")[key] = value;

    /// <summary>
    /// Whether more copies of the card would help the player. They must own the card or have reached its league, and
    /// still need copies for its upgrades.
    /// </summary>
    public bool HasUseFor(Cards card) => storage.FindRandomCards(null, this).Contains(card) && CountMissing(card) > 0;

    /// <summary>
    /// Whether the player has made every upgrade of every card, also of those from leagues that they haven't reached.
    /// </summary>
    public bool HasFinishedCards =>
        storage.Cards.Values.All(card => !card.ShowInDeck || (HasCard(card.Id) && GetCardLevel(card.Id) >= (card.Rarity?.Upgrades.Count ?? 0)));

    /// <summary>
    /// Returns how many more copies of the card the player needs for all its upgrades. It is at least 1 if they don't
    /// own the card.
    /// </summary>
    public int CountMissing(Cards card) => Math.Max(
        HasCard(card.Id) ? 0 : 1,
        (card.Rarity?.Upgrades.Skip(GetCardLevel(card.Id)).Sum(static step => step.CardCost) ?? 0) - GetCardCount(card.Id));

    /// <summary>
    /// Returns all upgrades that the player can still make, with the card's new level and the price in gold. Includes
    /// cards that they can still find in the leagues that they have reached.
    /// </summary>
    public IEnumerable<(Cards Card, int Level, int Gold)> FindUpgradesLeft() =>
        CardIds.Select(id => storage.Cards.GetValueOrDefault(id)).OfType<Cards>().Union(storage.FindRandomCards(null, this)).SelectMany(
            card => (card.Rarity?.Upgrades ?? []).Select((step, level) => (card, level + 1, step.Money)).Skip(GetCardLevel(card.Id)));

    public int GetCardCount(int cardId) => HasCard(cardId) ? Map("cards")[Key(cardId)].GetInt("count") : 0;

    public int GetCardLevel(int cardId) => HasCard(cardId) ? Map("cards")[Key(cardId)].GetInt("level") : 0;

    public void SetCard(int cardId, int count, int level) =>
        Map("cards")[Key(cardId)] = new Amf { ["count"] = count, ["level"] = level };

    /// <summary>
    /// Adds copies of a card. A new card also joins every deck that has room for it, as it does in the game.
    /// </summary>
    public void AddCards(int cardId, int count)
    {
        if (HasCard(cardId))
        {
            SetCard(cardId, GetCardCount(cardId) + count, GetCardLevel(cardId));
            return;
        }

        SetCard(cardId, count, storage.Cards[cardId].Rarity?.StartLevel ?? 0);
        foreach (var (_, deck) in Map("decks").Content)
        {
            if (deck.AssocSize() < storage.GameSettings.DeckSize)
            {
                deck[Key(deck.AssocSize() + 1)] = cardId;
            }
        }
    }

    /// <summary>Adds experience to the castle. When a level is complete, the rest counts for the next one.</summary>
    public void AddCastleExperience(int experience)
    {
        var (level, total) = (state.GetInt("castleLevel"), state.GetInt("castleExp") + experience);
        foreach (var step in storage.CastleSettings.Levels)
        {
            if (step.Level == level && step.Exp > 0 && total >= step.Exp && step != storage.CastleSettings.Levels[^1])
            {
                total -= step.Exp;
                level++;
            }
        }

        state["castleLevel"] = level;
        state["castleExp"] = total;
    }

    /// <summary>Adds empty decks until the player has as many as the content gives to players.</summary>
    public void AddMissingDecks()
    {
        for (var deck = DeckCount + 1; deck <= Math.Max(1, storage.GameSettings.DeckCount); deck++)
        {
            SetDeck(deck, []);
        }
    }

    /// <summary>Sets the cards of a deck. Decks are counted from 1.</summary>
    public void SetDeck(int index, IEnumerable<int> cardIds)
    {
        var deck = Amf.NewArray();
        foreach (var cardId in cardIds)
        {
            deck[Key(deck.AssocSize() + 1)] = cardId;
        }

        Map("decks")[Key(index)] = deck;
    }

    /// <summary>Returns the cards of the deck that the player uses in battles.</summary>
    public IEnumerable<int> GetDeck()
    {
        var index = Key(state.GetInt("deckIndex"));
        return Map("decks").ContainsKey(index) ? Map("decks")[index].ToList().Select(card => card.IntValue()) : [];
    }

    public int DeckCount => Map("decks").AssocSize();

    private static string Key(int id) => id.ToString(CultureInfo.InvariantCulture);

    /// <summary>
    /// Whether the player meets the restrictions. A restriction that the rules can't check counts as not met.
    /// </summary>
    public bool Satisfies(IReadOnlyList<RestrictionType> restrictions, DateTimeOffset now)
    {
        try
        {
            return new Admission(this, now).IsOpen(restrictions);
        }
        catch (NotImplementedException)
        {
            return false;
        }
    }

    /// <summary>Returns a part of the state that has text keys. If it is missing, an empty one is added.</summary>
    internal Amf Map(string name)
    {
        if (!state.ContainsKey(name))
        {
            state[name] = Amf.NewArray();
        }

        return state[name];
    }
}
