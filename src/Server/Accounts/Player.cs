using System.Globalization;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <summary>What the rules know about a player and do to one: a view of the state as it travels.</summary>
public sealed class Player(Amf state, Storage storage) : IPlayer
{
    public int Rating => state.GetInt("rating");

    public int RatingMax => state.GetInt("ratingMax");

    public int TutorialPhaseIndex => state.GetInt("tutorialPhaseIndex");

    public int GetMoney(int code) => Map("money").GetInt(Key(code));

    /// <summary>What travels is the part above the start value.</summary>
    public int GetSkill(string code) => storage.BaseSkills[code] + Map("skills").GetInt(code);

    public void AddSkill(string code, int value) => Map("skills")[code] = Map("skills").GetInt(code) + value;

    public bool HasCard(int cardId) => Map("cards").ContainsKey(Key(cardId));

    public string? GetValue(string key) => Map("values").ContainsKey(key) ? Map("values").GetString(key, "") : null;

    public void SetValue(string key, string value) => Map("values")[key] = value;

    public int GetCardCount(int cardId) => HasCard(cardId) ? Map("cards")[Key(cardId)].GetInt("count") : 0;

    public int GetCardLevel(int cardId) => HasCard(cardId) ? Map("cards")[Key(cardId)].GetInt("level") : 0;

    /// <summary>Takes a price, or refuses for good: the caller has looked whether there is enough.</summary>
    public void SpendMoney(int code, int amount, DateTimeOffset now)
    {
        var left = GetMoney(code) - amount;
        ArgumentOutOfRangeException.ThrowIfNegative(left);
        if (RegenerationOf(code) is { } regeneration
            && GetCap(regeneration) is var cap && left < cap && left + amount >= cap)
        {
            // It was full and begins to grow only now.
            StartRegeneration(code, now.ToUnixTimeSeconds());
        }

        SetMoney(code, left);
    }

    public void SetMoney(int code, int amount) => Map("money")[Key(code)] = amount;

    /// <summary>Books the whole periods that went by since the last time.</summary>
    public void Regenerate(DateTimeOffset now)
    {
        foreach (var (_, type) in storage.MoneyTypes)
        {
            if (type.Behaviour is not MoneyType.Regenerative { SecondsToRegen: > 0 } regeneration)
            {
                continue;
            }

            var start = Map("regeneration")["money"].GetDouble(Key(type.Code));
            var (amount, cap) = (GetMoney(type.Code), GetCap(regeneration));
            var periods = Math.Floor((now.ToUnixTimeSeconds() - start) / regeneration.SecondsToRegen);
            if (start == 0)
            {
                StartRegeneration(type.Code, now.ToUnixTimeSeconds());
            }
            else if (amount < cap && periods >= 1)
            {
                SetMoney(type.Code, (int)Math.Min(cap, amount + (periods * regeneration.ValueRegen)));
                StartRegeneration(type.Code, start + (periods * regeneration.SecondsToRegen));
            }
        }
    }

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

    public int DeckCount => Map("decks").AssocSize();

    private MoneyType.Regenerative? RegenerationOf(int code) =>
        storage.GetMoneyType(code)?.Behaviour as MoneyType.Regenerative;

    private int GetCap(MoneyType.Regenerative regeneration) =>
        regeneration.CapSkill is { } skill ? GetSkill(skill.Code) : 0;

    private void StartRegeneration(int code, double time) => Map("regeneration")["money"][Key(code)] = time;

    private static string Key(int id) => id.ToString(CultureInfo.InvariantCulture);

    private Amf Map(string name)
    {
        if (!state.ContainsKey(name))
        {
            state[name] = Amf.NewArray();
        }

        return state[name];
    }
}
