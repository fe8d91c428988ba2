using Kesh.Content.Store;
using Kesh.Core.App;
using Kesh.Core.Text;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Content;

/// <content>Lookups that go beyond finding a record by its id, and the formatting of times and numbers.</content>
public sealed partial class Storage : IPhrases
{
    private Dictionary<string, string>? _phraseTexts;
    private List<Leagues>? _sortedLeagues;
    private Avatars? _defaultAvatar;
    private AvatarFrames? _defaultAvatarFrame;

    private string DecimalPoint => GetPhrase("localized_decimal_point", ".");

    /// <summary>All leagues, starting with the lowest.</summary>
    public IReadOnlyList<Leagues> SortedLeagues => _sortedLeagues ??= [.. Leagues.Values.OrderBy(league => league.Rating)];

    /// <summary>
    /// Makes the store sort the leagues again when they are next needed. Call it when the content is complete.
    /// </summary>
    public void PrepareSpecialContent() => _sortedLeagues = null;

    string IPhrases.GetPhrase(string code) => GetPhrase(code);

    /// <summary>
    /// Returns the phrase in the content's language. For a missing phrase it returns the default, or the code between
    /// exclamation marks. For an empty code it always returns "EMPTY_CODE".
    /// </summary>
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

    /// <summary>
    /// Returns the league for this rating. If the rating is above all leagues, it returns the highest one.
    /// </summary>
    public Leagues? FindLeagueByRating(int rating) =>
        SortedLeagues.FirstOrDefault(league => league.Rating >= rating) ?? SortedLeagues.LastOrDefault();

    /// <summary>
    /// Returns the league for the player's highest rating. Defeats don't lower this league, but the end of a season
    /// can.
    /// </summary>
    public Leagues? FindMyLeague(IPlayer player) => FindLeagueByRating(player.RatingMax);

    /// <summary>
    /// Returns the higher of the player's league and the one with this id, which may be missing. With it, the calendar
    /// of daily rewards keeps what it has promised when the end of a season lowers the player's league.
    /// </summary>
    public Leagues? FindPromisedLeague(IPlayer player, int leagueId)
    {
        var own = FindMyLeague(player);
        return Leagues.TryGetValue(leagueId, out var promised) && promised.Rating > own?.Rating ? promised : own;
    }

    /// <summary>Returns the league that unlocks the card, or the highest one if none does.</summary>
    public Leagues? FindLeagueByCardId(int cardId) =>
        SortedLeagues.FirstOrDefault(league => league.Cards.Contains(cardId)) ?? SortedLeagues.LastOrDefault();

    /// <summary>
    /// Returns the cards that the player can get as a random card of this rarity: those of the leagues that they have
    /// reached, and those that they own. If there are none, it returns cards of a lower rarity.
    /// </summary>
    /// <remarks>
    /// The end of a season takes players back to an earlier league. Without the cards that they own, rewards that they
    /// haven't taken yet would become worse.
    /// </remarks>
    /// <param name="rarity">The rarity; null for any.</param>
    /// <param name="highest">The last league whose cards count; null for the player's own league.</param>
    public List<Cards> FindRandomCards(CardRarity? rarity, IPlayer player, Leagues? highest = null)
    {
        highest ??= FindMyLeague(player);
        var unlocked = SortedLeagues
            .SelectMany(league => league.Cards.Where(id => league.Rating <= highest?.Rating || player.HasCard(id))).Distinct()
            .Select(id => Cards.GetValueOrDefault(id)).OfType<Cards>().Where(static card => card.ShowInDeck).ToList();
        return rarity == null ? unlocked
            : unlocked.Where(card => card.Rarity?.SortOrder <= rarity.SortOrder).GroupBy(static card => card.Rarity)
                .MaxBy(static cards => cards.Key!.SortOrder)?.ToList() ?? [];
    }

    /// <summary>
    /// Returns the rarity of the random cards that this player gets. It is lower than the given one if the player
    /// hasn't unlocked such cards.
    /// </summary>
    public CardRarity? FindRandomRarity(CardRarity? rarity, IPlayer player) =>
        rarity == null ? null : FindRandomCards(rarity, player).FirstOrDefault()?.Rarity ?? rarity;

    public MoneyType? GetMoneyType(int moneyId) => MoneyTypes.Values.FirstOrDefault(type => type.Code == moneyId);

    public Platforms? GetCurrentPlatform() => Platforms.Values.FirstOrDefault(static platform => platform.Code == BuildConfig.GetPlatformName());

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

    /// <summary>
    /// Returns the time in at most two units: days and hours, hours and minutes, or minutes and seconds.
    /// </summary>
    public string GetFormattedTime(TimeSpan span) => new TimeLeft(this, span).ToString();

    /// <summary>
    /// Formats a number with at most one decimal as the player's language does, such as "1,250.5" or "1 250,5".
    /// </summary>
    public string GetFormattedNumber(float number) => number.ToString("#,0.#", PlayerNumbers.WithPoint(DecimalPoint));

    /// <summary>Replaces the decimal point in a number by that of the player's language.</summary>
    public string LocalizeNumber(string number) =>
        number.Replace(".", DecimalPoint, StringComparison.Ordinal);

    /// <summary>Returns the picture with this id, or the default one.</summary>
    public Avatars? GetAvatar(int id) => Avatars.GetValueOrDefault(id)
        ?? (_defaultAvatar ??= Avatars.Values.Where(avatar => avatar.IsBase).MinBy(avatar => avatar.Ord));

    /// <summary>Returns the frame with this id, or the default one.</summary>
    public AvatarFrames? GetAvatarFrame(int id) => AvatarFrames.GetValueOrDefault(id)
        ?? (_defaultAvatarFrame ??= AvatarFrames.Values.Where(frame => frame.IsBase).MinBy(frame => frame.Ord));

    /// <summary>Logs all templates, for developers.</summary>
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

    /// <summary>Forgets what the store has derived from a template, because its records may have changed.</summary>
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
