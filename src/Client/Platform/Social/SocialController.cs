using System.Text.Json;
using System.Text.Json.Nodes;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Platform.Tolv.Authentication;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Facts;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Net.Http;
using Kesh.Net.Login;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Platform.Social;

/// <summary>
/// Links the player to accounts in networks such as Google Play, and can switch the device to the player who owns such
/// an account. Also reloads the game if the player has continued in another running copy.
/// </summary>
public sealed class SocialController : IDisposable, ITOLVAuthenticationDelegate
{
    /// <summary>
    /// Delay before this copy of the game reloads when the player has continued in another one, in seconds.
    /// </summary>
    private const float RELOAD_TIMEOUT = 3f;

    private readonly SessionManager _sessionManager;
    private readonly Auth _auth;
    private readonly Request _request;
    private readonly Func<ClientIdentity> _identity;
    private readonly PlatformConf _conf;
    private readonly Dictionary<SocialNets, SocialAuthInfo> _authCache = [];
    private readonly List<SocNetId> _socNetIds = [];
    private readonly CompositeDisposable _subscriptions = [];

    /// <summary>Cancels the waits of this class when the game reloads.</summary>
    private CancellationTokenSource _load = new();
    private bool _isGivingWay;

    public SocialController(SessionManager sessionManager, Auth auth, Request request, Func<ClientIdentity> identity, DB facts)
    {
        (_sessionManager, _auth, _request, _identity) = (sessionManager, auth, request, identity);
        _conf = facts.GetFirst<BuildSettings>().Flavour!.PlatformConf;
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe<Amf>(SyncEvent.ParallelSessionDetected, _ => GiveWay().Forget("#social# Giving way to another game")),
            Streams.Subscribe(SyncEvent.ReloadApp, OnReload));
    }

    /// <summary>Called each time the game loads, after the phone's services have started.</summary>
    public void Init()
    {
        SetDefaultSocialNetwork();
        var other = new[] { SocialNets.GooglePlay, SocialNets.SignInWithApple }.FirstOrDefault(IsAvailable);
        foreach (var net in new[] { SocialNets.Brennic, other })
        {
            if (net.GetTolvAuthentication() is { } network)
            {
                network.Delegate = this;
                if (net.IsLoggedIn(shouldLogResult: true))
                {
                    CacheSocNetAuthInfo(net).Forget("#social# Reading who is signed in");
                }
            }
        }
    }

    public bool IsAvailable(SocialNets net) => net.IsSocNetAvailable(_conf);

    /// <summary>Adds the device's id to the tokens that prove the player's identity to the server.</summary>
    public void SetDefaultSocialNetwork()
    {
        if (_auth.OpenUdid.Length == 0)
        {
            Log.Info("#social# SetMobileSoc openUdid is empty");
            return;
        }

        Register(SocNetId.MobileId(_auth.OpenUdid));
    }

    /// <summary>Returns the tokens that prove the player's identity to the server.</summary>
    public JsonObject GetTokenData() =>
        new(_socNetIds.Select(static id => KeyValuePair.Create<string, JsonNode?>(id.SocNet, id.ToJson())));

    /// <summary>Asks the phone which account is signed in, and remembers the answer. An error is only logged.</summary>
    public async Task CacheSocNetAuthInfo(SocialNets net)
    {
        try
        {
            var info = await net.GetAuthInfo();
            _authCache[info.SocNet] = info;
        }
        catch (InvalidOperationException error)
        {
            Log.Warning($"#social# {error.Message}");
        }
    }

    /// <summary>
    /// Returns the id of the account that is linked to the player, or an empty string if there is none.
    /// </summary>
    public string GetSessionSocialId(SocialNets net) => GetSocialLinks(net) is [var first, ..] ? first : "";

    /// <summary>
    /// Whether the player has a linked account and the phone is signed in to it. While the phone hasn't reported
    /// its account, assumes that it is the linked one.
    /// </summary>
    public bool IsLinked(SocialNets net) => net.IsLoggedIn() && GetSessionSocialId(net) is { Length: > 0 } linked
        && (!_authCache.TryGetValue(net, out var info) || info.UserId == linked);

    /// <summary>
    /// Links the player to the account that is signed in on the phone. Returns the server's reply, or null if the two
    /// were already linked.
    /// </summary>
    /// <param name="shouldRelocate">
    /// Whether to take the account away from the player to whom it has been linked so far.
    /// </param>
    public async Task<string?> LinkSocNet(SocialNets net, bool shouldRelocate)
    {
        Log.Info($"#social# link to {net}");
        var info = FindAuthInfo(net);
        if (info.UserId == GetSessionSocialId(net))
        {
            Log.Info($"#social# already linked to {net} {info.UserId}");
            return null;
        }

        var data = new JsonObject { ["socnet"] = net.GetNetIdServer(), ["request"] = CreateRequestMap(info) };
        if (shouldRelocate)
        {
            data["relocate"] = 1;
        }

        var reply = await Send("Auth:connectSocnet", data, GetTokenData());
        if (FindError(reply) == null)
        {
            Register(SocNetId.Create(info)!);
            SetSocialLinks(net, info.UserId);
        }

        return reply;
    }

    /// <summary>Moves the device to the player to whom the account belongs, and reloads the game.</summary>
    public async Task Relocate(string newUserId, string oldUserId, SocialNets net, bool isFullRelocate)
    {
        Log.Info($"#social# Relocate newUserId: {newUserId}, socialNet: {net})");
        ScreenType.Waiting.Open(unique: true);
        string? error;
        try
        {
            await CacheSocNetAuthInfo(net);
            error = FindError(await RelocateSocNet(newUserId, oldUserId, net, isFullRelocate));
        }
        catch (HttpRequestFailed failure)
        {
            // The server may have moved the device anyway, so reload in this case too.
            error = failure.Message;
        }
        finally
        {
            ScreenType.Waiting.Close();
        }

        if (error != null)
        {
            Log.Warning($"#social# Relocate error: {error}");
            await Tell("", BuiltinStorage.GetPhrase("SomethingWentWrong"));
        }

        Streams.Raise(SyncEvent.ReloadApp);
    }

    /// <summary>Ends the link between the player and their account in the network.</summary>
    public async Task<string> DisconnectSocNet(SocialNets net)
    {
        Log.Info($"#social# DisconnectSocNet {net}");
        ScreenType.Waiting.Open(unique: true);
        try
        {
            await CacheSocNetAuthInfo(net);

            // The phone may already be signed in to another account than the one that the server has for this player.
            // Add the device's id to the request, so that the server can find the player anyway.
            var auth = new JsonObject { [net.GetNetIdServer()] = CreateRequestMap(FindAuthInfo(net)) };
            foreach (var id in _socNetIds.Where(static id => id.SocialNet == SocialNets.MobileDevice))
            {
                auth[id.SocNet] = id.ToJson();
            }

            var reply = await Send("Auth:disconnectSocnet", new JsonObject { ["socnet"] = net.GetNetIdServer() }, auth);
            if (FindError(reply) is { } error)
            {
                throw new SocialNetLoginException(0, error);
            }

            UnlinkSocNet(net);
            return reply;
        }
        finally
        {
            ScreenType.Waiting.Close();
        }
    }

    /// <summary>
    /// Forgets to which account in the network the player is linked. The next sign-in must ask the server again,
    /// because another player may have taken the account by then.
    /// </summary>
    public void UnlinkSocNet(SocialNets net)
    {
        Log.Info($"#social# UnlinkSocNet {net}");
        _socNetIds.RemoveAll(id => id.SocialNet == net);
        GetSocialLinks(net)?.Clear();
    }

    public void Dispose()
    {
        _subscriptions.Dispose();
        _load.Cancel();
    }

    void ITOLVAuthenticationDelegate.onLogout(TOLVAuthenticationNetwork network)
    {
        // There is nothing to do, because the settings window checks by itself whether the player is signed in.
    }

    /// <summary>Returns the server's error. Null if the reply contains none or isn't a JSON object.</summary>
    public static string? FindError(string? reply)
    {
        try
        {
            return reply != null && JsonNode.Parse(reply) is JsonObject answer ? answer["error"]?.ToString() : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    /// <summary>
    /// Shows a message and waits until it is closed. Returns whether the player has closed it. Otherwise it has
    /// disappeared by itself, for example because its scene has ended.
    /// </summary>
    private async Task<bool> Tell(string title, string text)
    {
        // No alert can be shown while scenes change, so wait until one can. Then watch the alert's window, because the
        // alert's callback is never called if another alert replaces this one.
        var (load, isRead) = (_load.Token, false);
        await Waits.WaitForCondition(static () => ScreenType.PopupAlert.Exists(), load);
        ScreenType.PopupAlert.Open(new AlertContext(title, text, null) { OnRead = () => isRead = true });
        await Waits.WaitForCondition(static () => !ScreenType.PopupAlert.IsOpened(), load);
        return isRead;
    }

    private void OnReload()
    {
        _load.Cancel();
        _load = new CancellationTokenSource();
    }

    private async Task GiveWay()
    {
        if (_isGivingWay)
        {
            return;
        }

        Log.Info("#social# Parallel session detected");
        _isGivingWay = true;
        try
        {
            // A reload takes the player back from the other game, so only the player may start it. If the message
            // disappears by itself, for example when a battle ends, show it again.
            while (!await Tell(BuiltinStorage.GetPhrase("ParallelSessionPopupTitle"), BuiltinStorage.GetPhrase("ParallelSessionPopupDescription")))
            {
                await Waits.WaitOneFrame(_load.Token);
            }

            ScreenType.Waiting.Open(unique: true);
            await Waits.WaitSecondsRealtime(RELOAD_TIMEOUT, _load.Token);
        }
        finally
        {
            _isGivingWay = false;
        }

        Streams.Raise(SyncEvent.ReloadApp);
    }

    private async Task<string> RelocateSocNet(string newUserId, string oldUserId, SocialNets net, bool isFullRelocate)
    {
        Log.Info($"#social# start relocate socnet {net} from {oldUserId} to {newUserId}");
        var (data, auth) = (new JsonObject
        {
            ["uid"] = newUserId,
            ["full_relocate"] = isFullRelocate ? 1 : 0,
            ["socnet"] = net.GetNetIdServer(),
            ["request"] = CreateRequestMap(FindAuthInfo(net)),
        }, GetTokenData());
        UnlinkSocNet(net);
        return await Send("Auth:relocate", data, auth);
    }

    private SocialAuthInfo FindAuthInfo(SocialNets net) =>
        _authCache.GetValueOrDefault(net) ?? throw new InvalidOperationException($"Nobody is signed in to {net}");

    private JsonObject CreateRequestMap(SocialAuthInfo info)
    {
        var map = new JsonObject { [info.SocNet.GetServerFirstTokenId()] = info.SocNet.GetFirstToken(info) };
        if (info.SocNet == SocialNets.Brennic)
        {
            map["client_id"] = _conf.BrennicClientId;
        }

        return map;
    }

    private void Register(SocNetId id)
    {
        _socNetIds.RemoveAll(known => known.SocialNet == id.SocialNet);
        _socNetIds.Add(id);
    }

    private List<string>? GetSocialLinks(SocialNets net) => _sessionManager.Session?.SocialLinks is not { } links ? null : net switch
    {
        SocialNets.GooglePlay => links.Gp,
        SocialNets.Brennic => links.Bn,
        SocialNets.SignInWithApple => links.Siwa,
        _ => null,
    };

    private void SetSocialLinks(SocialNets net, string userId)
    {
        var links = _sessionManager.Session!.SocialLinks ??= new SocialLinks();
        switch (net)
        {
            case SocialNets.GooglePlay:
                links.Gp = [userId];
                break;
            case SocialNets.Brennic:
                links.Bn = [userId];
                break;
            case SocialNets.SignInWithApple:
                links.Siwa = [userId];
                break;
        }
    }

    private Task<string> Send(string action, JsonObject data, JsonObject auth)
    {
        var me = _identity();
        return _request.MakeCustomRequest(
            action, _sessionManager.Session!.Content!.ServerUrl!.OriginalString,
            new JsonObject { ["auth"] = auth, ["data"] = data, ["platform"] = me.Platform, ["version"] = me.Build },
            json: true, post: true);
    }
}
