/*
 * Shows a text field for each parameter of the command that it gets as context. The Ok button and
 * the Enter key in a field both lead to Run, which builds the command's text and goes on only if
 * the console can read it.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;

namespace Kesh.Client.DevTools.Terminal;

/// <summary>Asks for the arguments of a command and runs it.</summary>
[UiScreen(ScreenType.CommandInput)]
public sealed class CommandInputWindow : Window
{
    private readonly List<ReferenceView> _rows = [];

    protected override void OnOpen(object? context)
    {
        var command = (ConsoleCommand)context!;
        CloseOn(ButtonRole.Close);
        OnClick(ButtonRole.Ok, () => Run(command));
        SetText(TextRole.Title, command.Name);
        // Rows of an earlier opening must go, or Run would pass their texts as arguments too.
        _rows.Clear();
        GetContainer(ContainerRole.Items)!.FillWithItems(command.ParameterNames, (view, name) =>
        {
            _rows.Add(view);
            view.SetText(TextRole.Name, name);
            view.GetTextInput(TextInputRole.Username)!.SetText("");
            view.OnEnter(TextInputRole.Username, _ => Run(command));
        });
        // Needs a command with at least one parameter. ConsoleWindow opens this window only for
        // those.
        _rows[0].GetTextInput(TextInputRole.Username)!.InputField.Activate();
    }

    /// <summary>Runs the command. If the arguments are invalid, the window stays open.</summary>
    private void Run(ConsoleCommand command)
    {
        var text = DebugLogConsole.Write(command.Name, _rows.ConvertAll(static row => row.GetTextInput(TextInputRole.Username)!.Text));
        if (DebugLogConsole.IsReadable(text))
        {
            CloseSelf();
            DebugLogConsole.Run(text);
        }
    }
}
