/*
 * Turns the three buttons into events for whoever listens to the stream: Ok raises AcceptReview,
 * while Exit and Cancel both raise CancelReview, and neither event carries a value.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;

namespace Kesh.Client.Meta.Features.RateUs;

/// <summary>Asks the player what could be better about the game.</summary>
[UiScreen(ScreenType.PopupReview)]
public sealed class PopupReviewWindow : Window
{
    protected override void OnOpen(object? context)
    {
        OnClick(ButtonRole.Ok, static () => Streams.Raise(UiEvent.AcceptReview));
        OnClick(ButtonRole.Exit, static () => Streams.Raise(UiEvent.CancelReview));
        OnClick(ButtonRole.Cancel, static () => Streams.Raise(UiEvent.CancelReview));
    }
}
