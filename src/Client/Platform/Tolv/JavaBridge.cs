using Kesh.Runtime;

namespace Kesh.Client.Platform.Tolv;

/// <summary>The phone that the process runs on.</summary>
public static class JavaBridge
{
    private static IJavaBridge? _current;

    public static IJavaBridge Current =>
        _current ?? throw new InvalidOperationException("The game has no phone yet: call JavaBridge.Use first.");

    /// <summary>Services that were made for another phone are made anew when somebody asks for them.</summary>
    public static void Use(IJavaBridge bridge, MainThread main)
    {
        _current = bridge;
        TOLVDoOnMainThread.Main = main;
    }
}
