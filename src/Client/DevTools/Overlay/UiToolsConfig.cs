using Kesh.Content.Facts;

namespace Kesh.Client.DevTools.Overlay;

public enum ScaleMode { StretchToFill = 0, ScaleAndCrop = 1, ScaleToFit = 2 }

/// <summary>Settings for people who design screens.</summary>
public sealed class UiToolsConfig : Fact
{
    public List<OverlapImageData> OverlapImages { get; set; } = [];
}

/// <summary>A picture of how a screen should look. It is drawn above the real screen, to compare the two.</summary>
public sealed class OverlapImageData
{
    public bool Enabled { get; set; } = true;

    /// <summary>Path of the picture below assets/art, without the extension.</summary>
    public string Texture { get; set; } = "";

    public ScaleMode ScaleMode { get; set; } = ScaleMode.ScaleToFit;

    public float Alpha { get; set; } = 0.5f;
}
