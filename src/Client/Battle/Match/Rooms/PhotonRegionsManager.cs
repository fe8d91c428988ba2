/*
 * Refreshes RegionsPings when the base scene loads, provided that the client is idle and the user
 * data allows an update. If the client already has a region list, each region is pinged directly
 * and Store receives the answers. Otherwise this object registers for callbacks and connects only
 * to measure: OnConnected stores the pings and disconnects, then OnDisconnected calls Finish.
 * IsRegionPinging marks that temporary connection, so Dispose knows whether there is one to close.
 */
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.User;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.Match.Rooms;

/// <summary>
/// Measures from time to time how fast each region of the rooms' server answers. The search for opponents sends the
/// results to the server.
/// </summary>
public sealed class PhotonRegionsManager(UserInfo userInfo, ServerTime serverTime, Tweaks tweaks, AppContext appContext, IRoomClient client)
    : IRoomEvents, IInitializable, IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];
    private readonly CancellationTokenSource _gone = new();

    /// <summary>Time until a region answers, in milliseconds, by the region's code.</summary>
    public Dictionary<string, int> RegionsPings { get; } = [];

    private IRoomClient Client => client;

    public void Initialize()
    {
        // Read only once, so changing the tweak later neither starts nor stops the measuring.
        if (tweaks.DisableRegionPinger.Value)
        {
            return;
        }

        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe(SceneEvent.BaseLoaded, () => UpdatePings().Forget("#regions# Measuring")),
            appContext.IsRegionPinging.Subscribe(value => Log.Info($"#regions# IsRegionPinging: {value}")));
    }

    public void Dispose()
    {
        _gone.Cancel();
        _subscriptions.Dispose();
        if (appContext.IsRegionPinging.Value)
        {
            // Close the connection that was opened for measuring, because it would outlive this object.
            Client.Disconnect();
            Finish();
        }
    }

    public void OnConnected()
    {
        Log.Info("#regions# OnConnected");
        if (Client.Regions.Count > 0)
        {
            RegionsPings.Clear();
            foreach (var region in Client.Regions)
            {
                Store(region);
            }
        }
        else
        {
            Log.Error("#regions# Regions is empty!");
        }

        Client.Disconnect();
    }

    public void OnDisconnected(DisconnectCause cause)
    {
        Log.Info($"#regions# OnDisconnected: {cause}");
        // Runs for any cause, so a failed connection also clears the flag and keeps the earlier
        // pings.
        Finish();
    }

    public void OnRegionListReceived() => Log.Info("#regions# OnRegionListReceived");

    public void OnConnectedToMaster() => Log.Info("#regions# OnConnectedToMaster");

    private async Task UpdatePings()
    {
        await Waits.WaitFrames(2, _gone.Token);
        // Checked after the wait, because the shared client may have entered a room or gone
        // offline during those two frames.
        if (Client.OfflineMode || Client.IsConnected || !userInfo.CanUpdatePings())
        {
            return;
        }

        // Set before any answer arrives, so a failed attempt counts as an update too.
        userInfo.LastPingsUpdateTime = serverTime.UtcNow;
        Log.Info($"#regions# Updating pings... {userInfo.LastPingsUpdateTime}");
        if (Client.Regions.Count > 0)
        {
            RegionsPings.Clear();
            foreach (var region in Client.Regions)
            {
                Client.PingRegion(region, Store);
            }

            return;
        }

        // The flag and the callback target must be set before connecting, or Dispose and
        // OnConnected could miss this connection.
        appContext.IsRegionPinging.Value = true;
        Client.ForgetBestRegion();
        Client.AddCallbackTarget(this);
        Client.ConnectToBestRegion();
    }

    private void Store(RoomRegion region)
    {
        // A region without a measured ping gets no entry, not a zero that would look fastest.
        if (region.Ping is { } ping)
        {
            RegionsPings[region.Code] = ping;
        }
    }

    private void Finish()
    {
        appContext.IsRegionPinging.Value = false;
        Client.RemoveCallbackTarget(this);
    }
}
