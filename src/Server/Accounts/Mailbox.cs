using System.Globalization;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Game;
using Kesh.Server.Rewards;

namespace Kesh.Server.Accounts;

/// <summary>
/// A player's letters. A letter that the player deletes is only marked as deleted until it expires. Otherwise, news
/// would be delivered again.
/// </summary>
internal sealed class Mailbox(Player player, Storage storage)
{
    /// <summary>Key for the time at which a letter with an unclaimed reward was first found to be expired.</summary>
    private const string SeenOver = "seenOver";

    /// <summary>
    /// Key for the time at which a letter first expired, if the player was away then and the letter got more time.
    /// </summary>
    private const string FirstEnd = "date_endBefore";

    /// <summary>
    /// Time for which players who were away can still take the reward of a letter that has expired in the meantime, in
    /// seconds.
    /// </summary>
    private const double TimeAfterAbsence = 7 * TimeSpan.SecondsPerDay;

    private readonly Amf _letters = player.Map("mail");

    /// <summary>Delivers the current news and removes expired letters.</summary>
    /// <param name="lastDay">Time at which the player's previous day of play began, in Unix seconds.</param>
    public void Renew(DateTimeOffset now, double lastDay)
    {
        var time = now.ToUnixTimeSeconds();
        foreach (var key in _letters.Content.Keys.ToList())
        {
            var letter = _letters[key];
            GiveMoreTime(letter, lastDay, time);
            if (letter.GetDouble("date_end") > time)
            {
                letter.Unset(SeenOver);
                continue;
            }

            // Keep an expired letter with an unclaimed reward for another day, because the server's clock may be ahead
            // by mistake and be corrected later. The game doesn't show the letter during this time.
            if (HoldsReward(letter) && !FutureMoments.IsOverForADay(letter, SeenOver, now))
            {
                continue;
            }

            // For some days, news is delivered to every player who doesn't have the letter. During this time, keep an
            // expired letter but mark it as deleted. If it were removed, the player would get it again.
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

    /// <summary>
    /// Sends one of the server's own letters, such as the welcome letter. The content contains their texts.
    /// </summary>
    public void Send(Letters letter, DateTimeOffset now, Action<RewardGiver>? give = null, int place = 0, double day = 0)
    {
        // Some tests use content without these letters.
        if (storage.Mailings.TryGetValue((int)letter, out var mailing))
        {
            Send(mailing, now, give, place, day);
        }
    }

    /// <summary>
    /// Sends one of the server's own letters with rewards that have already been drawn. Returns false if the content
    /// doesn't have the letter.
    /// </summary>
    public bool Send(Letters letter, Amf rewards, DateTimeOffset now)
    {
        if (!storage.Mailings.TryGetValue((int)letter, out var mailing))
        {
            return false;
        }

        var key = FreeKey(mailing, now);
        Add(key, mailing, now, now.UtcDateTime + mailing.Ttl);
        _letters[key]["bonusLog"] = rewards;
        return true;
    }

    /// <summary>
    /// Sends the unclaimed rewards of letters that the content no longer has again, because the game doesn't show such
    /// letters.
    /// </summary>
    public void ReturnRewards(DateTimeOffset now)
    {
        foreach (var (key, letter) in _letters.Content.ToList())
        {
            if (!storage.Mailings.ContainsKey(letter.GetInt("mailId")) && HoldsReward(letter) && letter.GetDouble("date_end") > now.ToUnixTimeSeconds()
                && Send(Letters.Returned, letter["bonusLog"], now))
            {
                _letters.Unset(key);
            }
        }
    }

    /// <summary>Sends this player a personal letter.</summary>
    /// <param name="mailing">Contains the text, the time until the letter expires and the usual rewards.</param>
    /// <param name="give">Adds more rewards to the letter.</param>
    /// <param name="place">The player's place in a ranking, which the text may mention.</param>
    /// <param name="day">A date that the text may mention, in Unix seconds.</param>
    public void Send(Mailing mailing, DateTimeOffset now, Action<RewardGiver>? give = null, int place = 0, double day = 0) =>
        Add(FreeKey(mailing, now), mailing, now, now.UtcDateTime + mailing.Ttl, give, place, day);

    public Amf Find(string key) =>
        _letters.ContainsKey(key) && !_letters[key].GetBool("deleted") ? _letters[key] : throw new Refusal("NO_LETTER");

    private static bool HoldsReward(Amf letter) =>
        !letter.GetBool("earned") && !letter.GetBool("deleted") && letter["bonusLog"].AssocSize() > 0;

    /// <summary>
    /// Gives the player more time for a letter with an unclaimed reward if it has expired while they were away. This
    /// happens only once for each letter.
    /// </summary>
    private static void GiveMoreTime(Amf letter, double lastDay, double now)
    {
        var end = letter.GetDouble("date_end");
        if (letter.ContainsKey(FirstEnd))
        {
            if (end > now + TimeAfterAbsence)
            {
                // The clock was ahead when the letter got more time, and has been corrected since then.
                letter["date_end"] = Math.Max(letter.GetDouble(FirstEnd), now + TimeAfterAbsence);
            }
        }
        else if (end <= now && end - lastDay >= TimeSpan.SecondsPerDay && HoldsReward(letter))
        {
            (letter[FirstEnd], letter["date_end"]) = (end, now + TimeAfterAbsence);
        }
    }

    private static string NewsKey(int id) => id.ToString(CultureInfo.InvariantCulture);

    /// <summary>
    /// Returns a key that no other letter has. With the key of an earlier letter, the game would show that letter's
    /// rewards.
    /// </summary>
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

    private void Add(
        string key, Mailing mailing, DateTimeOffset now, DateTime end, Action<RewardGiver>? give = null, int place = 0, double day = 0) =>
        _letters[key] = new Amf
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
