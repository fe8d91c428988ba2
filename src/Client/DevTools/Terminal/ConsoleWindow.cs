/*
 * Lists commands by category and section, filtered by the search field, and runs the one that is
 * clicked. OnOpen connects the buttons, creates a tab for each category and selects one.
 * OnSelectCategory marks the tab and calls FillItems, which also runs whenever the search text
 * changes. The subscriptions of the watched values are collected in _watched and end at the next
 * fill or when the window closes.
 */
using System.Numerics;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Ui.Controls;
using R3;

namespace Kesh.Client.DevTools.Terminal;

/// <summary>The in-game console for developers, which lists all commands and watched values.</summary>
[UiScreen(ScreenType.Console)]
public sealed class ConsoleWindow(AppContext appContext, ConsoleSectionsController sections) : Window
{
    private readonly List<(ConsoleCategory Type, ReferenceView View)> _categories = [];
    private CompositeDisposable _watched = [];
    private ConsoleCategory? _lastCategory;

    private string Sought => GetTextInput(TextInputRole.Name)!.Text.Trim();

    /// <summary>Always false. Otherwise the Enter key would run the first command in the list.</summary>
    public override bool AgreesByKey => false;

    protected override void OnOpen(object? context)
    {
        // Only the first opening chooses by the phase of the app. Later ones keep the category
        // that was selected last.
        _lastCategory ??= appContext.AppPhase.Value == AppPhase.Battle ? ConsoleCategory.Fight : ConsoleCategory.Common;
        CloseOn(ButtonRole.Exit);
        OnClick(ButtonRole.Enter, () =>
        {
            CloseSelf();
            ScreenType.ConsoleLog.Open();
        });
        OnClick(ButtonRole.Info, static () =>
        {
            DebugLogConsole.Run("send_logs");
            LogWindow.Hide();
        });
        _categories.Clear();
        GetContainer(ContainerRole.Bottom)!.FillWithItems(Enum.GetValues<ConsoleCategory>(), (view, category) =>
        {
            _categories.Add((category, view));
            view.SetText(TextRole.Title, $"{category}");
            view.OnClick(ButtonRole.Select, () => OnSelectCategory(category));
        });
        // The category is read when the text changes, so the search applies to the tab selected at
        // that time.
        OnChange(TextInputRole.Name, _ => FillItems(_lastCategory.Value));
        OnSelectCategory(_lastCategory.Value);
    }

    protected override void OnClose() => _watched.Dispose();

    private void OnSelectCategory(ConsoleCategory category)
    {
        _lastCategory = category;
        foreach (var (type, view) in _categories)
        {
            view.SetState(type == category ? StateRole.Active : StateRole.Inactive);
        }

        FillItems(category);
        // A new category starts at the top. A change of the search text calls FillItems directly
        // and doesn't reset the offset.
        Node.GetInChildren<ScrollArea>()!.Offset = Vector2.Zero;
    }

    /// <summary>
    /// Whether the name contains the text in the search field. If the field is empty, every name matches.
    /// </summary>
    private bool IsSought(string name) => name.Contains(Sought, StringComparison.OrdinalIgnoreCase);

    private void FillItems(ConsoleCategory category)
    {
        // Ends the subscriptions of the rows that are about to be cleared. A new collection is
        // needed, because a disposed one would at once dispose whatever is added to it.
        _watched.Dispose();
        _watched = [];
        var container = GetContainer(ContainerRole.Sections)!;
        container.Clear();
        if (category == ConsoleCategory.Values)
        {
            // The watched values get a section of their own, without a title and expanded, since
            // there is no title to toggle it by.
            var view = container.AddReferenceView();
            view.SetState(StateRole.HideTitle);
            view.SetState(StateRole.Expand);
            view.GetContainer(ContainerRole.Items)!.FillWithItems(WatchValues.All.Where(value => IsSought(value.Key)), ShowValue);
        }

        var commands = DebugLogConsole.All.Select(static command => (Command: command, Block: ConsoleCommands.GetBlock(command.Name)));
        // The container may already hold the section of watched values, so its items are kept.
        // Sections without a matching command don't appear, because the filter comes before the
        // grouping.
        container.FillWithItems(
            commands.Where(entry => entry.Block.Category == category && IsSought(entry.Command.Name))
                .GroupBy(static entry => entry.Block, static entry => entry.Command)
                .OrderBy(static group => group.Key.Section),
            ShowSection, keepItems: true);
    }

    private void ShowSection(ReferenceView view, IGrouping<ConsoleBlock, ConsoleCommand> section)
    {
        var block = section.Key;
        view.SetText(TextRole.Title, $"{block.Section}");
        view.SetState(block.Section == ConsoleSection.None ? StateRole.HideTitle : StateRole.ShowTitle);
        view.OnClick(ButtonRole.Toggle, () =>
        {
            // Must come before the update, which reads the stored state. During a search the click
            // changes only that state, and the section stays expanded.
            sections.ToggleExpandedState(block);
            UpdateSectionView(view, block);
        });
        UpdateSectionView(view, block);
        view.GetContainer(ContainerRole.Items)!.FillWithItems(section, ShowCommand);
    }

    /// <summary>
    /// Expands a section that has no title, a section that is stored as expanded and, during a
    /// search, every section, so that no match is hidden.
    /// </summary>
    private void UpdateSectionView(ReferenceView view, ConsoleBlock block) =>
        view.SetState(block.Section == ConsoleSection.None || Sought.Length > 0 || sections.IsExpanded(block) ? StateRole.Expand : StateRole.Collapse);

    private void ShowCommand(ReferenceView view, ConsoleCommand command)
    {
        view.SetText(TextRole.Title, command.Name);
        view.SetText(TextRole.Description, command.Help);
        view.SetText(TextRole.Value, string.Join(", ", command.ParameterNames));

        // Reset the state for commands without arguments, because the row may have shown another command before.
        view.SetState(command.ParameterNames.Length > 0 ? StateRole.Rare : StateRole.Reset);

        view.OnClick(ButtonRole.Ok, () =>
        {
            // Commands with parameters go on to the window that asks for them; the others run at
            // once by their name.
            CloseSelf();
            if (command.ParameterNames.Length > 0)
            {
                ScreenType.CommandInput.Open(command);
            }
            else
            {
                DebugLogConsole.Run(command.Name);
            }
        });
    }

    private void ShowValue(ReferenceView view, KeyValuePair<string, ReactiveProperty<string>> value)
    {
        view.SetText(TextRole.Description, value.Key);
        view.SetState(StateRole.ContentText);
        // Subscribing also delivers the current value, so the row has its text before the first
        // change.
        _watched.Add(value.Value.Subscribe(text => view.SetText(TextRole.Value, text)));
    }
}
