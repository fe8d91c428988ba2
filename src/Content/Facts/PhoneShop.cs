namespace Kesh.Content.Facts;

/// <summary>
/// The products in the simulated phone's store. Players pay with play money, of which they get a fixed amount each
/// week.
/// </summary>
public sealed class PhoneShop : Fact
{
    /// <summary>Amount of play money that the player can spend each week. The week begins on Monday.</summary>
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
