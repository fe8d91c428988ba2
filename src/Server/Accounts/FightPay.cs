namespace Kesh.Server.Accounts;

/// <summary>
/// Limits how often a player gets rewards for battles. Real games don't reach the limit, but a manipulated one could
/// claim any number of battles. Unused rewards are saved up, because a game that was offline reports all its battles at
/// once.
/// </summary>
/// <remarks>
/// The limit is kept in memory and uses a monotonic clock. If it used dates and the clock was ahead by mistake, honest
/// players would get no rewards after the clock was corrected.
/// </remarks>
/// <param name="PaidUntil">
/// Time up to which the player's rewards are used up. One reward becomes available per <see cref="TimeForOne"/>, and at
/// most <see cref="SavedUp"/> are saved up.
/// </param>
internal readonly record struct FightPay(TimeSpan PaidUntil)
{
    public const int SavedUp = 20;

    public static readonly TimeSpan TimeForOne = TimeSpan.FromSeconds(30);

    public static readonly FightPay Full = new(TimeSpan.MinValue);

    /// <returns>The limit after one more rewarded battle; null if that battle came too early for a reward.</returns>
    public FightPay? Take(TimeSpan now)
    {
        var earliest = now - (SavedUp * TimeForOne);
        var next = (PaidUntil > earliest ? PaidUntil : earliest) + TimeForOne;
        return next <= now ? new FightPay(next) : null;
    }
}
