namespace Kesh.Client.Foundation.Assets;

/// <summary>Base class of configurations that remember the path by which they are loaded.</summary>
public abstract class ConfigBase
{
    public string ConfigPath { get; set; } = "";
}
