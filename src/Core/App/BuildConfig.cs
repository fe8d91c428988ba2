using System.Globalization;

namespace Kesh.Core.App;

public enum FlavourType { Undefined = -1, Dev = 0, Test = 1, Pre = 3, Coretest = 4, CoretestStore = 5, Store = 6 }

public enum Platform { Undefined = 0, Ios = 1, Android = 2, Editor = 5 }

/// <summary>
/// The flavour and platform of this build. The content has prices and links only for Android, so the desktop game
/// counts as Android.
/// </summary>
public static class BuildConfig
{
    /// <summary>
    /// Version of the game. Raise the last number whenever fights run differently than before. Otherwise the server
    /// could match an old and a new game, which would see different winners. New pictures and sounds that the content
    /// names need a higher number, too, because older games lack them.
    /// </summary>
    /// <remarks>
    /// A test compares the content with ShippedAssets.txt and says what to do if there are new pictures or sounds.
    /// </remarks>
    public const string Version = "1.0.5";

    /// <summary>Last number of <see cref="Version"/>, by which the server refuses games that are too old.</summary>
    public static int Build => int.Parse(Version.AsSpan(Version.LastIndexOf('.') + 1), CultureInfo.InvariantCulture);

    /// <summary>Can be changed at the start, before anything reads the value.</summary>
    public static FlavourType FlavourType { get; set; } = FlavourType.Store;

    public static Platform Platform => App.Platform.Android;
    public static Platform StorePlatform => App.Platform.Android;

    public static bool IsStoreBuild() => FlavourType is FlavourType.Store or FlavourType.CoretestStore;

    /// <summary>
    /// Whether the build is for the publisher's own shop. Always false, because there is no such build.
    /// </summary>
    public static bool IsBnsBuild() => false;

    public static bool IsPreBuild() => FlavourType == FlavourType.Pre;

    public static bool IsDebugEnabled() => FlavourType is FlavourType.Dev or FlavourType.Coretest;

    public static string GetPlatformName() => Platform.ToString().ToLowerInvariant();
}
