/*
 * Computes refill progress from a start time and the server's last amount instead of counting
 * ticks. Start is called while a snapshot is applied, after its money and skills, because it reads
 * the amount, ServerValue and the cap. Tick then adds each due portion, and both end in
 * CalcNextRegeneration, which plans the next one.
 */
using Kesh.Content.Economy;
using Kesh.Core.Time;

namespace Kesh.Client.User.Snapshot;

/// <summary>
/// Refills currencies that grow with time, up to a cap. Between snapshots the game calculates this itself, so that
/// amounts and countdowns keep moving.
/// </summary>
internal sealed class MoneyRefill(UserInfo userInfo, ServerTime time)
{
    /// <summary>
    /// Starts to refill a currency, as if the refill had begun at the given time. Does nothing if this currency doesn't
    /// refill.
    /// </summary>
    public void Start(int code, DateTime start)
    {
        // Both numbers must be positive, because they are divisors in the calculations below.
        if (userInfo.Storage.GetMoneyType(code) is not { Behaviour: MoneyType.Regenerative { SecondsToRegen: > 0, ValueRegen: > 0 } regeneration } type)
        {
            return;
        }

        var info = userInfo.MoneyRegeneration[code];
        info.StartTime.Value = start;
        info.MoneyType = type;
        var cap = GetCap(regeneration);
        // Read before CalcNextRegeneration raises the amount, since the finish is counted from
        // start. With 7 missing, 2 per period and 60 seconds, it is 4 periods, or 240 seconds.
        var missing = cap - userInfo.Money[code].Value;
        info.RecoveryFinishTime.Value = missing < 1
            ? DateTime.MinValue
            : start.AddSeconds(Math.Ceiling(missing / (double)regeneration.ValueRegen) * regeneration.SecondsToRegen);
        CalcNextRegeneration(regeneration, cap, code, info);
    }

    public void Tick()
    {
        var now = time.UtcNow;
        foreach (var (code, info) in userInfo.MoneyRegeneration)
        {
            if (info.MoneyType?.Behaviour is not MoneyType.Regenerative regeneration
                || info.NextAppendValue.Value <= 0 || info.NextAppendTime.Value >= now)
            {
                continue;
            }

            var (amount, cap) = (userInfo.Money[code], GetCap(regeneration));
            // The clamp adds nothing to an amount already above the cap.
            amount.Value += Math.Clamp(cap - amount.Value, 0, info.NextAppendValue.Value);
            CalcNextRegeneration(regeneration, cap, code, info);
        }
    }

    private void CalcNextRegeneration(MoneyType.Regenerative regeneration, int cap, int code, MoneyRegenerationInfo info)
    {
        var amount = userInfo.Money[code];
        var missing = cap - amount.Value;
        if (missing <= 0)
        {
            info.NextAppendTime.Value = DateTime.MinValue;
            info.RecoveryFinishTime.Value = DateTime.MinValue;
            info.NextAppendValue.Value = 0;
            return;
        }

        var passed = (time.UtcNow - info.StartTime.Value).TotalSeconds;
        // A period counts only once it is exceeded, as in Tick: with 60 seconds, 150 passed give 2
        // periods and exactly 120 give 1.
        var periods = Math.Max(0, Math.Ceiling(passed / regeneration.SecondsToRegen) - 1);
        amount.Value = (int)Math.Min(cap, info.ServerValue + (periods * regeneration.ValueRegen));
        info.NextAppendTime.Value = info.StartTime.Value.AddSeconds((periods + 1) * regeneration.SecondsToRegen);
        info.NextAppendValue.Value = Math.Min(missing, regeneration.ValueRegen);
    }

    private int GetCap(MoneyType.Regenerative regeneration) =>
        regeneration.CapSkill is { } skill ? userInfo.GetSkill(skill.Code).Value : 0;
}
