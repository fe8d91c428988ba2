using Kesh.Content.Facts;

namespace Kesh.Client.DevTools.Overlay;

public enum ScaleMode { StretchToFill = 0, ScaleAndCrop = 1, ScaleToFit = 2 }

/// <summary>What those who draw screens lay over the game.</summary>
public sealed class UiToolsConfig : Fact
{
    public List<OverlapImageData> OverlapImages { get; set; } = [];
}

/// <summary>How a screen should look: drawn over it, half transparent.</summary>
public sealed class OverlapImageData
{
    public bool Enabled { get; set; } = true;

    /// <summary>A picture by its path below assets/art.</summary>
    public string Texture { get; set; } = "";

    public ScaleMode ScaleMode { get; set; } = ScaleMode.ScaleToFit;

    public float Alpha { get; set; } = 0.5f;
}
