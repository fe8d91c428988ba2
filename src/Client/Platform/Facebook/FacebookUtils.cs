using Kesh.Client.Platform.Tolv.Bank;
using Kesh.Client.User;
using Kesh.Core.App;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Facebook;

/// <summary>
/// Takes reports for Facebook about events and purchases. If a report fails, it is dropped, and the next one tries to
/// connect again.
/// </summary>
public static class FacebookUtils
{
    private static readonly TimeSpan[] Lengths = [TimeSpan.FromDays(1), TimeSpan.FromDays(7), TimeSpan.FromDays(28), TimeSpan.MaxValue];

    /// <summary>A period that starts with the player's registration.</summary>
    public enum PeriodE { Day = 0, Week = 1, Month = 2, AllTime = 3 }

    public static IFacebookImpl Instance => field ??= BuildConfig.FlavourType == FlavourType.Dev
        ? new FacebookEditorImpl()
        : new FacebookDeviceImpl(new Phone.PhoneFacebook());

    public static Task<IFacebookImpl> WhenInstanceLoaded
    {
        get
        {
            var loaded = new TaskCompletionSource<IFacebookImpl>();
            Instance.Initialize(loaded.SetResult, loaded.SetException);
            return loaded.Task;
        }
    }

    public static void LogEvent(string name, float? valueToSum = null, Dictionary<string, object>? parameters = null) =>
        Report(facebook => facebook.LogEvent(name, valueToSum, parameters));

    public static void ProcessPurchase(TOLVBankProduct product, UserInfo userInfo, DateTime now)
    {
        Log.Info($"FacebookUtils.ProcessPurchase( {product} )");
        Report(facebook => facebook.ProcessPurchase(product, userInfo, now));
    }

    public static void OnApplicationPause(bool isPaused) => Report(facebook => facebook.OnApplicationPause(isPaused));

    public static void SetEmptyDataProcessingOptions() => Report(static facebook => facebook.SetEmptyDataProcessingOptions());

    /// <summary>Returns all periods that include a purchase made this long after the player's registration.</summary>
    internal static IEnumerable<PeriodE> FindPeriods(TimeSpan elapsed) =>
        new[] { PeriodE.AllTime, PeriodE.Day, PeriodE.Week, PeriodE.Month }.Where(period => elapsed < Lengths[(int)period]);

    internal static string GetEventName(this PeriodE period) => period switch
    {
        PeriodE.Day => "Purchases1D",
        PeriodE.Week => "Purchases7D",
        PeriodE.Month => "Purchases28D",
        _ => "PurchasesAll",
    };

    private static void Report(Action<IFacebookImpl> report)
    {
        Send().Forget("#facebook# A report");

        async Task Send() => report(await WhenInstanceLoaded);
    }
}
