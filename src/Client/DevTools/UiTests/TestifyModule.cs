using System.Text.Json.Serialization;

namespace Kesh.Client.DevTools.UiTests;

/// <summary>A group of categories that run together and get a common report.</summary>
public sealed class TestifyModule
{
    public string Name { get; set; } = "";

    /// <summary>Maximum time for each test, in seconds; 0 for no limit.</summary>
    public int TimeLimit { get; set; }

    public List<TestifyCategory> Categories { get; set; } = [];

    /// <summary>The old, misspelled name of <see cref="Categories"/>, for files that still use it.</summary>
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
