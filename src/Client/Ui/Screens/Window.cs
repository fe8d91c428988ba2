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
/// Base of every screen. It is built once and opened again and again: what belongs to one opening goes into
/// <see cref="WhileOpened"/>. Services come through the constructor.
/// </summary>
public partial class Window : Component, IAboveLocks, ITappedThrough
{
    private CompositeDisposable? _innerWhileOpened;

    /// <summary>The type under which the window was opened last.</summary>
    public ScreenType ScreenType { get; private set; }

    /// <summary>The screen hides itself; closing leaves it as it is.</summary>
    [Authored]
    public bool SkipDeactivating { get; set; }

    public ReferenceView Refs { get; internal set; } = null!;

    /// <summary>
    /// Done once, right after the window has closed. When its scene ends nobody has closed it, and what should come next has
    /// no place any more: then it isn't done.
    /// </summary>
    public Action? OnAfterClose { get; set; }

    /// <summary>Hides all screens below.</summary>
    [Authored]
    public bool Fullscreen { get; set; }

    /// <summary>Whatever lives until the window closes. Then there is none: what arrives late finds a disposed set.</summary>
    public CompositeDisposable WhileOpened { get; private set; } = [];

    /// <summary>
    /// Cancelled when the window closes. Each opening has its own token: take it before you wait, and check it afterwards.
    /// </summary>
    public CancellationToken Closed { get; private set; } = new(canceled: true);

    public Storage Storage { get; private set; } = null!;

    /// <summary>What other windows lock doesn't concern it, as when it tells of a lost connection.</summary>
    public bool IsAboveLocks { get; internal set; }

    /// <summary>The Enter key presses the main button of the screen on top.</summary>
    public virtual bool AgreesByKey => true;

    /// <summary>
    /// Whether the window shows rewards or leads to them. Players who are still tapping after its end don't mean the price, or the next
    /// fight, below it.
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

        // It may have closed itself, or even opened again, meanwhile.
        if (_innerWhileOpened == opening)
        {
            RegisterElements();
            HoldButtons();
            Rect.RebuildLayout();
        }
    }

    /// <summary>An invisible window goes on running, but can't be touched.</summary>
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

    /// <summary>Closes every screen of the type under which the window was opened last.</summary>
    public void CloseSelf() => ScreenType.Close();

    public void Localize() => Refs.LocalizeWithInner();

    /// <summary>Somebody outside the scene waits for the window's end, whatever ends it.</summary>
    protected virtual bool AnswersAtSceneEnd => false;

    /// <summary>
    /// Nothing can be touched until the result is disposed, or at the latest until the window closes. What tells of the
    /// connection, and all else that is drawn above <see cref="ScreenType.LockScreen"/>, stays usable.
    /// </summary>
    protected IDisposable LockInput()
    {
        var input = Stage.Pointers.Lock();
        WhileOpened.Add(input);
        return input;
    }

    /// <summary>Closes when this is over, unless somebody did before: a later opening isn't touched.</summary>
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

    /// <summary>Those that came into sight with the window hold themselves, but it may have stood already, with something else in it.</summary>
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
