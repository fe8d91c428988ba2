using Kesh.Client.Foundation;
using Kesh.Client.User.Rewards;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.User.Snapshot;

/// <summary>
/// Keeps the player's data up to date with the server: applies snapshots and gives out the rewards at the end of a
/// season. Between snapshots, it refills currencies and advances events.
/// </summary>
public sealed class EsrvUserInfoController(UserInfo userInfo, ServerTime time) : IInitializable, ITickable, IStorageUser, IDisposable
{
    private readonly CompositeDisposable _disposable = [];
    private readonly MoneyRefill _refill = new(userInfo, time);
    private Storage? _storage;

    /// <summary>Id of the player whose snapshots are applied; 0 before the first snapshot.</summary>
    private int _told;

    public void SetStorage(Storage storage) => _storage = storage;

    public void Initialize() => Streams.AddRange(
        _disposable,
        Streams.Subscribe<Amf>(SyncEvent.UpdateUserInfo, OnUpdateUserInfo),
        Streams.Subscribe<Amf>(SyncEvent.SeasonEnd, OnSeasonEnd),
        Streams.Subscribe<Amf>(SyncEvent.DuelLost, data => userInfo.LostBattle = new LostBattle(data.GetInt("rating"), data.GetInt("isCoop") > 0)));

    public void Dispose() => _disposable.Dispose();

    public void Tick()
    {
        if (_storage == null)
        {
            return;
        }

        _refill.Tick();
        for (var i = 0; i < userInfo.AdventureCollection.Count; i++)
        {
            userInfo.AdventureCollection[i].Tick();
        }
    }

    /// <summary>
    /// Applies a snapshot. Data that it doesn't contain stays as it is. When another player logs in, however, missing
    /// values such as the rating get their defaults.
    /// </summary>
    public void OnUpdateUserInfo(Amf? snapshot)
    {
        if (_storage == null || snapshot == null)
        {
            Log.Error("#app# A snapshot of the player came before the content");
            return;
        }

        var uid = snapshot.GetInt("uid", _told);
        var isAnother = _told != 0 && uid != _told;
        if (isAnother)
        {
            userInfo.ForgetUntold();
        }

        _told = uid;
        var target = new SnapshotTarget(userInfo, _storage, _refill, snapshot);
        HoldingParts.AddMissingCounts(target);
        foreach (var part in SnapshotParts.All)
        {
            if (snapshot.Content.TryGetValue(part.Key, out var value))
            {
                part.Apply(target, value);
            }
            else if (isAnother)
            {
                part.Forget?.Invoke(target);
            }
        }

        userInfo.DuelVideoBonus.Parse(snapshot);
        userInfo.AdventureVideoBonus.Parse(snapshot);
        Log.Info($"parsed UserInfo = {PlayerLog.Describe(userInfo)}");
    }

    private void OnSeasonEnd(Amf? data)
    {
        if (_storage == null || data == null)
        {
            return;
        }

        var rewards = BonusLogInfo.CreateBonuses(data, _storage, "bonusLog");
        Streams.Raise(UiEvent.ClientHandlerAddUserBonusList, rewards);
        userInfo.LastLeagueSeasonReward = rewards;
        if (data.TryGetInt("seasonLastRating", out var rating))
        {
            userInfo.SeasonLastRating.Value = rating;
        }

        if (data.TryGetInt("seasonLastRatingMax", out var ratingMax))
        {
            userInfo.SeasonLastRatingMax.Value = ratingMax;
        }

        Log.Info($"Season end reward received for league {userInfo.LastLeagueSeason}. Count {rewards.Count}");
    }
}
