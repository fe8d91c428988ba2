using System.Globalization;
using Kesh.Content.Store;
using Kesh.Core.App;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Content;

/// <summary>What the rest of the game asks of the store besides records by id.</summary>
public sealed partial class Storage : IPhrases
{
    private Dictionary<string, string>? _phraseTexts;
    private List<Leagues>? _sortedLeagues;
    private Avatars? _defaultAvatar;
    private AvatarFrames? _defaultAvatarFrame;

    /// <summary>All leagues, the lowest first.</summary>
    public IReadOnlyList<Leagues> SortedLeagues => _sortedLeagues ??= [.. Leagues.Values.OrderBy(league => league.Rating)];

    /// <summary>Called when the store is put to use.</summary>
    public void PrepareSpecialContent() => _sortedLeagues = null;

    string IPhrases.GetPhrase(string code) => GetPhrase(code);

    /// <summary>The phrase in the content's language; a missing one shows its code between exclamation marks.</summary>
    public string GetPhrase(string? code, string? defaultValue = null)
    {
        if (string.IsNullOrEmpty(code))
        {
            return "EMPTY_CODE";
        }

        if ((_phraseTexts ??= ReadPhrases()).TryGetValue(code, out var text))
        {
            return text;
        }

        return string.IsNullOrEmpty(defaultValue) ? $"!{code}!" : defaultValue;
    }

    /// <summary>A league's rating is its upper bound.</summary>
    public Leagues? FindLeagueByRating(int rating)
    {
        foreach (var league in SortedLeagues)
        {
            if (league.Rating >= rating)
            {
                return league;
            }
        }

        return SortedLeagues.Count > 0 ? SortedLeagues[^1] : null;
    }

    /// <summary>By the highest rating the player ever had.</summary>
    public Leagues? FindMyLeague(IPlayer player) => FindLeagueByRating(player.RatingMax);

    /// <summary>The league that unlocks the card.</summary>
    public Leagues? FindLeagueByCardId(int cardId)
    {
        foreach (var league in SortedLeagues)
        {
            if (league.Cards.Contains(cardId))
            {
                return league;
            }
        }

        return SortedLeagues.Count > 0 ? SortedLeagues[^1] : null;
    }

    /// <summary>
    /// The cards that a random one of this rarity may turn out to be for a player: those that the leagues so far have unlocked.
    /// Where they have none of it, they are of the next lower rarity. Who shows, explains or draws random cards asks this.
    /// </summary>
    /// <param name="rarity">None: of any.</param>
    /// <param name="player">Who gets the card.</param>
    public List<Cards> FindRandomCards(CardRarity? rarity, IPlayer player) => FindRandomCards(rarity, FindMyLeague(player));

    /// <summary>Those that the leagues up to this one may bring; without one, all.</summary>
    public List<Cards> FindRandomCards(CardRarity? rarity, Leagues? highest)
    {
        var unlocked = SortedLeagues.TakeWhile(league => highest == null || league.Rating <= highest.Rating)
            .SelectMany(static league => league.Cards).Distinct().Select(id => Cards.GetValueOrDefault(id)).OfType<Cards>()
            .Where(static card => card.ShowInDeck).ToList();
        return rarity == null ? unlocked
            : unlocked.Where(card => card.Rarity?.SortOrder <= rarity.SortOrder).GroupBy(static card => card.Rarity)
                .MaxBy(static cards => cards.Key!.SortOrder)?.ToList() ?? [];
    }

    /// <summary>The rarity that such random cards really have for a player.</summary>
    public CardRarity? FindRandomRarity(CardRarity? rarity, IPlayer player) =>
        rarity == null ? null : FindRandomCards(rarity, player).FirstOrDefault()?.Rarity ?? rarity;

    public MoneyType? GetMoneyType(int moneyId)
    {
        foreach (var (_, type) in MoneyTypes)
        {
            if (type.Code == moneyId)
            {
                return type;
            }
        }

        return null;
    }

    public Platforms? GetCurrentPlatform()
    {
        var name = BuildConfig.GetPlatformName();
        foreach (var (_, platform) in Platforms)
        {
            if (platform.Code == name)
            {
                return platform;
            }
        }

        return null;
    }

    public int CastleHPForLevel(int level)
    {
        var hp = 0;
        foreach (var entry in CastleSettings.Levels)
        {
            hp = entry.Hp;
            if (entry.Level >= level)
            {
                break;
            }
        }

        return hp;
    }

    public string GetBattleErrorDescription(BattleErrorType cause) => GetPhrase(cause switch
    {
        BattleErrorType.CoopMatchingError => "Coop_matching_error",
        BattleErrorType.BackgroundLimit => "battle_background_time_limit_reached",
        BattleErrorType.CollapseLimit => "cooppvp_collapse_limit_reached",
        _ => "battle_network_error",
    });

    /// <summary>Two units at most: days and hours, hours and minutes, or minutes and seconds.</summary>
    public string GetFormattedTime(TimeSpan span) => new TimeLeft(this, span).ToString();

    /// <summary>As the player's language writes it, with one decimal at most: "1.5" or "1,5".</summary>
    public string GetFormattedNumber(float number) =>
        number.ToString("0.#", CultureInfo.InvariantCulture).Replace(".", GetPhrase("localized_decimal_point", "."), StringComparison.Ordinal);

    /// <summary>The avatar, or the first one that everybody has.</summary>
    public Avatars? GetAvatar(int id) => Avatars.GetValueOrDefault(id)
        ?? (_defaultAvatar ??= Avatars.Values.Where(avatar => avatar.IsBase).MinBy(avatar => avatar.Ord));

    /// <summary>The frame, or the first one that everybody has.</summary>
    public AvatarFrames? GetAvatarFrame(int id) => AvatarFrames.GetValueOrDefault(id)
        ?? (_defaultAvatarFrame ??= AvatarFrames.Values.Where(frame => frame.IsBase).MinBy(frame => frame.Ord));

    /// <summary>Logs every template, for developers.</summary>
    public void Dump()
    {
        foreach (var template in Registry)
        {
            Log.Info($"[storage] {template.Identifier} = {RecordText.Of(template.Accessor(this))}");
        }
    }

    private Dictionary<string, string> ReadPhrases()
    {
        var texts = new Dictionary<string, string>();
        foreach (var (_, phrase) in Phrases)
        {
            texts[phrase.Code] = phrase.Title;
        }

        return texts;
    }

    /// <summary>What was worked out from a template goes when the template comes anew.</summary>
    private void ForgetDerived(string identifier)
    {
        switch (identifier)
        {
            case "phrases":
                _phraseTexts = null;
                break;
            case "leagues":
                _sortedLeagues = null;
                break;
            case "avatars":
                _defaultAvatar = null;
                break;
            case "avatarFrames":
                _defaultAvatarFrame = null;
                break;
        }
    }
}
