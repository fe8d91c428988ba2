/*
 * Collects the settings of additional services and converts them to the nested Android bundle that
 * TOLVService.initWithParams passes to the phone. ToBundle adds an inner bundle, under the
 * service's name, for each service that has settings. Values in the inner bundles are all texts,
 * even the switches.
 */
namespace Kesh.Client.Platform.Tolv;

/// <summary>
/// Settings for additional services, such as sign-in networks, which start together with the publisher's service. Null
/// for services that the game doesn't use.
/// </summary>
public sealed record TOLVExternalSDKParams
{
    public TOLVOrbitraParams? Orbitra { get; init; }

    public TOLVAppsFlyerParams? AppsFlyer { get; init; }

    public TOLVClientParams? GoogleGames { get; init; }

    public TOLVClientParams? Brennic { get; init; }

    /// <summary>
    /// Builds a new bundle on each call, using the current bridge. The keys are what the phone
    /// looks up, so they must stay exactly as written.
    /// </summary>
    internal TOLVAndroidBundle ToBundle()
    {
        var bundle = new TOLVAndroidBundle();
        Put("Orbitra", Orbitra is { } orbitra
            ? [("appId", orbitra.AppId), ("debug", Flag(orbitra.Debug)), ("forwardMetrics", Flag(orbitra.ForwardMetrics)), ("enable", "true")]
            : null);
        Put("AppsFlyer", AppsFlyer is { } flyer
            ?
            [
                ("app_key", flyer.DevKey), ("debug", Flag(flyer.Debug)), ("forwardMetrics", Flag(flyer.ForwardMetrics)),
                ("dontForwardReportedPayments", Flag(flyer.DontForwardReportedPayments)), ("enable", "true"), ("appInviteOneLinkID", ""),
            ]
            : null);
        Put("GoogleGames", GoogleGames is { } games ? [("enable", "true"), ("clientId", games.ClientId)] : null);
        Put("Brennic", Brennic is { } brennic ? [("enable", "true"), ("clientId", brennic.ClientId)] : null);
        return bundle;

        // Adds nothing for null, so a service that isn't used has no entry at all. The cast to
        // object fits ToBundle's parameter, which then stores each value with PutString.
        void Put(string name, (string Key, string Value)[]? values)
        {
            if (values != null)
            {
                bundle.PutBundle(name, TOLVHelper.ToBundle(values.Select(pair => KeyValuePair.Create(pair.Key, (object?)pair.Value))));
            }
        }
    }

    /// <summary>
    /// Spelled out because bool.ToString would give "True" and "False" with capitals.
    /// </summary>
    private static string Flag(bool value) => value ? "true" : "false";
}

public sealed record TOLVOrbitraParams(string AppId, bool ForwardMetrics, bool Debug = false);

public sealed record TOLVAppsFlyerParams(string DevKey, string AppleAppId)
{
    public bool Debug { get; init; }

    public bool ForwardMetrics { get; init; }

    public bool DontForwardReportedPayments { get; init; }
}

public sealed record TOLVClientParams(string ClientId);
