using Kesh.Client.Platform.Phone;
using Kesh.Runtime;

namespace Kesh.Client.Platform.Tolv;

/// <summary>
/// Holds the phone whose services the game uses, such as the store and notifications. On a desktop, it isn't a real
/// phone but a stand-in inside the game's process.
/// </summary>
public static class JavaBridge
{
    private static IJavaBridge? _current;

    public static IJavaBridge Current =>
        _current ?? throw new InvalidOperationException("The game has no phone yet: call JavaBridge.Use first.");

    /// <summary>Whether the game runs on a real Android device instead of using a stand-in.</summary>
    public static bool IsRealPhone => Current is not InProcessPhone;

    /// <summary>
    /// Sets the phone. From then on, the services' getInstance methods return the services of this phone.
    /// </summary>
    public static void Use(IJavaBridge bridge, MainThread main)
    {
        _current = bridge;
        TOLVDoOnMainThread.Main = main;
    }
}
