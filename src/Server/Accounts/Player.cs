using System.Globalization;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>What the rules know about a player and do to one: a view of the state as it travels.</summary>
public sealed partial class Player(Amf state, Storage storage) : IPlayer
{
    /// <summary>Where the state keeps the number of the game's build.</summary>
    internal const string BuildKey = "build";

    /// <summary>As it travels.</summary>
    public Amf State => state;

    public int Uid => state.GetInt("uid");

    public int Rating => state.GetInt("rating");

    public int RatingMax => state.GetInt("ratingMax");

    public int TutorialPhaseIndex => state.GetInt("tutorialPhaseIndex");

    public int CastleLevel => state.GetInt("castleLevel");

    /// <summary>Id of the <see cref="BotLevels"/> record that says how strong the bots are that the player meets.</summary>
    public int BotLevel
    {
        get => state.GetInt("botLevel");
        set => state["botLevel"] = value;
    }

    /// <summary>When the player came to the game.</summary>
    public DateTimeOffset Registered => DateTimeOffset.FromUnixTimeSeconds(state.GetLong("registerTime"));

    /// <summary>Of the game that logged in last; none before the first login.</summary>
    public int? Build => state.ContainsKey(BuildKey) ? state.GetInt(BuildKey) : null;

    public bool HasPremium => GetSkill(Skill.BattlePassPremium) > 0;

    public IEnumerable<int> CardIds => Map("cards").Content.Keys.Select(id => int.Parse(id, CultureInfo.InvariantCulture));

    /// <summary>What travels is the part above the start value.</summary>
    public int GetSkill(string code) => storage.BaseSkills[code] + Map("skills").GetInt(code);

    public void SetSkill(string code, int value) => Map("skills")[code] = value - storage.BaseSkills[code];

    public void AddSkill(string code, int value) => SetSkill(code, GetSkill(code) + value);

    /// <summary>Puts the player where the stage so many further on begins. Beyond the last one each level takes the same.</summary>
    public void RaisePass(BattlePassSeason? season, int stages)
    {
        if (season is not { Stages: [.., var last] })
        {
            return;
        }

        var score = GetSkill(Skill.BattlePassScores);
        var beyond = score < last.Points ? 0 : (score - last.Points) / season.BonusLevelPoints;
        var stage = season.Stages.Count(stage => stage.Points <= score) + beyond + stages;
        SetSkill(Skill.BattlePassScores, stage <= season.Stages.Count
            ? season.Stages[stage - 1].Points
            : last.Points + ((stage - season.Stages.Count) * season.BonusLevelPoints));
    }

    public bool HasCard(int cardId) => Map("cards").ContainsKey(Key(cardId));

    public string? GetValue(string key) => Map("values").ContainsKey(key) ? Map("values").GetString(key, "") : null;

    public void SetValue(string key, string value) => Map("values")[key] = value;

    /// <summary>Whether more of them would help: the leagues so far have the card, and it isn't at its last level, nor paid up to it.</summary>
    public bool HasUseFor(Cards card) => card.Rarity is { } rarity
        && storage.FindRandomCards(null, this).Contains(card)
        && rarity.Upgrades.Skip(GetCardLevel(card.Id)).Sum(static step => step.CardCost) > GetCardCount(card.Id);

    public int GetCardCount(int cardId) => HasCard(cardId) ? Map("cards")[Key(cardId)].GetInt("count") : 0;

    public int GetCardLevel(int cardId) => HasCard(cardId) ? Map("cards")[Key(cardId)].GetInt("level") : 0;

    public void SetCard(int cardId, int count, int level) =>
        Map("cards")[Key(cardId)] = new Amf { ["count"] = count, ["level"] = level };

    /// <summary>A card that is new joins every deck that has room for it, as it does on the player's device.</summary>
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

    /// <summary>A level ends where its experience is full; what is left over counts for the next one.</summary>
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

    /// <summary>Decks are counted from 1.</summary>
    public void SetDeck(int index, IEnumerable<int> cardIds)
    {
        var deck = Amf.NewArray();
        foreach (var cardId in cardIds)
        {
            deck[Key(deck.AssocSize() + 1)] = cardId;
        }

        Map("decks")[Key(index)] = deck;
    }

    /// <summary>The cards of the deck that the player fights with.</summary>
    public IEnumerable<int> GetDeck()
    {
        var index = Key(state.GetInt("deckIndex"));
        return Map("decks").ContainsKey(index) ? Map("decks")[index].ToList().Select(card => card.IntValue()) : [];
    }

    public int DeckCount => Map("decks").AssocSize();

    private static string Key(int id) => id.ToString(CultureInfo.InvariantCulture);

    /// <summary>Whether something is for this player. What the rules can't tell is for nobody.</summary>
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

    /// <summary>A part of the state that has text keys; it is made when it is missing.</summary>
    internal Amf Map(string name)
    {
        if (!state.ContainsKey(name))
        {
            state[name] = Amf.NewArray();
        }

        return state[name];
    }
}
