namespace Kesh.Client.DevTools.UiTests;

/// <summary>A group of tests that start with the same steps and share aliases.</summary>
public sealed class TestifyCategory
{
    public string Name { get; set; } = "";

    public bool Ignore { get; set; }

    public TestifyDictionary? KeyValuePairs { get; set; }

    /// <summary>A test whose steps run before each test of the category.</summary>
    public TestifyCase? PredCase { get; set; }

    public List<TestifyCaseWrap> Cases { get; set; } = [];
}

/// <summary>Aliases and the texts or numbers that they stand for.</summary>
public sealed class TestifyDictionary
{
    public Dictionary<string, string> Pairs { get; set; } = [];
}
