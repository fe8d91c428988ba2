using Kesh.Client.Platform.Tolv.Bank;
using Kesh.Client.User;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Facebook;

/// <summary>
/// Sends nothing to Facebook. Only logs events and pauses, and ignores purchases. Used with the developers' tools.
/// </summary>
internal sealed class FacebookEditorImpl : IFacebookImpl
{
    public void LogEvent(string name, float? valueToSum, Dictionary<string, object>? parameters) =>
        Log.Info($"FacebookEditorImpl.LogEvent {name}");

    public void ProcessPurchase(TOLVBankProduct product, UserInfo userInfo, DateTime now)
    {
    }

    public void OnApplicationPause(bool isPaused) => Log.Info($"FacebookEditorImpl.OnApplicationPause {isPaused}");

    public void Initialize(Action<IFacebookImpl> resolve, Action<Exception> reject) => resolve(this);

    public void SetEmptyDataProcessingOptions()
    {
    }
}
