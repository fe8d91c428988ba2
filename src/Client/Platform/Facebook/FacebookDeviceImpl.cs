/*
 * Turns purchases and app events into calls to the phone's Facebook SDK. FacebookUtils calls
 * Initialize before each report, and the report goes out only after resolve has handed over this
 * object. Once the SDK is ready, Initialize skips the setup and only activates the app again.
 */
using Kesh.Client.Platform.Phone;
using Kesh.Client.Platform.Tolv.Bank;
using Kesh.Client.User;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Facebook;

/// <summary>Passes the reports for Facebook to the phone.</summary>
internal sealed class FacebookDeviceImpl(PhoneFacebook sdk) : IFacebookImpl
{
    private const float Micros = 1_000_000f;

    public void LogEvent(string name, float? valueToSum, Dictionary<string, object>? parameters) =>
        sdk.LogAppEvent(name, valueToSum, parameters ?? []);

    public void ProcessPurchase(TOLVBankProduct product, UserInfo userInfo, DateTime now)
    {
        // A price of 4,990,000 micros becomes 4.99.
        var (amount, currency) = (product.PriceMicros / Micros, product.Currency ?? "");
        // Periods overlap: a purchase 3 days after registration sends PurchasesAll, Purchases7D
        // and Purchases28D, but not Purchases1D.
        foreach (var period in FacebookUtils.FindPeriods(now - userInfo.RegisterTime.Value))
        {
            sdk.LogAppEvent(period.GetEventName(), amount, Describe());
        }

        // Describe builds a new dictionary per call, so the product's keys added here stay out of
        // the period events.
        var purchase = Describe();
        purchase["fb_content_id"] = product.Sku;
        purchase["fb_content_type"] = product.Title;
        sdk.LogPurchase(amount, currency, purchase);

        Dictionary<string, object> Describe() => new()
        {
            ["PaymentNumber"] = -1, ["Level"] = userInfo.CastleLevel.Value, ["Currency"] = currency,
        };
    }

    public void OnApplicationPause(bool isPaused)
    {
        if (!isPaused && sdk.IsInitialized)
        {
            sdk.ActivateApp();
        }
    }

    public void Initialize(Action<IFacebookImpl> resolve, Action<Exception> reject)
    {
        Log.Info("FacebookDeviceImpl.Initialize( )");
        Log.Info($"FacebookDeviceImpl is initialized: {sdk.IsInitialized}");
        if (sdk.IsInitialized)
        {
            Activate();
            return;
        }

        sdk.Init(() =>
        {
            // The callback alone doesn't prove success, so the state is checked again to choose
            // between resolve and reject.
            if (sdk.IsInitialized)
            {
                Activate();
                return;
            }

            const string problem = "Couldn't Initialized Facebook!";
            Log.Error(problem);
            reject(new InvalidOperationException(problem));
        });

        void Activate()
        {
            sdk.ActivateApp();
            resolve(this);
        }
    }

    public void SetEmptyDataProcessingOptions() => sdk.SetDataProcessingOptions([]);
}
