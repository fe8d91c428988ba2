using Kesh.Engine.Tree;
using SkiaSharp;
using Tmds.DBus.Protocol;

namespace Kesh.Desktop.Notices;

/// <summary>
/// The notifications of Linux desktops. They are shown by a service that programs reach over a bus for messages.
/// </summary>
/// <param name="clicked">Called on any thread when the player clicks on a notice.</param>
/// <param name="clock">Measures how long the service takes to answer.</param>
/// <param name="address">Address of the bus; null for that of the player's session.</param>
internal sealed class BusNotices(Action clicked, TimeProvider clock, string? address = null) : INoticeSystem
{
    private const string Service = "org.freedesktop.Notifications";
    private const string Place = "/org/freedesktop/Notifications";

    /// <summary>The action that a click on the notice itself means.</summary>
    private const string Click = "default";

    /// <summary>Lets the service decide for how long it shows a notice.</summary>
    private const int UsualTime = -1;

    /// <summary>Maximum time to wait for an answer. The first message may start the service.</summary>
    public static readonly TimeSpan Patience = TimeSpan.FromSeconds(5);

    /// <summary>
    /// The numbers of the notices, some of which the service may still have to send. Clicks are reported on another
    /// thread, so lock the list.
    /// </summary>
    private readonly List<Task<uint>> _shown = [];
    private DBusConnection? _bus;

    public int PictureSide => 96;

    public async Task Show(SystemNotice notice, SKBitmap? picture)
    {
        try
        {
            var bus = _bus ??= await Connect().ConfigureAwait(false);
            var skills = await InTime(bus.CallMethodAsync(AskForSkills(bus), static (answer, _) => answer.GetBodyReader().ReadArrayOfString()))
                .ConfigureAwait(false);
            var shown = bus.CallMethodAsync(Describe(bus, notice, picture, skills), static (answer, _) => answer.GetBodyReader().ReadUInt32());
            lock (_shown)
            {
                _shown.Add(shown);
            }

            await InTime(shown).ConfigureAwait(false);
        }
        catch (DBusConnectionException)
        {
            // Connect again for the next notice.
            _bus?.Dispose();
            _bus = null;
            throw;
        }
    }

    public Task Clear()
    {
        lock (_shown)
        {
            var closing = _shown.ConvertAll(Close);
            _shown.Clear();
            return Task.WhenAll(closing).WaitAsync(Patience, clock);
        }
    }

    private static MessageBuffer AskForSkills(DBusConnection bus)
    {
        var writer = bus.GetMessageWriter();
        writer.WriteMethodCallHeader(Service, Place, Service, "GetCapabilities");
        return writer.CreateMessage();
    }

    private static MessageBuffer Describe(DBusConnection bus, SystemNotice notice, SKBitmap? picture, string[] skills)
    {
        var hints = new Dictionary<string, VariantValue> { ["sound-name"] = "message-new-instant" };
        if (picture != null)
        {
            hints["image-data"] = Describe(picture);
        }

        var text = Clean(notice.Text);
        var writer = bus.GetMessageWriter();
        writer.WriteMethodCallHeader(Service, Place, Service, "Notify", "susssasa{sv}i");
        writer.WriteString(DesktopWindow.Name);
        writer.WriteUInt32(0); // The number of an older notice that this one would replace.
        writer.WriteString("");
        writer.WriteString(Clean(notice.Title));
        writer.WriteString(skills.Contains("body-markup") ? Escape(text) : text);

        // Services without this skill would show a dialog instead, and some show the name of the action.
        writer.WriteArray(skills.Contains("actions") ? new[] { Click, DesktopWindow.Name } : []);
        writer.WriteDictionary(hints);
        writer.WriteInt32(UsualTime);
        return writer.CreateMessage();
    }

    private static VariantValue Describe(SKBitmap picture)
    {
        const int BitsPerColour = 8;
        const int Colours = 4;
        using var pixels = new SKBitmap(new SKImageInfo(picture.Width, picture.Height, SKColorType.Rgba8888, SKAlphaType.Unpremul));
        picture.PeekPixels().ReadPixels(pixels.Info, pixels.GetPixels(), pixels.RowBytes);
        return VariantValue.Struct(
            pixels.Width, pixels.Height, pixels.RowBytes, true, BitsPerColour, Colours, VariantValue.Array(pixels.Bytes));
    }

    /// <summary>Removes control characters, because the bus closes connections that send some of them.</summary>
    private static string Clean(string text) => string.Concat(text.Select(static letter => char.IsControl(letter) && letter != '\n' ? ' ' : letter));

    private static string Escape(string text) => text.Replace("&", "&amp;").Replace("<", "&lt;").Replace(">", "&gt;");

    private async Task<DBusConnection> Connect()
    {
        var bus = new DBusConnection(address ?? DBusAddress.Session ?? throw new IOException("The session has no bus"));
        try
        {
            await InTime(Open(bus)).ConfigureAwait(false);
            return bus;
        }
        catch
        {
            bus.Dispose();
            throw;
        }
    }

    private async Task<IDisposable> Open(DBusConnection bus)
    {
        await bus.ConnectAsync().ConfigureAwait(false);
        return await bus.WatchSignalAsync(
            Service, Place, Service, "ActionInvoked", static (signal, _) => signal.GetBodyReader().ReadUInt32(), OnClick, ObserverFlags.None,
            emitOnCapturedContext: false).ConfigureAwait(false);
    }

    private void OnClick(Notification<uint> signal)
    {
        // The service reports each click to all programs.
        lock (_shown)
        {
            if (!signal.HasValue || !_shown.Exists(notice => notice.IsCompletedSuccessfully && notice.Result == signal.Value))
            {
                return;
            }
        }

        clicked();
    }

    private async Task Close(Task<uint> shown)
    {
        try
        {
            var number = await shown.ConfigureAwait(false);
            if (_bus is { } bus)
            {
                var writer = bus.GetMessageWriter();
                writer.WriteMethodCallHeader(Service, Place, Service, "CloseNotification", "u");
                writer.WriteUInt32(number);
                await bus.CallMethodAsync(writer.CreateMessage()).ConfigureAwait(false);
            }
        }
        catch (DBusExceptionBase)
        {
            // The notice was refused, or it has already gone.
        }
    }

    private Task<T> InTime<T>(Task<T> answer) => answer.WaitAsync(Patience, clock);
}
