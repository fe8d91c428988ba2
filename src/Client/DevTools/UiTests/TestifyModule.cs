using System.Text.Json.Serialization;

namespace Kesh.Client.DevTools.UiTests;

/// <summary>What runs together and has a report of its own.</summary>
public sealed class TestifyModule
{
    public string Name { get; set; } = "";

    /// <summary>Seconds for each case; 0: as long as it takes.</summary>
    public int TimeLimit { get; set; }

    public List<TestifyCategory> Categories { get; set; } = [];

    /// <summary>The older name.</summary>
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)]
    public List<TestifyCategory>? Cathegories
    {
        get => null;
        set => Categories = value ?? Categories;
    }

    internal void Reset()
    {
        foreach (var entry in Categories.SelectMany(static category => category.Cases))
        {
            entry.Reset();
        }
    }
}
