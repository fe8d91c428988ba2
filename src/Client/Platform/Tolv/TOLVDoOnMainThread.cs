using Kesh.Runtime;

namespace Kesh.Client.Platform.Tolv;

/// <summary>Brings what the phone's threads report to the main thread, in one of its next frames.</summary>
public static class TOLVDoOnMainThread
{
    internal static MainThread? Main { get; set; }

    public static void Execute(Action action) => Main?.Post(action);
}
