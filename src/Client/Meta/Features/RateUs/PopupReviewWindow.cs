using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;

namespace Kesh.Client.Meta.Features.RateUs;

/// <summary>Invites players who aren't quite happy to say why.</summary>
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
