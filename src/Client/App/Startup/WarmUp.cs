using System.Text.Json;
using Kesh.Client.Foundation.Container;
using Kesh.Content.Facts;
using Kesh.Runtime;

namespace Kesh.Client.App.Startup;

/// <summary>
/// Does for nobody what takes much longer the first time than ever after. On other threads, while the window opens, that
/// costs the player nothing.
/// </summary>
public static class WarmUp
{
    public static void Begin()
    {
        Action[] firsts = [Level.WarmUp, static () => DB.Load(AssetFolder.Path("facts")), UseJson];
        foreach (var first in firsts)
        {
            Task.Run(first).Forget("#app# Warming up");
        }
    }

    /// <summary>As settings and watched values do.</summary>
    private static void UseJson()
    {
        using var text = new MemoryStream();
        JsonSerializer.Serialize(text, new Dictionary<string, string> { ["name"] = "value" });
        JsonSerializer.Deserialize<Dictionary<string, string>>(text.ToArray());
        JsonSerializer.Serialize(new Dictionary<string, string>());
        using var document = JsonDocument.Parse("{}");
    }
}
