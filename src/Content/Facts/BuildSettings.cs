using Kesh.Core.App;

namespace Kesh.Content.Facts;

/// <summary>The names and keys by which other services know the game, and settings for developers' tools.</summary>
public sealed class BuildSettings : Fact
{
    /// <summary>
    /// Address for the login. The game doesn't read it, because the program that starts the game passes the address.
    /// </summary>
    public string AuthUrl { get; set; } = "";

    /// <summary>
    /// Address from which developers' tools load phrases. It must end with a slash. If it is empty, the content server
    /// is used.
    /// </summary>
    public string PhrasesUrl { get; set; } = "";

    public List<Flavour> Flavours { get; set; } = [];

    /// <summary>The flavour of the running build, or null if it isn't listed.</summary>
    public Flavour? Flavour => Flavours.Find(flavour => flavour.Type == BuildConfig.FlavourType);
}

public sealed class Flavour
{
    public FlavourType Type { get; set; }

    public Dictionary<Platform, PlatformConf> Configs { get; set; } = [];

    /// <summary>Address for developers' logs until the login provides another one.</summary>
    public string LogsUploadUrl { get; set; } = "";

    /// <summary>For developers: whether all scripted tests run by themselves after the start.</summary>
    public bool EnablePocoManager { get; set; }

    public PlatformConf PlatformConf => Configs[BuildConfig.Platform];
}

/// <summary>
/// Names and keys by which other services know the game. Never write real ones into a file of the repository.
/// </summary>
public sealed class PlatformConf
{
    public int TolvId { get; set; }

    public string TolvSecret { get; set; } = "";

    public string OrbitraSdkKey { get; set; } = "";

    public string AppsFlyerDevkey { get; set; } = "";

    public string AppsFlyerAppleId { get; set; } = "";

    public string AdMediationKey { get; set; } = "";

    public string FacebookAppId { get; set; } = "";

    public string GooglePlayWebClientId { get; set; } = "";

    public string BrennicClientId { get; set; } = "";
}
