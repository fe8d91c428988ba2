using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.Selectors;

/// <summary>A list of texts, of which the developer chooses one.</summary>
[UiScreen(ScreenType.CommonSelector)]
public sealed class CommonSelectorWindow : Window
{
    protected override void OnOpen(object? context)
    {
        var choice = context as Context ?? new Context();
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        SetText(TextRole.Title, choice.Title);
        var list = GetScroller(ScrollerRole.Items)!;
        list.Clear();
        foreach (var text in choice.Items)
        {
            list.AddItem(ScrollerItemRole.Item, text, row => Show(row, choice));
        }

        // Lay out the window before the list is scrolled to its end, because the end's position depends on the window's
        // height.
        Rect.RebuildLayout();
        list.ReloadData(1f);
    }

    private void Show(ScrollerRow<string> row, Context choice)
    {
        var (view, index) = (row.View!, choice.Items.IndexOf(row.Data));
        view.SetText(TextRole.Title, row.Data);
        row.WhileVisible.Add(view.GetButton(ButtonRole.Select)!.Subscribe(() =>
        {
            CloseSelf();
            choice.OnItemSelect?.Invoke(index);
        }));
        Decorate().Forget("#console# A row of the selector");

        async Task Decorate()
        {
            await Waits.WaitForEndOfFrame();
            if (row.CellView != null)
            {
                choice.OnItemUpdate?.Invoke(index, view);
            }
        }
    }

    public sealed class Context
    {
        public string Title { get; init; } = "Select item";

        public List<string> Items { get; init; } = [];

        /// <summary>
        /// Called with the index of the chosen text. If several texts are the same, it is the index of the first one.
        /// </summary>
        public Action<int>? OnItemSelect { get; init; }

        /// <summary>Called when a row becomes visible, with its index. May change the row's look.</summary>
        public Action<int, ReferenceView>? OnItemUpdate { get; init; }
    }
}
