using System.Globalization;
using Kesh.Client.Ui.Markup;
using Kesh.Content;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui.Controls;
using Kesh.Runtime;

namespace Kesh.Client.DevTools.CheatPanels;

/// <summary>Lets the developer choose an entry from a list and enter an amount.</summary>
public sealed class CheatPanelBlock : Component
{
    private readonly List<int> _values = [];

    [Authored]
    public Dropdown? Dropdown { get; set; }

    [Authored]
    public TextInput? InputField { get; set; }

    /// <summary>Lists all cards that players can own.</summary>
    public void SetCards(Storage storage) =>
        SetValues(storage.Cards.Values.Where(static card => card.ShowInDeck).Select(static card => (card.Id, card.Title)));

    /// <param name="pairs">
    /// The entries of the list: the id that console commands need, and the name that is shown.
    /// </param>
    public void SetValues(IEnumerable<(int Value, string Name)> pairs)
    {
        _values.Clear();
        var names = new List<string> { "--" };
        foreach (var (value, name) in pairs)
        {
            _values.Add(value);
            names.Add(name);
        }

        Dropdown!.SetOptions(names);
        Dropdown.SetWithoutNotify(0);
        InputField!.Text = "0";
    }

    /// <summary>Returns the chosen entry and amount. If something is missing, reports that and returns null.</summary>
    public (int Value, int Amount)? GetValue()
    {
        if (Dropdown!.Value == 0)
        {
            ConsoleCommands.TellFailure("Nothing is chosen");
            return null;
        }

        if (!int.TryParse(InputField!.Text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var amount))
        {
            ConsoleCommands.TellFailure($"\"{InputField.Text}\" is no whole number");
            return null;
        }

        return (_values[Dropdown.Value - 1], amount);
    }
}
