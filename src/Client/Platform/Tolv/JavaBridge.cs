using Kesh.Runtime;

namespace Kesh.Client.Platform.Tolv;

/// <summary>The phone that the game runs on.</summary>
public static class JavaBridge
{
    private static IJavaBridge? _current;

    public static IJavaBridge Current =>
        _current ?? throw new InvalidOperationException("The game has no phone yet: call JavaBridge.Use first.");

    /// <summary>
    /// Sets the phone. Services that were created for another phone are created again on their next use.
    /// </summary>
    public static void Use(IJavaBridge bridge, MainThread main)
    {
        _current = bridge;
        TOLVDoOnMainThread.Main = main;
    }
}
