namespace Kesh.Client.DevTools.UiTests;

/// <summary>Cases that begin alike and share words.</summary>
public sealed class TestifyCategory
{
    public string Name { get; set; } = "";

    public bool Ignore { get; set; }

    public TestifyDictionary? KeyValuePairs { get; set; }

    /// <summary>Its steps run before each case.</summary>
    public TestifyCase? PredCase { get; set; }

    public List<TestifyCaseWrap> Cases { get; set; } = [];
}

/// <summary>Aliases and what they stand for.</summary>
public sealed class TestifyDictionary
{
    public Dictionary<string, string> Pairs { get; set; } = [];
}
