namespace Kesh.Client.Foundation.Assets;

/// <summary>An authored piece of configuration that knows where it lies.</summary>
public abstract class ConfigBase
{
    public string ConfigPath { get; set; } = "";
}
