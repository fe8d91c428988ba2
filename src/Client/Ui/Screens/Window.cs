using Kesh.Client.Foundation.Scene;
using Kesh.Client.Ui.Gestures;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Ui.Screens;

/// <summary>
/// Base class of all windows. A window is built once and opened many times, so subscriptions that must end when it
/// closes belong in <see cref="WhileOpened"/>. Services come through the constructor.
/// </summary>
public partial class Window : Component, IAboveLocks, ITappedThrough
{
    private CompositeDisposable? _innerWhileOpened;

    /// <summary>
    /// The screen type with which the window was last opened. Several screen types can share a window.
    /// </summary>
    public ScreenType ScreenType { get; private set; }

    /// <summary>Whether the window's node stays active when the window closes.</summary>
    [Authored]
    public bool SkipDeactivating { get; set; }

    public ReferenceView Refs { get; internal set; } = null!;

    /// <summary>
    /// Called once, right after the window has closed. If it closes only because its scene ends, this is called only if
    /// <see cref="AnswersAtSceneEnd"/> is set.
    /// </summary>
    public Action? OnAfterClose { get; set; }

    /// <summary>Whether the window hides all screens that were opened before it.</summary>
    [Authored]
    public bool Fullscreen { get; set; }

    /// <summary>
    /// Subscriptions and other objects that are disposed when the window closes. Objects that are added later are
    /// disposed at once.
    /// </summary>
    public CompositeDisposable WhileOpened { get; private set; } = [];

    /// <summary>
    /// Cancelled when the window closes. Each opening has its own token, so get it before you await something and check
    /// it afterwards.
    /// </summary>
    public CancellationToken Closed { get; private set; } = new(canceled: true);

    public Storage Storage { get; private set; } = null!;

    /// <summary>
    /// Whether the player can use the window even while another one locks the input. The message about a lost
    /// connection is such a window.
    /// </summary>
    public bool IsAboveLocks { get; internal set; }

    /// <summary>Whether keys may press the main button, such as Ok, when this window is on top.</summary>
    public virtual bool AgreesByKey => true;

    /// <summary>
    /// Whether Escape may press the button that leaves the window. Override this if that button is an answer.
    /// </summary>
    public virtual bool LeavesByKey => true;

    /// <summary>
    /// Whether a click anywhere in the window continues, with its Overlay button. Enter, Space and Escape then do the
    /// same.
    /// </summary>
    public virtual bool ContinuesByKey => false;

    /// <summary>
    /// Whether players tap quickly through the window, for example because it shows rewards. This helps the game to
    /// ignore taps that hit something else once the window has closed.
    /// </summary>
    public virtual bool IsTappedThrough => false;

    public virtual bool MustBeSeen => false;

    /// <summary>
    /// Whether the previous frame dissolves when the window opens or closes. Windows that slide or fade by themselves
    /// return false, and so do those that are invisible.
    /// </summary>
    public virtual bool Dissolves => true;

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
        if (!Node.ActiveSelf)
        {
            // Animations stop while the window is closed. End them here, because they would continue and change what
            // the window shows now.
            FindViews().ForEach(static view => view.FinishAnimations());
        }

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

        // OnOpen may have closed the window, and may even have opened it again. In both cases, nothing is left to do
        // here.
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

    /// <summary>Closes the screen to which the window belongs, and any other open screen of the same type.</summary>
    public void CloseSelf() => ScreenType.Close();

    public void Localize() => Refs.LocalizeWithInner();

    /// <summary>
    /// Whether <see cref="OnAfterClose"/> is called even if the window closes because its scene ends. Override this if
    /// code outside the scene waits for the window.
    /// </summary>
    protected virtual bool AnswersAtSceneEnd => false;

    /// <summary>
    /// Locks the UI until the result is disposed or the window closes. Windows above
    /// <see cref="ScreenType.LockScreen"/>, such as connection errors, stay usable.
    /// </summary>
    protected IDisposable LockInput()
    {
        var input = Stage.Pointers.Lock();
        WhileOpened.Add(input);
        return input;
    }

    /// <summary>
    /// Closes the window when the task is done. Does nothing if the window was closed in the meantime, even if it is
    /// open again.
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

    /// <summary>
    /// Calls the action whenever the player has resized the game's window, as soon as all elements have their new
    /// places. Ends when this window closes.
    /// </summary>
    protected void AfterResizing(Action place)
    {
        var (stage, closed) = (Stage, Closed);
        stage.Resized += OnResized;
        WhileOpened.Add(Disposable.Create(() => stage.Resized -= OnResized));

        void OnResized() => PlaceAtEndOfFrame().Forget("#ui# Following the window's size");

        async Task PlaceAtEndOfFrame()
        {
            await Waits.WaitForEndOfFrame(closed);
            place();
        }
    }

    /// <summary>
    /// Sets whether the window is drawn in front of all others. Otherwise, the open windows are in front of one that
    /// has just closed.
    /// </summary>
    protected void KeepInFront(bool isInFront)
    {
        var canvas = Node.GetOrAdd<Canvas>();
        (canvas.HasOrder, canvas.Order) = (isInFront, 1);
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
    /// Makes buttons that cost something or can't be taken back ignore clicks for a moment. This is needed when an open
    /// window is opened again, because its buttons may have a new purpose.
    /// </summary>
    private void HoldButtons()
    {
        var held = new List<HeldButton>();
        Node.GetAllInChildren(held);
        held.ForEach(static button => button.Hold());
    }

    private void EndHandlers() => FindViews().ForEach(static view => view.EndShown());

    private List<ReferenceView> FindViews()
    {
        var views = new List<ReferenceView>();
        Node.GetAllInChildren(views, includeInactive: true);
        return views;
    }

    private void OnForceUpdateStorage(Storage storage)
    {
        Storage = storage;
        Refs.ForceUpdateStorage(storage);
        Localize();
    }
}
