/*
 * Turns each report into one log line marked #facebook#, with Describe listing the parameters and
 * Write adding the mark.
 */
using Kesh.Runtime;

namespace Kesh.Client.Platform.Phone;

/// <summary>Writes the reports for Facebook to the game's log instead of sending them.</summary>
internal sealed class PhoneFacebook
{
    public bool IsInitialized { get; private set; }

    public void Init(Action onComplete)
    {
        // Set the flag first, so that code run by onComplete already finds IsInitialized true.
        IsInitialized = true;
        onComplete();
    }

    public void ActivateApp() => Write("active");

    public void LogAppEvent(string name, float? valueToSum, Dictionary<string, object> parameters) =>
        Write($"{name} {valueToSum} {Describe(parameters)}");

    public void LogPurchase(float amount, string currency, Dictionary<string, object> parameters) =>
        Write($"purchase {amount} {currency} {Describe(parameters)}");

    public void SetDataProcessingOptions(string[] options) => Write($"options {string.Join(',', options)}");

    /// <summary>
    /// Gives, for example, "level: 3, item: key"; an empty dictionary gives an empty text.
    /// </summary>
    private static string Describe(Dictionary<string, object> parameters) =>
        string.Join(", ", parameters.Select(static entry => $"{entry.Key}: {entry.Value}"));

    private static void Write(string text) => Log.Info($"#facebook# {text}");
}
