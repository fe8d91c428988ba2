/*
 * Plays the desktop's notification service on a test bus. Start connects, installs the handler and
 * claims the name; from then on calls arrive in HandleMethodAsync, which records a notice and lets
 * Answer reply according to Temper. Tests follow along through Asked and Closed and can send a
 * click back. A silent service keeps the call open until AnswerLate.
 */
using Tmds.DBus.Protocol;

namespace Kesh.Desktop.Tests.Notices;

/// <summary>A small service for notifications, as Linux desktops have one.</summary>
internal sealed class NoticeService : IPathMethodHandler, IDisposable
{
    private const string Name = "org.freedesktop.Notifications";

    private readonly DBusConnection _bus;
    /// <summary>
    /// Continuations run elsewhere, so a waiting test doesn't carry on inside the bus handler that
    /// completes this.
    /// </summary>
    private readonly TaskCompletionSource _asked = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private readonly TaskCompletionSource<uint> _closed = new(TaskCreationOptions.RunContinuationsAsynchronously);
    /// <summary>
    /// Set just by a silent service; AnswerLate needs it, so a test has to await Asked first.
    /// </summary>
    private MethodContext? _waiting;

    private NoticeService(DBusConnection bus) => _bus = bus;

    public enum Mood { Kind, Refusing, Silent }

    /// <summary>How the service answers when it has to show a notice.</summary>
    public Mood Temper { get; init; }

    public string[] Skills { get; init; } = ["actions", "body", "body-markup"];

    public string Path => "/org/freedesktop/Notifications";

    public bool HandlesChildPaths => false;

    /// <summary>Ends when the service was asked to show a notice.</summary>
    public Task Asked => _asked.Task;

    /// <summary>Number of the first notice that was closed.</summary>
    public Task<uint> Closed => _closed.Task;

    public string Title { get; private set; } = "";

    public string Text { get; private set; } = "";

    public string[] Actions { get; private set; } = [];

    public Dictionary<string, VariantValue> Hints { get; private set; } = [];

    /// <summary>Starts the service on the bus with this address.</summary>
    public static async Task<NoticeService> Start(string address, Mood temper = Mood.Kind, params string[] skills)
    {
        var bus = new DBusConnection(address);
        await bus.ConnectAsync();
        // Without skills the params array is empty and replaces the property's default, so such a
        // service claims no abilities.
        var service = new NoticeService(bus) { Temper = temper, Skills = skills };
        // The handler comes before the name, so that a caller who finds the name also finds an
        // answer.
        bus.AddMethodHandler(service);
        await bus.RequestNameAsync(Name, RequestNameOptions.None);
        return service;
    }

    public ValueTask HandleMethodAsync(MethodContext context)
    {
        var body = context.Request.GetBodyReader();
        switch (context.Request.MemberAsString)
        {
            case "GetCapabilities":
                var writer = context.CreateReplyWriter("as");
                writer.WriteArray(Skills);
                context.Reply(writer.CreateMessage());
                break;
            case "CloseNotification":
                var number = body.ReadUInt32();
                // The reply has no content and therefore no signature.
                context.Reply(context.CreateReplyWriter(null!).CreateMessage());
                // Later closings are answered too, but the first number stays.
                _closed.TrySetResult(number);
                break;
            case "Notify":
                // Values must be read in the order they were sent, so these three are read just to
                // get past them. The title, text, actions and hints follow.
                _ = (body.ReadString(), body.ReadUInt32(), body.ReadString());
                (Title, Text, Actions, Hints) = (body.ReadString(), body.ReadString(), body.ReadArrayOfString(), body.ReadDictionaryOfStringToVariantValue());
                // Answering comes before Asked ends, so that a silent service has already stored
                // the call when the test goes on.
                Answer(context);
                _asked.TrySetResult();
                break;
        }

        return default;
    }

    /// <summary>Shows the notice after all that a silent service was asked for.</summary>
    public void AnswerLate() => Show(_waiting!);

    public void Click(uint number)
    {
        var writer = _bus.GetMessageWriter();
        // The signal names no receiver. Its signature "us" stands for the number and the text
        // written next, in this order.
        writer.WriteSignalHeader(null, Path, Name, "ActionInvoked", "us");
        writer.WriteUInt32(number);
        // This is the key of the action that BusNotices offers for a click on the notice itself.
        writer.WriteString("default");
        _bus.TrySendMessage(writer.CreateMessage());
    }

    public void Dispose() => _bus.Dispose();

    private static void Show(MethodContext context)
    {
        var writer = context.CreateReplyWriter("u");
        // Every notice gets number 7, which the tests expect when it is closed.
        writer.WriteUInt32(7);
        context.Reply(writer.CreateMessage());
        // A call kept open by a silent service isn't disposed by the connection, so it ends here
        // after the reply.
        context.Dispose();
    }

    private void Answer(MethodContext context)
    {
        switch (Temper)
        {
            case Mood.Kind:
                Show(context);
                break;
            case Mood.Refusing:
                context.ReplyError("org.freedesktop.DBus.Error.LimitsExceeded", "Too many notices");
                break;
            case Mood.Silent:
                // Without this the call would be disposed as soon as the handler returns, and the
                // late answer would have nothing to reply to.
                context.DisposesAsynchronously = true;
                _waiting = context;
                break;
        }
    }
}
