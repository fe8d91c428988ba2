using System.Diagnostics;
using System.Diagnostics.CodeAnalysis;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Ui.Links;
using Kesh.Client.Ui.Views;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Ui.Screens;

/// <summary>
/// Manages the screens of one scene: builds them once, and keeps the stack of open screens with their order and
/// visibility. Requests arrive as events, most of them from <see cref="ScreenTypeExt"/>.
/// </summary>
/// <remarks>
/// While a screen opens or closes, the code of its windows may open or close other screens. Therefore loops that call
/// this code use an index, and a screen is added to the stack only after its windows have opened.
/// </remarks>
public sealed partial class UIController : IInitializable, IDisposable
{
    /// <summary>
    /// Maximum number of screens to close at once. Guards against screens that open others endlessly while they close.
    /// </summary>
    private const int MaxClosings = 1000;

    private static UIController? _instance;

    private readonly Canvas _canvas;
    private readonly List<ScreenData> _screens;
    private readonly BattleSettings _settings;
    private readonly AppContext _appContext;
    private readonly UiConfig _uiConfig;
    private readonly ScreenInstaller _screenInstaller;
    private readonly UiSharedPool _pool;
    private readonly int _lockOrder;
    private readonly Dictionary<ScreenType, List<Window>> _cache = [];
    private readonly Dictionary<Engine.Scenes.Template, Window> _windowCache = [];
    private readonly List<ScreenInfo> _uiStack = [];
    private readonly List<ScreenInfo> _opening = [];
    private readonly HashSet<ScreenInfo> _closedWhileOpening = [];
    private readonly CompositeDisposable _subscription = [];
    private readonly CompositeDisposable _sceneSubscription = [];
    private readonly CancellationTokenSource _disposed = new();

    public UIController(
        Canvas canvas, List<ScreenData> screens, BattleSettings settings, AppContext appContext, UiConfig uiConfig,
        ScreenInstaller screenInstaller, UiSharedPool pool)
    {
        (_canvas, _screens, _settings, _appContext) = (canvas, screens, settings, appContext);
        (_uiConfig, _screenInstaller, _pool) = (uiConfig, screenInstaller, pool);
        _lockOrder = screens.Find(static row => row.Screen == ScreenType.LockScreen)?.SortingOrder ?? 0;
        _instance = this;
        Log.Info($"#ui# UIController created, installer: {screenInstaller.Name}");
    }

    /// <summary>
    /// The open screen that was opened last. This is updated at least one frame late, so the screen may already be
    /// closed.
    /// </summary>
    public static ScreenInfo? LastActivatedScreen { get; private set; }

    /// <summary>Forgets the present scene. Call this when no scene exists any more.</summary>
    public static void Reset() => (_instance, LastActivatedScreen) = (null, null);

    public static void OpenScreen(ScreenType screen, object? context = null, bool unique = false) =>
        Streams.Raise(unique ? UiEvent.OpenScreenUnique : UiEvent.OpenScreen, new ScreenQuery(context, screen));

    public static void CloseScreen(ScreenType screen) => Streams.Raise(UiEvent.CloseScreen, ValueTuple.Create(screen));

    /// <summary>
    /// Closes all screens that were opened after the given one. If the given screen isn't open, closes all except the
    /// first.
    /// </summary>
    public static void GoBackToScreen(ScreenType screen) => Streams.Raise(UiEvent.GoBackToScreen, screen);

    /// <summary>Whether the scene has windows for the screen.</summary>
    public static bool HasScreen(ScreenType screen) =>
        _instance?._screens.Exists(row => row.Screen == screen && row.Elements.Count > 0) == true;

    /// <summary>All screens for which the scene has windows.</summary>
    public static IEnumerable<ScreenType> GetScreens() =>
        _instance?._screens.Where(static row => row.Elements.Count > 0).Select(static row => row.Screen) ?? [];

    public static ScreenInfo? GetScreenInfo(ScreenType screen)
    {
        ScreenInfo? found = null;
        Streams.Raise(UiEvent.GetScreenInfo, ((Action<ScreenInfo?>)(info => found = info), screen));
        return found;
    }

    /// <summary>Whether another open screen is always drawn above this one.</summary>
    public static bool IsCovered(ScreenType screen) =>
        GetScreenInfo(screen) is { } own && _instance!._uiStack.Exists(other => other.SortingOrder > own.SortingOrder);

    public static List<ScreenType>? GetOpenedScreens()
    {
        List<ScreenType>? found = null;
        Streams.Raise(UiEvent.GetOpenedScreens, (Action<List<ScreenType>>)(screens => found = screens));
        return found;
    }

    /// <summary>
    /// Opens a screen. The result is its first window of type <typeparamref name="T"/>, or null. The task never ends if
    /// there is no scene.
    /// </summary>
    public static Task<T?> OpenScreenWithType<T>(ScreenType screen, object? context = null)
        where T : Window
    {
        var opened = new TaskCompletionSource<T?>();
        Streams.Raise(UiEvent.OpenScreenWithType, new ScreenQuery(
            context, screen, info => opened.TrySetResult(info.Views.OfType<T>().FirstOrDefault())));
        return opened.Task;
    }

    /// <summary>
    /// The view that a link leads to; null if its screen isn't open or the link's path leads nowhere.
    /// </summary>
    public static ReferenceView? GetView<T>(RefLink<T> link)
        where T : struct, Enum
    {
        var info = _instance?._uiStack.Find(entry => entry.Screen == link.Screen);
        var window = info?.Views[link.WindowIndex];
        return window is { IsDestroyed: false } ? link.Follow(window.Refs) : null;
    }

    public static bool TryGetView<T>(RefLink<T> link, [NotNullWhen(true)] out ReferenceView? view)
        where T : struct, Enum
    {
        view = GetView(link);
        return view != null;
    }

    public void Initialize()
    {
        foreach (var window in _screenInstaller.Always)
        {
            window.Create(CanvasNode).Get<Window>()?.Localize();
        }

        if (!_uiConfig.LazyScreenLoading)
        {
            FillCache().Forget("#ui# Building screens ahead");
        }

        _sceneSubscription.Add(Streams.Subscribe(SyncEvent.SceneUnloaded, OnSceneUnloaded));
        Streams.AddRange(
            _subscription,
            Streams.Subscribe<ScreenQuery>(UiEvent.OpenScreen, query => Open(query, unique: false)),
            Streams.Subscribe<ScreenQuery>(UiEvent.OpenScreenUnique, query => Open(query, unique: true)),
            Streams.Subscribe<ScreenQuery>(UiEvent.OpenScreenWithType, query => query.Callback?.Invoke(Open(query, unique: false))),
            Streams.Subscribe<ValueTuple<ScreenType>>(UiEvent.CloseScreen, request => Close(request.Item1)),
            Streams.Subscribe(UiEvent.CloseAllScreens, CloseAll),
            Streams.Subscribe<string>(UiEvent.ShowNotification, ShowNotification),
            Streams.Subscribe<(Action<ScreenInfo?>, ScreenType)>(
                UiEvent.GetScreenInfo, query => query.Item1?.Invoke(_uiStack.Find(entry => entry.Screen == query.Item2))),
            Streams.Subscribe<ScreenType>(UiEvent.GoBackToScreen, GoBack),
            Streams.Subscribe<Action<List<ScreenType>>>(
                UiEvent.GetOpenedScreens,
                answer => answer?.Invoke([.. _uiStack.Where(entry => entry.IsOpened).Select(entry => entry.Screen)])),
            Streams.Subscribe(UiEvent.RestoreSiblings, RestoreSiblings));
        SubscribeDeveloperRequests();
    }

    public void Dispose()
    {
        _subscription.Dispose();
        _disposed.Cancel();
        if (_instance == this)
        {
            (_instance, LastActivatedScreen) = (null, null);
        }
    }

    private void OnSceneUnloaded()
    {
        Log.Info($"#ui# UIController OnSceneUnloaded, installer: {_screenInstaller.Name}");
        CloseAll();

        // The pool stays when scenes change. The effects are gone with the scene, but their templates refer to all of
        // its windows.
        _pool.Clear();
        _sceneSubscription.Dispose();
    }

    private ScreenInfo Open(ScreenQuery query, bool unique)
    {
        var entry = unique ? _uiStack.Find(e => e.Screen == query.ScreenType) : null;
        if (entry == null)
        {
            var start = Stopwatch.GetTimestamp();
            entry = OpenNew(query);
            var duration = Stopwatch.GetElapsedTime(start);
            _uiStack.Add(entry);
            Streams.Raise(UiEvent.ScreenOpened, new ScreenOpeningInfo(duration, query.ScreenType));
        }

        RestoreSiblings();
        ActivateNextFrame().Forget("#ui# Activating a screen");
        if (_closedWhileOpening.Remove(entry))
        {
            Close(entry.Screen);
        }

        return entry;
    }

    private ScreenInfo OpenNew(ScreenQuery query)
    {
        if (!_cache.TryGetValue(query.ScreenType, out var windows))
        {
            _cache[query.ScreenType] = windows = BuildWindows(query.ScreenType, null);
        }

        var entry = new ScreenInfo(query.ScreenType, windows, _screens.Find(row => row.Screen == query.ScreenType), query.Context);
        var isAboveLocks = entry.SortingOrder > _lockOrder;
        windows.ForEach(window => window.IsAboveLocks = isAboveLocks);
        _opening.Add(entry);
        try
        {
            if (entry.IsFullScreen)
            {
                for (var i = 0; i < _uiStack.Count; i++)
                {
                    _uiStack[i].SetVisible(false);
                }
            }

            entry.SetVisible(true);
            entry.SetOpened(true);
            Dissolve(entry);
            return entry;
        }
        catch
        {
            // Close the windows here, because the screen isn't on the stack and can't be closed later.
            windows.ForEach(static window => window.Close());
            ShowUncovered();
            throw;
        }
        finally
        {
            _opening.Remove(entry);
        }
    }

    private void Close(ScreenType type)
    {
        // A screen that closes itself while it is opening isn't on the stack yet. Remember it, so that it is closed
        // afterwards.
        foreach (var entry in _opening)
        {
            if (entry.Screen == type)
            {
                _closedWhileOpening.Add(entry);
            }
        }

        if (_uiStack.Count == 0)
        {
            return;
        }

        var wasFullScreen = false;
        if (type == ScreenType.Undefined)
        {
            type = _uiStack[^1].Screen;
            wasFullScreen = CloseEntry(_uiStack.Count - 1);
        }
        else
        {
            var count = 0;
            for (var i = _uiStack.Count - 1; i >= 0; i = Math.Min(i, _uiStack.Count) - 1)
            {
                if (_uiStack[i].Screen == type)
                {
                    wasFullScreen |= CloseEntry(i);
                    count++;
                }
            }

            if (count == 0)
            {
                return;
            }
        }

        Streams.Raise(UiEvent.ScreenClosed, type);
        if (wasFullScreen)
        {
            ShowUncovered();
        }

        RestoreSiblings();
        ActivateNextFrame().Forget("#ui# Activating a screen");
    }

    private bool CloseEntry(int index)
    {
        var entry = _uiStack[index];
        _uiStack.RemoveAt(index);
        entry.SetOpened(false);
        Dissolve(entry);
        return entry.IsFullScreen;
    }

    /// <summary>
    /// Lets the previous frame fade out, because the screen has opened or closed. Does nothing if the scene has ended.
    /// </summary>
    private void Dissolve(ScreenInfo entry)
    {
        if (CanvasNode.Stage is { } stage && entry.Views.Exists(static window => window.Dissolves))
        {
            stage.Dissolve.Begin();
        }
    }

    /// <summary>
    /// Shows the last opened screen that fills the game's window, and all screens that were opened after it. If no
    /// screen fills the window, shows all of them.
    /// </summary>
    private void ShowUncovered()
    {
        var lowest = Math.Max(_uiStack.FindLastIndex(static entry => entry.IsFullScreen), 0);
        for (var i = lowest; i < _uiStack.Count; i++)
        {
            _uiStack[i].SetVisible(true);
        }
    }

    private void GoBack(ScreenType type)
    {
        for (var i = 0; i < MaxClosings && _uiStack.Count > 1 && _uiStack[^1].Screen != type; i++)
        {
            Close(_uiStack[^1].Screen);
        }
    }

    /// <summary>Closes all screens. If a screen opens another one while it closes, that one is closed, too.</summary>
    private void CloseAll()
    {
        _closedWhileOpening.UnionWith(_opening);
        for (var i = 0; _uiStack.Count > 0; i++)
        {
            if (i == MaxClosings)
            {
                Log.Error($"#ui# Closing {_uiStack[0].Screen} opens screens again and again");
                break;
            }

            CloseEntry(0);
        }

        _appContext.TopScreen.Value = ScreenType.Undefined;
    }

    /// <summary>
    /// Draws the screens in the order in which they were opened. Those with <see cref="ScreenData.OverrideSorting"/>
    /// are drawn above all others.
    /// </summary>
    private void RestoreSiblings()
    {
        foreach (var entry in _uiStack)
        {
            if (entry.IsOpened)
            {
                entry.RestoreSiblings();
            }
        }

        foreach (var entry in _uiStack.Where(e => e is { IsOpened: true, SortingOrder: not ScreenInfo.NoSorting }).OrderBy(e => e.SortingOrder))
        {
            entry.RestoreSiblings();
        }

        Streams.Raise(UiEvent.SiblingRestored);
    }

    private async Task ActivateNextFrame()
    {
        await Waits.WaitOneFrame(_disposed.Token);
        LastActivatedScreen = _uiStack.FindLast(static entry => entry.IsOpened);
        if (LastActivatedScreen != null)
        {
            Streams.Raise(UiEvent.ScreenActivated, LastActivatedScreen.Screen);
        }

        _appContext.TopScreen.Value = LastActivatedScreen?.Screen ?? ScreenType.Undefined;
    }
}
