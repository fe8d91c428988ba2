using System.Text.Json;
using Kesh.Client.Foundation.Container;
using Kesh.Runtime;

namespace Kesh.Client.App.Startup;

/// <summary>
/// Runs code that takes much longer the first time than later. This happens on other threads while the window opens, so
/// the player doesn't have to wait for it.
/// </summary>
public static class WarmUp
{
    public static void Begin()
    {
        Action[] firsts = [Level.WarmUp, UseJson];
        foreach (var first in firsts)
        {
            Task.Run(first).Forget("#app# Warming up");
        }
    }

    /// <summary>Uses JSON in the same way as PersistentSettings and WatchValues do.</summary>
    private static void UseJson()
    {
        using var text = new MemoryStream();
        JsonSerializer.Serialize(text, new Dictionary<string, string> { ["name"] = "value" });
        JsonSerializer.Deserialize<Dictionary<string, string>>(text.ToArray());
        JsonSerializer.Serialize(new Dictionary<string, string>());
        using var document = JsonDocument.Parse("{}");
    }
}
