using Kesh.Client.Ui.Roles;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using R3;

namespace Kesh.Client.Ui.Views;

public sealed class ButtonReference : BaseReference<ButtonRole>
{
    private AlphaGroup? _alphaGroup;

    public required Button Button { get; init; }

    /// <summary>
    /// Whether the button belongs to an inner view. The inner view reports the button's clicks and plays its sounds.
    /// </summary>
    public bool IsExported { get; init; }

    public bool Interactable
    {
        get => Button.Interactable;
        set => Button.Interactable = value;
    }

    /// <summary>Whether the button's own node is active. Its parents may still be inactive.</summary>
    public bool IsActive => Button.Node.ActiveSelf;

    public AlphaGroup AlphaGroup => _alphaGroup ??= Button.Node.GetOrAdd<AlphaGroup>();

    /// <summary>
    /// Whether the button and everything inside it are switched on. Setting this also makes them opaque or half
    /// transparent.
    /// </summary>
    public bool GroupInteractable
    {
        get => AlphaGroup.Interactable;
        set
        {
            AlphaGroup.Interactable = value;
            AlphaGroup.Alpha = value ? 1f : 0.5f;
        }
    }

    private PointerEvents Pointers => Button.Node.GetOrAdd<PointerEvents>();

    public void SetActive(bool active) => Button.Node.ActiveSelf = active;

    public Observable<Unit> OnClickAsObservable() => Observable.FromEvent(h => Button.Clicked += h, h => Button.Clicked -= h);

    public Observable<Unit> Where(Func<bool> predicate) => OnClickAsObservable().Where(_ => predicate());

    public IDisposable Subscribe(Action? action)
    {
        void Call() => action?.Invoke();
        Button.Clicked += Call;
        return Disposable.Create(() => Button.Clicked -= Call);
    }

    public IDisposable SubscribePointerDown(Action action) =>
        Observable.FromEvent<PointerEvent>(h => Pointers.Down += h, h => Pointers.Down -= h).Subscribe(_ => action());

    public IDisposable SubscribePointerUp(Action action) =>
        Observable.FromEvent<PointerEvent>(h => Pointers.Up += h, h => Pointers.Up -= h).Subscribe(_ => action());

    /// <summary>
    /// Calls the action with true when the button should begin to look pressed, and with false when it should stop.
    /// </summary>
    public IDisposable SubscribePress(Action<bool> action) =>
        Observable.FromEvent<bool>(h => Pointers.PressShown += h, h => Pointers.PressShown -= h).Subscribe(action);

    /// <summary>Raised once when the player has pressed the button for half a second.</summary>
    public Observable<Unit> OnLongPointerDownAsObservable() =>
        Observable.FromEvent<PointerEvent>(h => Pointers.LongPress += h, h => Pointers.LongPress -= h).AsUnitObservable();

    public IDisposable SubscribeLongTap(Action action) => OnLongPointerDownAsObservable().Subscribe(_ => action());

    public void CopyUniversalLink() => Streams.Raise(EditorEvent.CopyButtonLink, this);
}
