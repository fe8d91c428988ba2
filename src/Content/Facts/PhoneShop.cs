namespace Kesh.Content.Facts;

/// <summary>
/// What the store of the built-in phone sells. Players pay with pocket money that exists only there, so that nobody is
/// charged and prices still matter.
/// </summary>
public sealed class PhoneShop : Fact
{
    /// <summary>Amount of money that the player can spend each week. The week begins on Monday.</summary>
    public int PocketMoney { get; set; }

    public Dictionary<string, PhoneProduct> Products { get; set; } = [];
}

public sealed class PhoneProduct
{
    public int Price { get; set; }

    /// <summary>The title in each language, by the language's code.</summary>
    public Dictionary<string, string> Title { get; set; } = [];

    public string GetTitle(string language) => Title.GetValueOrDefault(language) ?? Title.GetValueOrDefault("en") ?? "";
}
