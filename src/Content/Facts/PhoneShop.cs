namespace Kesh.Content.Facts;

/// <summary>
/// What the store of the phone that comes with the game sells. It takes pocket money that exists nowhere else, so that nobody is charged
/// and prices still matter.
/// </summary>
public sealed class PhoneShop : Fact
{
    /// <summary>How much of it there is each Monday.</summary>
    public int PocketMoney { get; set; }

    public Dictionary<string, PhoneProduct> Products { get; set; } = [];
}

public sealed class PhoneProduct
{
    public int Price { get; set; }

    /// <summary>By the language's code.</summary>
    public Dictionary<string, string> Title { get; set; } = [];

    public string GetTitle(string language) => Title.GetValueOrDefault(language) ?? Title.GetValueOrDefault("en") ?? "";
}
