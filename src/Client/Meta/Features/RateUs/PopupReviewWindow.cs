using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;

namespace Kesh.Client.Meta.Features.RateUs;

/// <summary>Asks players who aren't completely happy with the game what they don't like.</summary>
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
