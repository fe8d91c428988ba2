/*
 * Lists the test modules with a toggle for each and starts a run of the selected ones. `OnOpen`
 * wraps each module in a `SelectableModule`, whose `Selected` value connects the row's toggle, the
 * toggle for all rows and the start button.
 */
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Facts;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.DevTools.UiTests;

/// <summary>Lets developers choose which tests to run.</summary>
[UiScreen(ScreenType.Testify)]
public sealed class TestifyWindow(DB facts) : Window
{
    /// <summary>
    /// Rebuilt at each opening, so earlier choices aren't kept.
    /// </summary>
    private readonly List<SelectableModule> _modules = [];
    private Testify _testify = new();

    protected override void OnOpen(object? context)
    {
        _testify = facts.GetFirst<Testify>();
        _modules.Clear();
        _modules.AddRange(_testify.Modules.OfType<TestifyModule>().Select(static module => new SelectableModule(module)));
        CloseOn(ButtonRole.Exit);
        OnClick(ButtonRole.Start, OnStartClicked);
        OnChange(ToggleRole.All, OnToggleAllChanged);
        var list = GetScroller(ScrollerRole.Modules)!;
        list.Clear();
        for (var i = 0; i < _modules.Count; i++)
        {
            list.AddItem(i % 2 == 0 ? ScrollerItemRole.Even : ScrollerItemRole.Odd, _modules[i], UpdateModuleRow);
        }

        list.ReloadData();
    }

    private static void UpdateModuleRow(ScrollerRow<SelectableModule> row)
    {
        row.View!.SetText(TextRole.Title, row.Data.Module.Name);
        var toggle = row.View.GetToggle(ToggleRole.TestCase)!;
        // The subscription lasts only while the row is visible. Setting the toggle without notice
        // keeps it from calling the handler below in return.
        row.WhileVisible.Add(row.Data.Selected.Subscribe(toggle.SetIsOnWithoutNotify));
        row.View.OnChange(ToggleRole.TestCase, isOn => row.Data.Selected.Value = isOn);
    }

    /// <summary>
    /// Visible rows follow through their subscriptions.
    /// </summary>
    private void OnToggleAllChanged(bool isOn) => _modules.ForEach(module => module.Selected.Value = isOn);

    private void OnStartClicked()
    {
        // Closes the window before the first test starts.
        ScreenType.Testify.Close();
        string[] names = [.. _modules.Where(static module => module.Selected.Value).Select(static module => module.Module.Name)];
        // Isn't awaited, so the click handler returns while the tests go on.
        _testify.RunTestsAndUploadEach(names).Forget("#testify# A run from the window");
    }

    private sealed record SelectableModule(TestifyModule Module)
    {
        /// <summary>
        /// Starts as true, so all modules run unless some are switched off.
        /// </summary>
        public ReactiveProperty<bool> Selected { get; } = new(true);
    }
}
