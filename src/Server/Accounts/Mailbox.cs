using System.Globalization;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Game;
using Kesh.Server.Rewards;

namespace Kesh.Server.Accounts;

/// <summary>A player's letters. A deleted one stays as a mark until it would have ended, so that it doesn't come again.</summary>
internal sealed class Mailbox(Player player, Storage storage)
{
    /// <summary>When a letter that still holds something was first seen to be past its time.</summary>
    private const string SeenOver = "seenOver";

    private readonly Amf _letters = player.Map("mail");

    /// <summary>Delivers the news of these days, and takes away what is past its time.</summary>
    public void Renew(DateTimeOffset now)
    {
        var time = now.ToUnixTimeSeconds();
        foreach (var key in _letters.Content.Keys.ToList())
        {
            var letter = _letters[key];
            if (letter.GetDouble("date_end") > time)
            {
                letter.Unset(SeenOver);
                continue;
            }

            // A clock that is ahead for a while must not cost what somebody has earned. The game shows no such letter.
            if (HoldsReward(letter) && !FutureMoments.IsOverForADay(letter, SeenOver, now))
            {
                continue;
            }

            // News that goes on reaches others; here it has been.
            if (key == NewsKey(letter.GetInt("mailId")) && storage.Mailings.GetValueOrDefault(letter.GetInt("mailId")) is { } news
                && now.UtcDateTime < news.DateEnd)
            {
                (letter["deleted"], letter["date_end"]) = (1, (news.DateEnd - DateTime.UnixEpoch).TotalSeconds);
            }
            else
            {
                _letters.Unset(key);
            }
        }

        foreach (var (id, mailing) in storage.Mailings)
        {
            if (mailing.Type == Mailing.TypeE.news && mailing.DateStart <= now.UtcDateTime && now.UtcDateTime < mailing.DateEnd
                && !_letters.ContainsKey(NewsKey(id)) && player.Satisfies(mailing.Conditions.Data, now))
            {
                Add(NewsKey(id), mailing, now, now.UtcDateTime + mailing.Ttl < mailing.DateEnd ? now.UtcDateTime + mailing.Ttl : mailing.DateEnd);
            }
        }
    }

    /// <summary>Sends one of those letters that the content must have.</summary>
    public void Send(Letters letter, DateTimeOffset now, Action<RewardGiver>? give = null, int place = 0, double day = 0)
    {
        // Only tests have content without them.
        if (storage.Mailings.TryGetValue((int)letter, out var mailing))
        {
            Send(mailing, now, give, place, day);
        }
    }

    /// <summary>Sends a letter of its own to this player.</summary>
    /// <param name="mailing">The text, for how long it stays, and what it always brings.</param>
    /// <param name="now">The letter's date.</param>
    /// <param name="give">What it brings besides.</param>
    /// <param name="place">The player's place in a list, which the text may name.</param>
    /// <param name="day">One that the text names, in Unix seconds.</param>
    public void Send(Mailing mailing, DateTimeOffset now, Action<RewardGiver>? give = null, int place = 0, double day = 0) =>
        Add(FreeKey(mailing, now), mailing, now, now.UtcDateTime + mailing.Ttl, give, place, day);

    public Amf Find(string key) =>
        _letters.ContainsKey(key) && !_letters[key].GetBool("deleted") ? _letters[key] : throw new Refusal("NO_LETTER");

    private static bool HoldsReward(Amf letter) =>
        !letter.GetBool("earned") && !letter.GetBool("deleted") && letter["bonusLog"].AssocSize() > 0;

    private static string NewsKey(int id) => id.ToString(CultureInfo.InvariantCulture);

    /// <summary>Never that of an earlier letter: the game would go on showing the old one's rewards.</summary>
    private string FreeKey(Mailing mailing, DateTimeOffset now)
    {
        var first = string.Create(CultureInfo.InvariantCulture, $"{mailing.Id}-{now.ToUnixTimeSeconds()}");
        var key = first;
        for (var i = 2; _letters.ContainsKey(key); i++)
        {
            key = string.Create(CultureInfo.InvariantCulture, $"{first}-{i}");
        }

        return key;
    }

    private void Add(string key, Mailing mailing, DateTimeOffset now, DateTime end, Action<RewardGiver>? give = null, int place = 0, double day = 0) => _letters[key] = new Amf
    {
        ["mailId"] = mailing.Id,
        ["date_start"] = (double)now.ToUnixTimeSeconds(),
        ["date_end"] = (end - DateTime.UnixEpoch).TotalSeconds,
        ["place"] = place,
        ["day"] = day,
        ["bonusLog"] = RewardGiver.DrawLetter(player.State, storage, now, rewards =>
        {
            mailing.BonusLog.ForEach(rewards.Give);
            give?.Invoke(rewards);
        }),
        ["read"] = 0,
        ["earned"] = 0,
    };
}
