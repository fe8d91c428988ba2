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
/// The accounts that lead to the player besides his device: tells the server of them, links them, and moves the device to the player
/// whom one of them opens. Also gives way when the player goes on elsewhere.
/// </summary>
public sealed class SocialController : IDisposable, ITOLVAuthenticationDelegate
{
    /// <summary>Seconds, so that two games don't take the player from each other at once.</summary>
    private const float RELOAD_TIMEOUT = 3f;

    private readonly SessionManager _sessionManager;
    private readonly Auth _auth;
    private readonly Request _request;
    private readonly Func<ClientIdentity> _identity;
    private readonly PlatformConf _conf;
    private readonly Dictionary<SocialNets, SocialAuthInfo> _authCache = [];
    private readonly List<SocNetId> _socNetIds = [];
    private readonly CompositeDisposable _subscriptions = [];

    /// <summary>Ends with the load of the game: nothing that was said before goes on after it.</summary>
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

    /// <summary>Once the phone has started, at every load of the game.</summary>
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

    /// <summary>The device proves who plays on it.</summary>
    public void SetDefaultSocialNetwork()
    {
        if (_auth.OpenUdid.Length == 0)
        {
            Log.Info("#social# SetMobileSoc openUdid is empty");
            return;
        }

        Register(SocNetId.MobileId(_auth.OpenUdid));
    }

    /// <summary>What proves to the server who asks.</summary>
    public JsonObject GetTokenData() =>
        new(_socNetIds.Select(static id => KeyValuePair.Create<string, JsonNode?>(id.SocNet, id.ToJson())));

    /// <summary>Asks the phone who is signed in. It ends in any case: what needs the answer and has none fails then.</summary>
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

    /// <summary>The account that the login knew, or an account linked since; empty if there is none.</summary>
    public string GetSessionSocialId(SocialNets net) => GetSocialLinks(net) is [var first, ..] ? first : "";

    /// <summary>Whether the phone is signed in to the very account that leads to the player.</summary>
    public bool IsLinked(SocialNets net) => net.IsLoggedIn() && GetSessionSocialId(net) is { Length: > 0 } linked
        && (!_authCache.TryGetValue(net, out var info) || info.UserId == linked);

    /// <summary>The reply, or none if the account was linked already.</summary>
    /// <param name="net">The network.</param>
    /// <param name="shouldRelocate">Takes the account from the player to whom it leads.</param>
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

    /// <summary>The device goes over to the player whom the account opens, and the game begins anew with him.</summary>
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
            // The server may have done it all the same, so the game begins anew then, too.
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

    /// <summary>Takes from the player the account that he had in the network.</summary>
    public async Task<string> DisconnectSocNet(SocialNets net)
    {
        Log.Info($"#social# DisconnectSocNet {net}");
        ScreenType.Waiting.Open(unique: true);
        try
        {
            await CacheSocNetAuthInfo(net);

            // The account that is signed in now is another one: by the device the server knows whose is meant.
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
    /// Says no more to the server that the player has this account. What the login knew counts no more, either: another player may
    /// take the account meanwhile, so who signs in again asks the server.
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
        // The settings look for themselves.
    }

    /// <summary>What the server has refused; none for all that isn't an object.</summary>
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

    /// <summary>Ends when the player has read it, or when its scene is gone.</summary>
    private async Task Tell(string title, string text)
    {
        // While scenes change nobody can be told anything. Not by the alert's own end: another alert would take its place.
        var load = _load.Token;
        await Waits.WaitForCondition(static () => ScreenType.PopupAlert.Exists(), load);
        ScreenType.PopupAlert.Open(new AlertContext(title, text, null));
        await Waits.WaitForCondition(static () => !ScreenType.PopupAlert.IsOpened(), load);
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
            await Tell(BuiltinStorage.GetPhrase("ParallelSessionPopupTitle"), BuiltinStorage.GetPhrase("ParallelSessionPopupDescription"));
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
