namespace Kesh.Content.Economy;

/// <summary>An amount of one currency.</summary>
public interface IMoney
{
    MoneyType? MoneyType { get; }

    int Count { get; }
}

/// <summary>A price or a reward in one currency.</summary>
public sealed partial class Money : ContentEntity
{
    [Inline] public MoneyStruct Data;

    public sealed partial class MoneyStruct : ContentEntity, IMoney
    {
        [AtLeast(0)] public int Money;
        [ByCode(nameof(Economy.MoneyType.Code)), Required] public partial MoneyType? MoneyType { get; }

        public int Count => Money;
    }
}
