/*
 * Lists all treasure maps of the game with the number that the player has of each, and lets them
 * select one that they own. The selected view and its item info are kept as a pair, which
 * OnItemSelect changes and OnOkClick passes to the context. The free map gets special treatment:
 * its count is topped up locally in UpdateItemView, and RestoreAtMidnight repeats that on each new
 * UTC day while the window is open.
 */
using Kesh.Client.Records;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content.Economy;
using Kesh.Core.Text;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.Adventure;

/// <summary>Lets the player choose a treasure map for a new adventure run, or start without one.</summary>
[UiScreen(ScreenType.PveStart)]
public sealed partial class PveStartWindow(UserInfo userInfo, ServerTime serverTime) : Window
{
    private Context _context = null!;
    /// <summary>
    /// Changes only together with _selectedItemInfo. Both are null if no map is selected.
    /// </summary>
    private ReferenceView? _selectedItemView;
    private ItemInfo? _selectedItemInfo;

    [Authored]
    public string CountFormat { get; set; } = "x{0}";

    private Item? FreeMap => Storage.AdventureSettings.CurrencyItem;

    /// <summary>
    /// Reads the counts that UpdateItemView may have raised, so the result is only right after the
    /// items have been shown.
    /// </summary>
    private bool HasMaps => Storage.Items.Values.Any(map => map.Type is Item.TreasureMapItem && FindInfo(map) is { Count: > 0 });

    /// <summary>
    /// Start of the next UTC day. At 14:30 that is 9.5 hours away, and exactly at midnight it is a
    /// full day away.
    /// </summary>
    private DateTime NextMidnight => serverTime.UtcNow.Date.AddDays(1);

    protected override void OnOpen(object? context)
    {
        _context = (Context)context!;
        OnAfterClose = _context.OnAfterClose;
        (_selectedItemView, _selectedItemInfo) = (null, null);
        // Must precede ShowDescription. It can add free maps, and the description depends on
        // whether the player has any.
        ShowTreasureItems();
        ShowDescription();
        OnClick(ButtonRole.Ok, OnOkClick);
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
    }

    private void ShowDescription() => SetText(TextRole.Description, Storage.GetPhrase(
        _selectedItemInfo == null ? HasMaps ? "PopupAdventure_card_selection" : "PopupAdventure_no_maps"
        : _selectedItemInfo.ItemId == FreeMap?.Id ? "PopupAdventure_common_card"
        : "PopupAdventure_tmp_02"));

    private void ShowTreasureItems() => GetContainer(ContainerRole.Items)!.FillWithItems(
        Storage.Items.Values.Where(static item => item.Type is Item.TreasureMapItem),
        (view, map) =>
        {
            UpdateItemView(map, view);
            view.OnClick(ButtonRole.Info, () => ShowInfo(view, map));
            // The info is looked up at the time of the click, so that an entry added after the
            // list was filled is found too.
            view.OnClick(ButtonRole.Select, () => OnItemSelect(view, FindInfo(map)));
            if (map == FreeMap)
            {
                RestoreAtMidnight(map, view).Forget("#ui# Free maps of the next day");
            }
        });

    /// <summary>
    /// Entries from the context take precedence over those of the player. The result is null if
    /// neither has the map.
    /// </summary>
    private ItemInfo? FindInfo(Item map) =>
        _context.Items.FirstOrDefault(info => info.ItemId == map.Id) ?? userInfo.Items.FirstOrDefault(info => info.ItemId == map.Id);

    private void UpdateItemView(Item map, ReferenceView view)
    {
        var info = FindInfo(map);
        if (map == FreeMap)
        {
            // The free map needs an entry even if the player has never had one, because the entry
            // carries the count and is what gets selected.
            if (info == null)
            {
                info = new ItemInfo { ItemId = map.Id, Item = map };
                userInfo.Items.Add(info);
            }

            // The server adds the day's free maps only when the day's first run starts. Count them here, so that the
            // player also sees them before that run.
            if (userInfo.AdventureLastRestore.Value < serverTime.UtcNow.Date)
            {
                // Tops up to the daily limit but never reduces. With a limit of 3, a count of 1
                // becomes 3 and a count of 5 stays 5.
                info.Count = int.Max(info.Count, userInfo.TreasureCommonLimit.Value);
            }
        }

        var count = info?.Count ?? 0;
        // Without the null check, a map that has no entry would look selected whenever nothing is
        // selected.
        _ = view.SetState(info != null && info == _selectedItemInfo ? StateRole.Selected : StateRole.Deselected);
        if (map.Rarity is { } rarity)
        {
            _ = view.SetState(rarity.GetTextStateRole());
        }

        view.SetImage(ImageRole.Treasure, map.Icon);
        view.SetText(TextRole.Title, map.Title);
        view.SetText(TextRole.Count, CountFormat.F(count));
        view.GetButton(ButtonRole.Select)!.Interactable = count > 0;
    }

    private async Task RestoreAtMidnight(Item map, ReferenceView view)
    {
        var closed = Closed;
        while (true)
        {
            // Has to be fixed before waiting. NextMidnight moves on by a day at midnight, so a
            // comparison with the property itself would never end the inner loop.
            var midnight = NextMidnight;
            while (serverTime.UtcNow < midnight)
            {
                // The loop has no exit of its own and relies on this token to end it when the
                // window closes.
                await Waits.WaitSecondsRealtime(1f, closed);
            }

            UpdateItemView(map, view);
            ShowDescription();
        }
    }

    /// <summary>
    /// Only the free map gets a time, and only if the settings say that it is restored. Others get
    /// DateTime.MinValue.
    /// </summary>
    private void ShowInfo(ReferenceView view, Item map) => new TreasureMapInfoBubbleContext
    {
        TreasureMap = map,
        UtcTime = Storage.AdventureSettings.CurrencyIsRestored && map == FreeMap ? NextMidnight : DateTime.MinValue,
        Anchor = view.GetButton(ButtonRole.Info)!.Button.Node.Rect,
        InCenter = true,
    }.Open();

    /// <summary>Selects a map. Clicking the selected map again deselects it.</summary>
    private void OnItemSelect(ReferenceView view, ItemInfo? info)
    {
        // The old view has to be deselected before the fields are overwritten. Clicking A and then
        // B leaves only B selected, and another click on B leaves nothing selected.
        _ = _selectedItemView?.SetState(StateRole.Deselected);
        (_selectedItemView, _selectedItemInfo) = info != null && info != _selectedItemInfo ? (view, info) : (null, null);
        _ = _selectedItemView?.SetState(StateRole.Selected);
        ShowDescription();
    }

    /// <summary>
    /// Starts the run with the selected map, or without a map if none is selected. Further clicks are ignored until the
    /// window closes.
    /// </summary>
    private void OnOkClick()
    {
        LockInput();
        _context.OnStart(_selectedItemInfo);
    }
}
