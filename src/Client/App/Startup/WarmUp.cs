using Kesh.Client.Foundation.Container;
using Kesh.Runtime;

namespace Kesh.Client.App.Startup;

/// <summary>
/// Runs code that takes much longer the first time than later. This happens on another thread while the window opens,
/// so the player doesn't have to wait for it.
/// </summary>
public static class WarmUp
{
    public static void Begin() => Task.Run(Level.WarmUp).Forget("#app# Warming up");
}
