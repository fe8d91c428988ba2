using System.Runtime.CompilerServices;
using Kesh.Client.Foundation.Container;
using Kesh.Core.Events;
using Kesh.Engine.Text;
using Kesh.Net.Http;
using Kesh.Net.Login;
using Kesh.Runtime;

namespace Kesh.Client.App.Startup;

/// <summary>
/// Runs code that takes much longer the first time than later. This happens on other threads while the window opens, so
/// the player doesn't have to wait for it.
/// </summary>
public static class WarmUp
{
    /// <summary>Classes that take long to initialize.</summary>
    private static readonly Type[] Slow = [typeof(ProcessMark), typeof(Streams)];

    /// <summary>Fonts of the first window.</summary>
    private static readonly string[] Fonts = [FontLibrary.Regular, FontLibrary.Soft];

    public static void Begin()
    {
        Task.Run(Level.WarmUp).Forget("#app# Warming up");
        Task.Run(static () =>
        {
            Array.ForEach(Slow, static type => RuntimeHelpers.RunClassConstructor(type.TypeHandle));
            Array.ForEach(Fonts, static font => FontLibrary.Packaged.Get(font));
            UseSession();
        }).Forget("#app# Warming up");
    }

    /// <summary>Sends a first request to the game's own server, so that it answers the login sooner.</summary>
    /// <param name="findUrl">Returns an address of the server as soon as it is running.</param>
    public static async Task Call(Func<Task<string>> findUrl)
    {
        var url = findUrl();
        using var client = Request.CreateClient();
        try
        {
            await new Request(client).SendRequest(await url, "{}", Request.CustomRequestTimeout);
        }
        catch (HttpRequestFailed)
        {
            // The answer doesn't matter.
        }
    }

    /// <summary>Writes and reads a login answer with all its parts, as the embedded server and the game do.</summary>
    private static void UseSession() => Session.FromJson(new Session
    {
        Content = new(),
        Platform = new(),
        Settings = new() { AuthParams = [] },
        SocialLinks = new() { Mob = [], Bn = [] },
        Esrv = new() { Rooms = new() },
    }.ToJson());
}
