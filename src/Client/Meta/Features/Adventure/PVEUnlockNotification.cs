using Kesh.Client.Foundation;
using Kesh.Client.User;
using Kesh.Content;

namespace Kesh.Client.Meta.Features.Adventure;

/// <summary>Decides whether to tell the player that they can play the adventure now.</summary>
public sealed class PVEUnlockNotification(UserInfo userInfo) : IStorageUser
{
    public const string PVE_UNLOCK_SHOWN = "PVEUnlockShown";
    public const string SHOWN_VALUE = "shown";

    private Storage? _storage;

    /// <summary>
    /// Id of the player who was most recently told that they can play the adventure. Until the server has stored this,
    /// only this field prevents a second message.
    /// </summary>
    private int _toldUserId;

    private bool IsShown => userInfo.KeyValue.ContainsKey(PVE_UNLOCK_SHOWN) || _toldUserId == userInfo.Id.Value;

    public void SetStorage(Storage storage) => _storage = storage;

    public bool CanShow() => _storage != null && userInfo.AvailCards.Count >= _storage.AdventureSettings.MinDeckSize
        && !IsShown;

    public void MarkShown()
    {
        if (!IsShown)
        {
            _toldUserId = userInfo.Id.Value;
            userInfo.SetValue(PVE_UNLOCK_SHOWN, SHOWN_VALUE);
        }
    }
}
