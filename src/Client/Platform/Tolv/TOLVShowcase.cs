/*
 * Wraps the Java showcase object behind an abstract class whose shared instance comes from
 * getInstance. Java reports back through listeners, and their handlers pass the work to
 * TOLVDoOnMainThread, so that delegates and completions run on the main thread.
 */
namespace Kesh.Client.Platform.Tolv;

/// <summary>Shows the publisher's other games.</summary>
public abstract class TOLVShowcase
{
    private static readonly ServiceInstance<TOLVShowcase> Instance = new(static () => new TOLVShowcaseAndroid());

    /// <summary>Object that is notified on the main thread about games that the player hasn't seen yet.</summary>
    public ITOLVShowcaseDelegate? Delegate { get; set; }

    public static TOLVShowcase getInstance() => Instance.Get();

    /// <param name="completion">Called on the main thread when the showcase has closed.</param>
    public abstract void presentShowcase(Action completion);

    public abstract void clearShowcaseCache();
}

public interface ITOLVShowcaseDelegate
{
    void didReceiveNewShowcaseContent(int count);
}

internal sealed class TOLVShowcaseAndroid : TOLVShowcase
{
    private const string Java = "ru.vantel.tolvservice.showcase.TOLVShowcase";

    /// <summary>
    /// Null if the bridge returns no Java object. Calls are then skipped, and the completion given
    /// to presentShowcase isn't run.
    /// </summary>
    private readonly IJavaObject? _java = JavaBridge.Current.CallStatic(Java, "getInstance") as IJavaObject;

    public TOLVShowcaseAndroid() => _java?.Call("setNewContentListener", new JavaObject($"{Java}$OnNewContentListener")
    {
        ["onNewContent"] = args =>
        {
            // A value that isn't an int counts as 0, and the delegate is still notified.
            var count = args[0] as int? ?? 0;
            // Delegate is read only when this action runs, so one assigned after construction is
            // still reached.
            TOLVDoOnMainThread.Execute(() => Delegate?.didReceiveNewShowcaseContent(count));
            return null;
        },
    });

    public override void presentShowcase(Action completion)
    {
        // The listener must be set before showContent, or an early close could be missed.
        _java?.Call("setShowListener", new JavaObject($"{Java}$OnShowListener")
        {
            ["onShowFinished"] = _ =>
            {
                TOLVDoOnMainThread.Execute(completion);
                return null;
            },
        });
        _java?.Call("showContent");
    }

    public override void clearShowcaseCache() => _java?.Call("clearCache");
}
