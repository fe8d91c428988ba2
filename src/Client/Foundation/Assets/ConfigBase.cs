namespace Kesh.Client.Foundation.Assets;

/// <summary>Base class of configuration files that remember their own path.</summary>
public abstract class ConfigBase
{
    public string ConfigPath { get; set; } = "";
}
