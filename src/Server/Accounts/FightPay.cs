namespace Kesh.Server.Accounts;

/// <summary>
/// Limits how often a player gets rewards for battles. Real games don't reach the limit, but a manipulated one could
/// claim any number of battles. Unused rewards are saved up for players who have played without a connection.
/// </summary>
/// <remarks>
/// It is kept in memory and uses a clock that nobody can set. With dates, honest players would get nothing after the
/// clock had been ahead.
/// </remarks>
/// <param name="PaidUntil">
/// End of the time that rewarded battles have used up, at <see cref="TimeForOne"/> each. Time that is left unused for
/// longer than <see cref="SavedUp"/> battles is lost.
/// </param>
internal readonly record struct FightPay(TimeSpan PaidUntil)
{
    public const int SavedUp = 20;

    public static readonly TimeSpan TimeForOne = TimeSpan.FromSeconds(30);

    public static readonly FightPay Full = new(TimeSpan.MinValue);

    /// <returns>What is left after one more battle; null if that battle came too early for a reward.</returns>
    public FightPay? Take(TimeSpan now)
    {
        var earliest = now - (SavedUp * TimeForOne);
        var next = (PaidUntil > earliest ? PaidUntil : earliest) + TimeForOne;
        return next <= now ? new FightPay(next) : null;
    }
}
