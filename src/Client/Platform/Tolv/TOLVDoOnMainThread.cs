using Kesh.Runtime;

namespace Kesh.Client.Platform.Tolv;

/// <summary>Runs actions from the phone's threads on the main thread, in one of the next frames.</summary>
public static class TOLVDoOnMainThread
{
    internal static MainThread? Main { get; set; }

    public static void Execute(Action action) => Main?.Post(action);
}
