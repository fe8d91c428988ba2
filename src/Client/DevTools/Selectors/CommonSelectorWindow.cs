using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.Selectors;

/// <summary>A list of texts of which one can be chosen.</summary>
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

        // Where the end is depends on the list's height.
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

        /// <summary>Gets the chosen row's place; of equal texts the first one's.</summary>
        public Action<int>? OnItemSelect { get; init; }

        /// <summary>May change a row whenever it comes into sight.</summary>
        public Action<int, ReferenceView>? OnItemUpdate { get; init; }
    }
}
