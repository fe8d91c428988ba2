/*
 * Runs a list of avatar parts in which looking and choosing are separate steps. Clicking an entry
 * only changes _selected and redraws, while the select button writes UserItem, sends the command
 * and closes the window. Subclasses supply the items, the expiry dates, the properties to write
 * and the command. UpdateView does all the drawing and is reached from the UserItem subscription,
 * the update event, the one-second check and LookAt.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Time;
using R3;

namespace Kesh.Client.Meta.Features.Profile;

/// <summary>Base of the windows in which players choose an avatar or a frame. Those that they own come first.</summary>
public abstract class BaseSelectWindow(UserInfo userInfo, ServerTime serverTime) : Window
{
    /// <summary>Safety margin: an item already counts as expired this long before its real end.</summary>
    private static readonly TimeSpan Margin = TimeSpan.FromSeconds(1);

    private List<IAvatarPart> _allItems = [];
    /// <summary>
    /// The item being looked at. It may be locked, and it can differ from UserItem until the player
    /// confirms.
    /// </summary>
    private IAvatarPart? _selected;

    protected UserInfo UserInfo => userInfo;

    protected abstract string InfoPhrase { get; }

    protected abstract ReactiveProperty<IAvatarPart?> UserItem { get; }

    /// <summary>
    /// The item that UpdateView puts back when the current one has run out.
    /// </summary>
    protected abstract ReactiveProperty<IAvatarPart?> LastUserItem { get; }

    /// <summary>
    /// End times by item id. An item without an entry counts as not owned.
    /// </summary>
    protected abstract Dictionary<int, DateTime> ExpireDates { get; }

    protected abstract SyncEvent UpdateEvent { get; }

    protected abstract bool ShowsFrames { get; }

    protected override void OnOpen(object? context)
    {
        _selected = UserItem.Value;
        _allItems = Sort(GetAllItems());
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        OnClick(ButtonRole.Select, OnSelectClick);
        // Subscribing delivers the current value at once, which draws the window for the first
        // time. _selected and _allItems must therefore be set before this.
        WhileOpened.Add(UserItem.Subscribe(_ => UpdateView()));
        WhileOpened.Add(Streams.Subscribe(UpdateEvent, UpdateView));

        // Some items belong to the player only for a limited time, so look for changes every second.
        var owned = CountOwned();
        EverySecond(() =>
        {
            if (CountOwned() != owned)
            {
                owned = CountOwned();
                UpdateView();
            }
        });
    }

    protected abstract IEnumerable<IAvatarPart> GetAllItems();

    protected abstract void SendCommand(int id);

    private List<IAvatarPart> Sort(IEnumerable<IAvatarPart> items) =>
        [.. items.OrderByDescending(IsAvailable).ThenBy(static item => item.Ord)];

    private int CountOwned() => _allItems.Count(IsAvailable);

    /// <summary>
    /// With an end of 12:00:10, the item is available until just before 12:00:09, because the
    /// comparison is strict.
    /// </summary>
    private bool IsAvailable(IAvatarPart item) =>
        ExpireDates.TryGetValue(item.Id, out var end) && end - Margin > serverTime.UtcNow;

    private void UpdateView()
    {
        // Writing UserItem can call this method again through the subscription. By then the
        // current item equals the last one, so the write isn't repeated and the calls end.
        if (UserItem.Value is { } current && !IsAvailable(current) && LastUserItem.Value is { } last && last != current)
        {
            UserItem.Value = last;
        }

        _allItems = Sort(_allItems);
        if (_selected is not { } selected || userInfo is not { Avatar.Value: { } avatar, AvatarFrame.Value: { } frame })
        {
            return;
        }

        SetText(TextRole.Title, selected.Title);
        SetText(TextRole.Description, selected.Description);
        // The preview combines the selected part with the other part that the player currently
        // uses.
        Refs.FillAvatarView(ShowsFrames ? avatar.Path : selected.Path, ShowsFrames ? selected.Path : frame.Path);
        GetInnerRef(InnerRefRole.Button)!.SetState(IsAvailable(selected) ? StateRole.ButtonUnlocked : StateRole.ButtonLocked);
        GetContainer(ContainerRole.Items)!.FillWithItems(_allItems, (view, item) =>
        {
            view.SetState(ShowsFrames ? StateRole.ShowFrame : StateRole.HideFrame);
            view.FillAvatarView(ShowsFrames ? avatar.Path : item.Path, item.Path);
            view.SetState(IsAvailable(item) ? StateRole.Unlocked : StateRole.Locked);
            view.SetState(item == UserItem.Value ? StateRole.Selected : StateRole.Deselected);
            view.SetState(item == selected ? StateRole.Active : StateRole.Inactive);
            view.OnClick(ButtonRole.Select, () => LookAt(item));
        });
    }

    private void LookAt(IAvatarPart item)
    {
        if (item != _selected)
        {
            _selected = item;
            UpdateView();
        }
    }

    private void OnSelectClick()
    {
        // A locked item only opens a hint, and this window stays open.
        if (_selected is not { } selected || !IsAvailable(selected))
        {
            ScreenType.Hint.Open(Storage.GetPhrase(InfoPhrase));
            return;
        }

        // Confirming the item already in use sends nothing and just closes the window.
        if (selected != UserItem.Value)
        {
            UserItem.Value = selected;
            SendCommand(selected.Id);
        }

        CloseSelf();
    }
}
