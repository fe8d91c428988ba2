using Kesh.Client.Platform.Tolv.Bank;
using Kesh.Client.User;

namespace Kesh.Client.Platform.Facebook;

/// <summary>Takes the reports for Facebook about events and purchases.</summary>
public interface IFacebookImpl
{
    void LogEvent(string name, float? valueToSum, Dictionary<string, object>? parameters);

    void ProcessPurchase(TOLVBankProduct product, UserInfo userInfo, DateTime now);

    void OnApplicationPause(bool isPaused);

    /// <summary>
    /// Prepares for reports. Then calls one of the callbacks once, with this object or with an error.
    /// </summary>
    void Initialize(Action<IFacebookImpl> resolve, Action<Exception> reject);

    void SetEmptyDataProcessingOptions();
}
