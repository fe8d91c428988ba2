/*
 * Opens the support dialog, checks for new answers and reports the outcome to the game's Delegate.
 * The constructor registers a listener for ticket checks, while show gives each dialog a listener
 * of its own. The handlers of both go through Tell, directly or by way of TellError, which queues
 * the delegate's method on the main thread. checkTickets therefore returns nothing itself; its
 * result arrives later through the ticket listener.
 */
using Kesh.Client.Foundation.Assets;

namespace Kesh.Client.Platform.Tolv;

/// <summary>Lets players contact the support team and give feedback.</summary>
public abstract class TOLVHaldenSupport
{
    private static readonly ServiceInstance<TOLVHaldenSupport> Instance = new(static () => new TOLVHaldenSupportAndroid());

    /// <summary>Object that is notified on the main thread about the dialog and about new answers.</summary>
    public ITOLVHaldenSupportDelegate? Delegate { get; set; }

    public abstract TOLVBrennicSupportWidgetTheme WidgetTheme { set; }

    public static TOLVHaldenSupport getInstance() => Instance.Get();

    /// <param name="category">
    /// Topic of the player's message; null to let them choose. The simulated phone only distinguishes "feedback" from
    /// everything else.
    /// </param>
    public abstract void show(string? category = null);

    public void showFeedback() => show("feedback");

    /// <summary>Checks whether the support team has answered the player.</summary>
    public abstract void checkTickets();
}

/// <summary>
/// These numbers aren't sent to the phone; the WidgetTheme setter translates the members to names.
/// </summary>
public enum TOLVBrennicSupportWidgetTheme { Light = 0, Dark = 1, DarkOrange = 2, DeviceTheme = 30 }

public interface ITOLVHaldenSupportDelegate
{
    void onHaldenSupportDialogClosed();

    void onHaldenSupportError(string text);

    void onHaldenSupportNewTickets();

    void onHaldenSupportTicketsError(string text);
}

internal sealed class TOLVHaldenSupportAndroid : TOLVHaldenSupport
{
    private const string Java = "ru.vantel.tolvservice.TOLVHaldenSupport";

    /// <summary>
    /// Registered on creation, so getInstance must have been called before ticket results can reach
    /// the game. Only a true response is passed on; when there are no new answers, the delegate
    /// isn't called.
    /// </summary>
    public TOLVHaldenSupportAndroid() => JavaBridge.Current.CallStatic(Java, "setTicketListener", new JavaObject($"{Java}$TicketListener")
    {
        ["onTicketResponse"] = args => args[0] is true ? Tell(static game => game.onHaldenSupportNewTickets()) : null,
        ["onError"] = args => TellError(args[0], static (game, text) => game.onHaldenSupportTicketsError(text)),
    });

    public override TOLVBrennicSupportWidgetTheme WidgetTheme
    {
        // DeviceTheme and values outside the enum become "SYSTEM". The Java support object is
        // fetched for each change, and the theme is ignored if there is none.
        set => (JavaBridge.Current.CallStatic(Java, "getHaldenSupport") as IJavaObject)?.Call("setWidgetTheme", value switch
        {
            TOLVBrennicSupportWidgetTheme.Light => "LIGHT",
            TOLVBrennicSupportWidgetTheme.Dark => "DARK",
            TOLVBrennicSupportWidgetTheme.DarkOrange => "DARK_ORANGE",
            _ => "SYSTEM",
        });
    }

    /// <summary>
    /// Builds a new dialog for each call, with the activity and game language of that moment. A
    /// null category is passed on as it is.
    /// </summary>
    public override void show(string? category) => JavaBridge.Current.New(
        $"{Java}Dialog$Builder", JavaBridge.Current.CurrentActivity, category, BuiltinStorage.GetLanguageCode(),
        new JavaObject($"{Java}Dialog$HaldenListener")
        {
            ["onClose"] = _ => Tell(static game => game.onHaldenSupportDialogClosed()),
            ["onError"] = args => TellError(args[0], static (game, text) => game.onHaldenSupportError(text)),
        }).Call("showOnUIThread");

    public override void checkTickets() => JavaBridge.Current.CallStatic(Java, "checkTickets", JavaBridge.Current.CurrentActivity);

    /// <summary>
    /// Reads the message before queuing, so the main thread gets a plain text and not the Java
    /// error. An error without a message gives "".
    /// </summary>
    private object? TellError(object? error, Action<ITOLVHaldenSupportDelegate, string> call)
    {
        var text = (error as IJavaObject)?.Text("getMessage") ?? "";
        return Tell(game => call(game, text));
    }

    private object? Tell(Action<ITOLVHaldenSupportDelegate> call)
    {
        // Delegate is checked when the action runs, not when the event arrives, so it may be set
        // or cleared in between. Without a delegate the event is lost.
        TOLVDoOnMainThread.Execute(() =>
        {
            if (Delegate is { } game)
            {
                call(game);
            }
        });
        return null;
    }
}
