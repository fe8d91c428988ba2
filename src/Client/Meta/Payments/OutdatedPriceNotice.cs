using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Payments;

/// <summary>
/// Tells players that they have paid nothing because the server has new prices. Otherwise the level of a card, for
/// example, would be lost without a word.
/// </summary>
public sealed class OutdatedPriceNotice : IDisposable
{
    /// <summary>Error with which the server refuses to take a price that the player may not have seen.</summary>
    public const string Error = "OUTDATED_PRICE";

    /// <summary>Code of the phrase that explains this.</summary>
    public const string Phrase = "Purchase_outdated";

    private readonly UserInfo _userInfo;
    private readonly IDisposable _subscription;

    public OutdatedPriceNotice(UserInfo userInfo)
    {
        _userInfo = userInfo;
        _subscription = Streams.Subscribe<Amf>(SyncEvent.ProcessAmfData, OnMessage);
    }

    public void Dispose() => _subscription.Dispose();

    private void OnMessage(Amf message)
    {
        if (message.GetString("err") == Error)
        {
            Tell().Forget("#bank# Telling of new prices");
        }
    }

    private async Task Tell()
    {
        await PurchaseOutcome.WaitForHome();

        // A purchase has its own message, which also names the item.
        ScreenType.PopupAlert.Open(
            new AlertContext(_userInfo.Storage.GetPhrase("Purchase_info"), _userInfo.Storage.GetPhrase(Phrase), null), unique: true);
    }
}
