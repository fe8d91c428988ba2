using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Core.Time;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Screens;

/// <content>A double click that opens a window must not buy in it.</content>
public partial class Window
{
    /// <summary>So long a window shows its prices before they can be touched.</summary>
    private const float PriceSeconds = 0.5f;

    private async Task HoldPrices()
    {
        var (opening, views, held) = (_innerWhileOpened, new List<ReferenceView>(), new List<AlphaGroup>());
        Node.GetAllInChildren(views, includeInactive: true);
        foreach (var text in views.SelectMany(static view => view.Texts).Where(static text => text.Is(TextRole.Price)))
        {
            if (text.Text.Node.GetInParents<Button>() is { } button && button.Node.IsUnder(Node))
            {
                held.Add(button.Node.GetOrAdd<AlphaGroup>());
            }
        }

        held.ForEach(static price => price.Interactable = false);
        await Waits.WaitSecondsRealtime(PriceSeconds);
        if (_innerWhileOpened == opening || _innerWhileOpened == null)
        {
            held.ForEach(static price => price.Interactable = true);
        }
    }
}
