using Kesh.Content;

namespace Kesh.Server.Leaders;

/// <summary>
/// Made-up players who fill the rankings while there are few real ones, so that players have opponents to overtake.
/// They improve during a season. In the next one, each has another place, so that the ranking looks different.
/// </summary>
internal sealed class Rivals(Storage storage, IReadOnlyDictionary<string, IReadOnlyList<string>> names)
{
    public const int Most = 50;

    /// <summary>
    /// Step between the numbers of two rivals that are added one after the other. It spreads even a few rivals over the
    /// whole ranking. It has no common divisor with <see cref="Most"/>; otherwise some rivals would be added twice.
    /// </summary>
    private const int Stride = 19;

    /// <summary>Share of their final rating with which rivals start the season.</summary>
    private const float StartShare = 0.6f;

    public IEnumerable<Contender> Get(int count, DateTime start, DateTime end, DateTime now, string language) =>
        Enumerable.Range(0, Math.Clamp(count, 0, Most)).Select(i => Create((i * Stride) % Most, start, end, now, language));

    public Contender? Find(long uid, DateTime start, DateTime end, DateTime now, string language) =>
        uid is > 0 and <= Most ? Create((int)(uid - 1 + Most - GetShift(start)) % Most, start, end, now, language) : null;

    /// <summary>
    /// Returns the number of places by which the rivals have moved along the ranking in the season that began at
    /// <paramref name="start"/>.
    /// </summary>
    private static int GetShift(DateTime start) => (int)(start.Ticks / TimeSpan.TicksPerDay % Most);

    /// <param name="place">The rival's place among all rivals in this season, from 0 for the weakest.</param>
    private Contender Create(int place, DateTime start, DateTime end, DateTime now, string language)
    {
        var random = new Random((int)(start.Ticks / TimeSpan.TicksPerDay * Most) + place);
        var top = (storage.SortedLeagues.LastOrDefault()?.GetRatingToAchieve() ?? 0) * 1.25f;
        var share = (place + random.NextSingle()) / Most;
        var progress = Math.Clamp((float)((now - start) / (end - start)), 0f, 1f);
        var rating = (int)(top * share * MathF.Sqrt(share) * (StartShare + ((1f - StartShare) * progress)));

        // The name and the portrait depend only on the number, because a profile also shows the previous season.
        var index = (place + GetShift(start)) % Most;
        var known = names.GetValueOrDefault(language) ?? names.Values.FirstOrDefault() ?? [];
        var looks = new Random(index);
        return new Contender(
            index + 1, known.Count == 0 ? $"{index + 1}" : known[index % known.Count], rating, rating,
            Pick(storage.Avatars.Keys), Pick(storage.AvatarFrames.Keys));

        int Pick(IEnumerable<int> ids) => ids.ToArray() is { Length: > 0 } all ? all[looks.Next(all.Length)] : 0;
    }
}
