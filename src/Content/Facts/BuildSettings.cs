using Kesh.Core.App;

namespace Kesh.Content.Facts;

/// <summary>Where this build finds its server and what it is called by outside services.</summary>
public sealed class BuildSettings : Fact
{
    /// <summary>The login's address; the embedded server takes its place when it is empty.</summary>
    public string AuthUrl { get; set; } = "";

    /// <summary>Where tools find phrases, ending with a slash; the content server takes its place when it is empty.</summary>
    public string PhrasesUrl { get; set; } = "";

    public List<Flavour> Flavours { get; set; } = [];

    /// <summary>The flavour of the running build.</summary>
    public Flavour? Flavour => Flavours.Find(flavour => flavour.Type == BuildConfig.FlavourType);
}

public sealed class Flavour
{
    public FlavourType Type { get; set; }

    public Dictionary<Platform, PlatformConf> Configs { get; set; } = [];

    /// <summary>Where developers' logs go until the login names another address.</summary>
    public string LogsUploadUrl { get; set; } = "";

    /// <summary>For developers: all scripted tests run by themselves once home stands.</summary>
    public bool EnablePocoManager { get; set; }

    public PlatformConf PlatformConf => Configs[BuildConfig.Platform];
}

/// <summary>Names and keys under which outside services know the game. Real ones never stand in a file of the repository.</summary>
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
