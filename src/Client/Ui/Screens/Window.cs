using Kesh.Client.Foundation.Scene;
using Kesh.Client.Ui.Gestures;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using R3;

namespace Kesh.Client.Ui.Screens;

/// <summary>
/// Base class of all windows. A window is built once and opened many times, so whatever belongs to one opening goes
/// into <see cref="WhileOpened"/>. Services come through the constructor.
/// </summary>
public partial class Window : Component, IAboveLocks, ITappedThrough
{
    private CompositeDisposable? _innerWhileOpened;

    /// <summary>The type under which the window was last opened.</summary>
    public ScreenType ScreenType { get; private set; }

    /// <summary>Whether the window hides itself. If so, its node stays active when it closes.</summary>
    [Authored]
    public bool SkipDeactivating { get; set; }

    public ReferenceView Refs { get; internal set; } = null!;

    /// <summary>
    /// Called once, right after the window has closed. It isn't called if the window closes only because its scene
    /// ends, except if <see cref="AnswersAtSceneEnd"/> is set.
    /// </summary>
    public Action? OnAfterClose { get; set; }

    /// <summary>Whether the window hides all screens below it.</summary>
    [Authored]
    public bool Fullscreen { get; set; }

    /// <summary>
    /// Subscriptions and other objects that are disposed when the window closes. What is added after that is disposed
    /// at once.
    /// </summary>
    public CompositeDisposable WhileOpened { get; private set; } = [];

    /// <summary>
    /// Cancelled when the window closes. Each opening has its own token, so get it before you await something and check
    /// it afterwards.
    /// </summary>
    public CancellationToken Closed { get; private set; } = new(canceled: true);

    public Storage Storage { get; private set; } = null!;

    /// <summary>
    /// Whether the window stays usable while another window locks the input, for example to report a lost connection.
    /// </summary>
    public bool IsAboveLocks { get; internal set; }

    /// <summary>Whether keys may press the main button, such as Ok, when this window is on top.</summary>
    public virtual bool AgreesByKey => true;

    /// <summary>
    /// Whether the window shows rewards or leads to them. Players tap quickly through such windows, so for a moment
    /// afterwards, further taps at the same place are ignored.
    /// </summary>
    public virtual bool IsTappedThrough => false;

    public bool IsOpened => _innerWhileOpened != null;

    public UiRect Rect => Node.Rect!;

    public CompositeDisposable WhileEnabled => Refs.WhileEnabled;

    public StateRole LastState => Refs.LastState;

    public void Construct(Storage? storage) => Storage = storage!;

    public void SetOpened(bool isOpened, object? context, ScreenType screenType)
    {
        if (!isOpened)
        {
            OnClose();
            Close();
            return;
        }

        ScreenType = screenType;
        Localize();
        Node.ActiveSelf = true;
        Node.MoveToLast();
        Stage.Pointers.Renew(Node);
        WhileOpened.Dispose();
        var closing = new CancellationTokenSource();
        Closed = closing.Token;
        WhileOpened = [Disposable.Create(closing.Cancel)];
        EndHandlers();
        _innerWhileOpened?.Dispose();
        _innerWhileOpened =
        [
            Streams.Subscribe<Storage>(UiEvent.ForceUpdateStorage, OnForceUpdateStorage),
            Streams.Subscribe<Action<Window>>(UiEvent.GetWindow, answer => answer(this)),
        ];
        OnAfterClose = null;
        var opening = _innerWhileOpened;
        OnOpen(context);

        // The window may have closed itself or even opened again in the meantime.
        if (_innerWhileOpened == opening)
        {
            RegisterElements();
            HoldButtons();
            Rect.RebuildLayout();
        }
    }

    /// <summary>Shows or hides the window. While it is hidden, it continues to run but can't be touched.</summary>
    public void SetVisible(bool isVisible)
    {
        Node.SetVisible(isVisible);
        OnSetVisible(isVisible);
    }

    public void Close()
    {
        WhileOpened.Dispose();
        _innerWhileOpened?.Dispose();
        _innerWhileOpened = null;
        EndHandlers();
        if (!IsDestroyed && !SkipDeactivating)
        {
            Node.ActiveSelf = false;
        }

        var after = OnAfterClose;
        OnAfterClose = null;
        after?.Invoke();
    }

    /// <summary>Closes all screens of the type under which the window was last opened.</summary>
    public void CloseSelf() => ScreenType.Close();

    public void Localize() => Refs.LocalizeWithInner();

    /// <summary>
    /// Whether code outside the scene waits for the window to close. Then <see cref="OnAfterClose"/> is called even if
    /// the scene ends.
    /// </summary>
    protected virtual bool AnswersAtSceneEnd => false;

    /// <summary>
    /// Blocks all touches until the result is disposed or the window closes. Windows above
    /// <see cref="ScreenType.LockScreen"/>, such as connection errors, stay usable.
    /// </summary>
    protected IDisposable LockInput()
    {
        var input = Stage.Pointers.Lock();
        WhileOpened.Add(input);
        return input;
    }

    /// <summary>
    /// Closes the window when the task is done. If the window was closed before that, a later opening isn't affected.
    /// </summary>
    protected async Task CloseAfter(Task shown)
    {
        var closed = Closed;
        await shown;
        if (!closed.IsCancellationRequested)
        {
            CloseSelf();
        }
    }

    protected virtual void OnOpen(object? context)
    {
    }

    protected virtual void OnSetVisible(bool isVisible)
    {
    }

    protected virtual void OnClose()
    {
    }

    protected virtual void OnInternalDestroy()
    {
    }

    protected override void OnDestroy()
    {
        if (!AnswersAtSceneEnd)
        {
            OnAfterClose = null;
        }

        Close();
        OnInternalDestroy();
    }

    /// <summary>
    /// Makes buttons with a price ignore touches for a moment. They already do so when they appear, but a button that
    /// was visible before may now do something else.
    /// </summary>
    private void HoldButtons()
    {
        var held = new List<HeldButton>();
        Node.GetAllInChildren(held);
        held.ForEach(static button => button.Hold());
    }

    private void EndHandlers()
    {
        var views = new List<ReferenceView>();
        Node.GetAllInChildren(views, includeInactive: true);
        foreach (var view in views)
        {
            view.EndShown();
        }
    }

    private void OnForceUpdateStorage(Storage storage)
    {
        Storage = storage;
        Refs.ForceUpdateStorage(storage);
        Localize();
    }
}
