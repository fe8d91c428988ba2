using System.Runtime.CompilerServices;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Foundation.Container;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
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
    private static readonly Type[] Slow = [typeof(ProcessMark), typeof(Streams), typeof(CustomPhotonTypesProvider), typeof(NetworkUtils)];

    /// <summary>Fonts of the first window.</summary>
    private static readonly string[] Fonts = [FontLibrary.Regular, FontLibrary.Soft];

    public static void Begin()
    {
        Action[] firsts =
        [
            Level.WarmUp,
            UseSession,
            .. Slow.Select(static type => (Action)(() => RuntimeHelpers.RunClassConstructor(type.TypeHandle))),
            static () => Array.ForEach(Fonts, static font => FontLibrary.Packaged.Get(font)),
        ];
        foreach (var first in firsts)
        {
            Task.Run(first).Forget("#app# Warming up");
        }
    }

    /// <summary>Sends a first request to the game's own server, so that it answers the login sooner.</summary>
    /// <param name="findUrl">Returns an address of the server as soon as it is running.</param>
    public static async Task Call(Func<Task<string>> findUrl)
    {
        using var client = Request.CreateClient();
        try
        {
            await new Request(client).SendRequest(await findUrl(), "{}", Request.CustomRequestTimeout);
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
