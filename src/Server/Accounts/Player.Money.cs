using Kesh.Content.Economy;
using Kesh.Core.Amf3;

namespace Kesh.Server.Accounts;

/// <content>The player's currencies, some of which grow over time or can only be earned up to a daily limit.</content>
public sealed partial class Player
{
    public int GetMoney(int code) => Map("money").GetInt(Key(code));

    /// <summary>Takes a price. Throws if the player hasn't enough, so the caller must check that first.</summary>
    public void SpendMoney(int code, int amount, DateTimeOffset now)
    {
        var left = GetMoney(code) - amount;
        ArgumentOutOfRangeException.ThrowIfNegative(left);
        if (RegenerationOf(code) is { } regeneration
            && GetCap(regeneration) is var cap && left < cap && left + amount >= cap)
        {
            // The currency was full until now, and full currencies don't grow. So its first period starts now.
            StartRegeneration(code, now.ToUnixTimeSeconds());
        }

        SetMoney(code, left);
    }

    public void SetMoney(int code, int amount) => Map("money")[Key(code)] = amount;

    /// <summary>Adds what currencies have gained over time. Only full periods count.</summary>
    public void Regenerate(DateTimeOffset now)
    {
        foreach (var (_, type) in storage.MoneyTypes)
        {
            if (type.Behaviour is not MoneyType.Regenerative { SecondsToRegen: > 0 } regeneration)
            {
                continue;
            }

            var start = Map("regeneration")["money"].GetDouble(Key(type.Code));
            var (amount, cap) = (GetMoney(type.Code), GetCap(regeneration));
            var periods = Math.Floor((now.ToUnixTimeSeconds() - start) / regeneration.SecondsToRegen);
            if (start == 0 || start > now.ToUnixTimeSeconds())
            {
                // The start is unknown, or in the future because of a wrong clock. Start a new period now.
                StartRegeneration(type.Code, now.ToUnixTimeSeconds());
            }
            else if (amount < cap && periods >= 1)
            {
                SetMoney(type.Code, (int)Math.Min(cap, amount + (periods * regeneration.ValueRegen)));
                StartRegeneration(type.Code, start + (periods * regeneration.SecondsToRegen));
            }
        }
    }

    /// <summary>Adds as much as the currency's limits allow, and returns that amount.</summary>
    public int AddMoney(MoneyType type, int amount, bool ignoreCap, DateTimeOffset now)
    {
        var held = GetMoney(type.Code);
        var room = type.Behaviour switch
        {
            _ when ignoreCap => amount,
            MoneyType.Regenerative regeneration => GetCap(regeneration) - held,
            MoneyType.Statical { CapSkill: { } cap } => GetSkill(cap.Code) - held,
            MoneyType.DailyLimitStruct { LimitSkill: { } limit } => GetSkill(limit.Code) - EarnedToday(type.Code, now),
            _ => amount,
        };
        var given = Math.Clamp(amount, 0, Math.Max(0, room));
        if (!ignoreCap && type.Behaviour is MoneyType.DailyLimitStruct)
        {
            Map("moneyEarned")[Key(type.Code)] = new Amf
            {
                ["value"] = EarnedToday(type.Code, now) + given, ["time"] = (double)now.ToUnixTimeSeconds(),
            };
        }

        SetMoney(type.Code, held + given);
        return given;
    }

    private MoneyType.Regenerative? RegenerationOf(int code) =>
        storage.GetMoneyType(code)?.Behaviour as MoneyType.Regenerative;

    private int GetCap(MoneyType.Regenerative regeneration) =>
        regeneration.CapSkill is { } skill ? GetSkill(skill.Code) : 0;

    private void StartRegeneration(int code, double time) => Map("regeneration")["money"][Key(code)] = time;

    private int EarnedToday(int code, DateTimeOffset now)
    {
        var earned = Map("moneyEarned");
        return earned.ContainsKey(Key(code))
            && DateTimeOffset.FromUnixTimeSeconds(earned[Key(code)].GetLong("time")).UtcDateTime.Date == now.UtcDateTime.Date
                ? earned[Key(code)].GetInt("value")
                : 0;
    }
}
