namespace Kesh.Server.Accounts;

/// <summary>
/// Limits how often a player gets rewards for battles. Real games don't reach the limit, but a manipulated one could
/// claim any number of battles. Unused rewards are saved up for players who have played without a connection.
/// </summary>
/// <remarks>
/// The limit is kept in memory and uses a monotonic clock. If it used dates, a clock that was ahead for a while would
/// later keep honest players from getting rewards.
/// </remarks>
/// <param name="PaidUntil">
/// Each rewarded battle moves this time forward by <see cref="TimeForOne"/>. It can't pass the current time, and can be
/// at most <see cref="SavedUp"/> battles behind it.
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
