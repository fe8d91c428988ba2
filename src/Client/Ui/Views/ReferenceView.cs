using Kesh.Client.Ui.Links;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.States;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Clips;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using R3;

namespace Kesh.Client.Ui.Views;

/// <summary>
/// Component at the root of every window, item and inner view. Code uses it to find the UI elements inside by their
/// role. It also writes phrases into texts and applies the view's states.
/// </summary>
public sealed partial class ReferenceView : Component, IClipListener
{
    /// <summary>
    /// Shared collection for disabled and destroyed views that had none of their own. Anything that is added to it is
    /// disposed at once.
    /// </summary>
    private static readonly CompositeDisposable AlreadyOver = [];

    private readonly List<ScrollerProcessor> _scrollerProcessors = [];
    private Window? _window;
    private Storage? _storage;
    private AppContext? _appContext;
    private StateProcessor? _stateProcessor;
    private CompositeDisposable? _whileEnabled;
    private bool _wasEnabled;
    private bool _tellsId;

    /// <summary>Data for the code that uses the view.</summary>
    public object? CustomData { get; set; }

    /// <summary>Id that distinguishes similar views, for tutorials and tests.</summary>
    public ReactiveProperty<string> Id { get; } = new("");

    /// <summary>Reports the names of events that animations of this view raise.</summary>
    public Subject<string> AnimationEvent { get; } = new();

    /// <summary>Tags that describe the view for tutorials and tests, such as "upgradable".</summary>
    public List<string> Tags { get; } = [];

    public List<ButtonReference> Buttons { get; } = [];

    public List<TextReference> Texts { get; } = [];

    public List<AnimatorReference> Animators { get; } = [];

    public List<ContainerReference> Containers { get; } = [];

    public List<SliderReference> Sliders { get; } = [];

    public List<ToggleReference> Toggles { get; } = [];

    public List<InnerRefReference> InnerRefs { get; } = [];

    public List<ImageReference> Images { get; } = [];

    public List<VideoPlayerReference> VideoPlayers { get; } = [];

    public List<DropdownReference> Dropdowns { get; } = [];

    public List<TextInputReference> TextsInputs { get; } = [];

    public List<ScrollerReference> Scrollers { get; } = [];

    public List<ObjectReference> Objects { get; } = [];

    public List<StateReference> States { get; } = [];

    public bool LocalizeOnEnable { get; set; }

    /// <summary>Id that the view gets whenever it is enabled; null to keep the present one.</summary>
    public string? SetId { get; set; }

    public bool ApplyInitialStateOnEnable { get; set; }

    public StateReference InitialState { get; set; } = new() { Role = StateRole.Unknown };

    /// <summary>Subscriptions and other objects that are disposed when the view is disabled.</summary>
    public CompositeDisposable WhileEnabled => _whileEnabled ??= [];

    public StateRole LastState { get; private set; } = StateRole.Unknown;

    public List<StateRole> StateHistory { get; } = [];

    public string RefId => Id.Value;

    /// <summary>Type of the screen to which the view belongs.</summary>
    public ScreenType ScreenType => _window?.ScreenType ?? ScreenType.Undefined;

    public UiRect Rect => Node.Rect!;

    /// <summary>
    /// Gives the view its services. If the content is null, the view shows phrases that are part of the program.
    /// </summary>
    public void Construct(Storage? storage, AppContext? appContext)
    {
        _storage = storage;
        _appContext = appContext;
    }

    /// <summary>Replaces the content for this view and its inner views.</summary>
    public void ForceUpdateStorage(Storage storage)
    {
        _storage = storage;
        foreach (var inner in InnerRefs)
        {
            inner.InnerRef.ForceUpdateStorage(storage);
        }
    }

    /// <summary>
    /// The steps that lead from this view to another one; empty if that view can't be reached or is this view itself.
    /// </summary>
    public List<PathItem> GetPathToView(ReferenceView view)
    {
        var path = new List<PathItem>();
        var found = new List<PathItem>();
        Search(this);
        return found;

        void Search(ReferenceView? at)
        {
            if (at == view)
            {
                found = [.. path];
            }

            if (at == null || at == view)
            {
                return;
            }

            foreach (var inner in at.InnerRefs)
            {
                if (inner.HasRole)
                {
                    Step(PathItem.To(inner.Role), inner.InnerRef);
                }
            }

            foreach (var container in at.Containers)
            {
                for (var i = 0; container.HasRole && i < container.Container.Instances.Count; i++)
                {
                    Step(PathItem.To(container.Role, i), container.Container.Instances[i].Get<ReferenceView>());
                }
            }

            foreach (var scroller in at.Scrollers)
            {
                foreach (var cell in scroller.HasRole ? scroller.Scroller.ShownCells : [])
                {
                    Step(PathItem.To(scroller.Role, cell.DataIndex), cell.Node.Get<ReferenceView>());
                }
            }
        }

        void Step(PathItem step, ReferenceView? to)
        {
            path.Add(step);
            Search(to);
            path.RemoveAt(path.Count - 1);
        }
    }

    void IClipListener.OnClipEvent(string name, string parameter) => OnAnimatorEvent(name);

    public void OnAnimatorEvent(string eventName) => AnimationEvent.OnNext(eventName);

    protected override void OnEnable()
    {
        _window = Node.GetInParents<Window>();
        if (_whileEnabled is { IsDisposed: true })
        {
            _whileEnabled = null;
        }

        TellId();

        if (SetId != null)
        {
            Id.Value = SetId;
        }

        if (_appContext is { IsUiPreloading.Value: false })
        {
            if (LocalizeOnEnable)
            {
                Localize();
            }

            if (ApplyInitialStateOnEnable)
            {
                ApplyState(InitialState);
            }
        }

        DropScrollerProcessors();
        foreach (var scroller in Scrollers)
        {
            _scrollerProcessors.Add(new ScrollerProcessor(scroller));
        }
    }

    protected override void OnDisable() => (_whileEnabled ??= AlreadyOver).Dispose();

    protected override void OnDestroy()
    {
        _stateProcessor = null;
        (_whileShown ??= AlreadyOver).Dispose();
        DropScrollerProcessors();
    }

    private void DropScrollerProcessors()
    {
        foreach (var processor in _scrollerProcessors)
        {
            processor.Dispose();
        }

        _scrollerProcessors.Clear();
    }

    /// <summary>From the second time that the view is enabled, reports its id at once and after each change.</summary>
    private void TellId()
    {
        if (!_wasEnabled)
        {
            _wasEnabled = true;
        }
        else if (_tellsId)
        {
            OnIdChanged(Id.Value);
        }
        else
        {
            _tellsId = true;
            Id.Subscribe(OnIdChanged);
        }
    }

    private void OnIdChanged(string id)
    {
        if (_window == null || !IsRunning || !Streams.IsHeard(UiEvent.ButtonRefIdUpdated))
        {
            return;
        }

        foreach (var button in Buttons)
        {
            Streams.Raise(UiEvent.ButtonRefIdUpdated, new SearchButtonInfo
            {
                RefId = id, ButtonRole = button.Role, ScreenType = _window.ScreenType,
                Window = _window, ReferenceView = this, ButtonReference = button,
            });
        }
    }
}
