using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content.Economy;
using Kesh.Engine.Ui;

namespace Kesh.Client.Records;

/// <summary>Opens the bubble that explains a currency.</summary>
public static class MoneyInfoHelper
{
    /// <summary>
    /// Lets the view's info button open a bubble that explains the currency. Ends when the view is disabled.
    /// </summary>
    public static void AttachMoneyInfo(ReferenceView view, MoneyType moneyType)
    {
        if (view.HasButton(ButtonRole.MoneyInfo))
        {
            view.WhileEnabled.Add(view.GetButton(ButtonRole.MoneyInfo)!.Subscribe(() => ShowMoneyInfo(view, moneyType)));
        }
    }

    public static void ShowMoneyInfo(ReferenceView view, MoneyType moneyType)
    {
        if (view.GetObject(ObjectRole.MoneyInfoAnchor)?.Rect is { } anchor)
        {
            new SimpleInfoBubbleContext
            {
                MoneyType = moneyType,
                Anchor = anchor,
                States = GetArrowStates(anchor),
            }.Open();
        }
    }

    /// <summary>
    /// The arrow's position for a bubble above the anchor. It depends on whether the anchor is in the left, middle or
    /// right third of the window.
    /// </summary>
    public static List<StateRole> GetArrowStates(UiRect anchor)
    {
        var width = anchor.Stage.Size.X;
        var x = Canvas.Of(anchor.Node)?.WorldToScreen(anchor.Node.WorldPosition).X ?? anchor.Node.WorldPosition.X;
        return [x < width / 3 ? StateRole.ArrowLeft : x > width - (width / 3) ? StateRole.ArrowRight : StateRole.ArrowCenter, StateRole.ArrowBottom];
    }
}
