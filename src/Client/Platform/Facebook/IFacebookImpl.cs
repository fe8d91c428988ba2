using Kesh.Client.Platform.Tolv.Bank;
using Kesh.Client.User;

namespace Kesh.Client.Platform.Facebook;

/// <summary>What the game reports to the social network.</summary>
public interface IFacebookImpl
{
    void LogEvent(string name, float? valueToSum, Dictionary<string, object>? parameters);

    void ProcessPurchase(TOLVBankProduct product, UserInfo userInfo, DateTime now);

    void OnApplicationPause(bool isPaused);

    /// <summary>Calls back once: with itself, or with why it can't report.</summary>
    void Initialize(Action<IFacebookImpl> resolve, Action<Exception> reject);

    void SetEmptyDataProcessingOptions();
}
