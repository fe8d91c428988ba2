namespace Kesh.Server.Accounts;

/// <summary>
/// How often a player's fights are paid: no game can fight faster, but one that has been changed can say so. What is saved up is
/// for those who have fought while we were out of reach.
/// </summary>
/// <remarks>
/// It lives in memory and counts by a clock that nobody sets: with dates, one that was ahead once would leave honest players unpaid.
/// </remarks>
/// <param name="PaidUntil">Up to which time the fights paid so far would have lasted.</param>
internal readonly record struct FightPay(TimeSpan PaidUntil)
{
    public const int SavedUp = 20;

    public static readonly TimeSpan TimeForOne = TimeSpan.FromSeconds(30);

    public static readonly FightPay Full = new(TimeSpan.MinValue);

    /// <returns>What is left after one more fight; null if it came too early to be paid.</returns>
    public FightPay? Take(TimeSpan now)
    {
        var earliest = now - (SavedUp * TimeForOne);
        var next = (PaidUntil > earliest ? PaidUntil : earliest) + TimeForOne;
        return next <= now ? new FightPay(next) : null;
    }
}
