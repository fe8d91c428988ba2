using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Core.Time;

namespace Kesh.Client.User.Shop;

/// <summary>
/// A chest from the bank whose contents are decided, but not yet given to the player. Depending on the chest, the
/// player can still choose cards, replace cards, or look inside before buying it.
/// </summary>
public sealed class BankLootboxInfo
{
    public BankLootboxInfo(Amf data, Storage storage, bool isPurchasedNow)
    {
        Id = data.GetInt("bankItemId");
        BankItemStatic = storage.MobileBankItems.GetValueOrDefault(Id);
        IsPurchasedNow = isPurchasedNow;
        var behaviour = data.GetString("behaviour");
        Type = Enum.GetValues<ChestType>()
            .FirstOrDefault(type => type.ToString().Equals(behaviour, StringComparison.OrdinalIgnoreCase));
        Bonuses = BonusLogInfo.CreateBonuses(data, storage, "bonusLog");
        LeftReplaceAttempts = data.GetInt("leftReplace", -1);
        GenerationTime = DateTimeUtils.CreateFromUnixTime(data.GetDouble("generatedAt"));
    }

    public enum ChestType { Common, Choice, Replace, Fortune }

    /// <summary>Id of the bank item.</summary>
    public int Id { get; }

    public ChestType Type { get; }

    public DateTime GenerationTime { get; }

    /// <summary>How many more times the player can replace a card; -1 if the chest has no replacements.</summary>
    public int LeftReplaceAttempts { get; set; }

    public MobileBankItems? BankItemStatic { get; }

    public List<BonusInfo> Bonuses { get; }

    public bool IsPurchasedNow { get; }

    public override string ToString()
    {
        var attempts = LeftReplaceAttempts >= 0 ? $"Attempts left {LeftReplaceAttempts}. " : "";
        var contents = Bonuses.Count > 0 ? "\n" + string.Join("\n", Bonuses) : "";
        var time = GenerationTime > DateTime.MinValue ? $"\nGenerated at: {GenerationTime.ToLongCyrString()}" : "";
        return $"Chest info. Id {Id}. Type {Type}. {attempts}{contents}{time}";
    }
}
