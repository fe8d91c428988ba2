using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Lets players send each other emojis. They choose one from a small panel, the plate. Opponents' emojis appear beside
/// their castle, and those of the player and their partner beside the field.
/// </summary>
public sealed class EmojiTalk
{
    private static readonly StateRole[] Shown = [StateRole.Appear, StateRole.IdleAnimation, StateRole.FadeOut];

    private readonly ReferenceView _hud;
    private readonly ReferenceView _plate;
    private readonly UserInfo _user;
    private readonly Storage _storage;
    private readonly Teams _teams;
    private readonly bool _isCoop;

    public EmojiTalk(ReferenceView hud, UserInfo user, Storage storage, Teams teams, bool isCoop)
    {
        (_hud, _user, _storage, _teams, _isCoop) = (hud, user, storage, teams, isCoop);
        _plate = hud.GetInnerRef(InnerRefRole.Fight)!;
        Fold();
        _plate.GetContainer(ContainerRole.Plate)!.FillWithItems(user.EmojiDeck, (view, emoji) =>
        {
            emoji.InitView(view, isAlternative: false);
            view.WhileShown.Add(view.GetButton(ButtonRole.Select)!.SubscribePointerDown(() => Say(emoji)));
        });
        var chat = hud.GetButton(ButtonRole.Chat)!;
        chat.Interactable = true;
        hud.WhileShown.Add(chat.SubscribePointerDown(() => Unfold(chat).Forget("#ui# Opening the emoji")));
    }

    public void Fold() => _ = _plate.SetState(StateRole.Fold);

    /// <summary>
    /// Closes the choice of emoji one frame after any touch. If it closed at once, the chat button would open it again.
    /// </summary>
    public void Update(Stage stage)
    {
        if (stage.Pointers.Touch is { Phase: TouchPhase.Began } && _plate.LastState == StateRole.Unfold)
        {
            FoldLater().Forget("#ui# Closing the emoji");
        }
    }

    public void Hear(SendSmileData smile)
    {
        if (smile.PlayerId != _user.Id.Value && _storage.Emojis.TryGetValue(smile.EmojiId, out var emoji))
        {
            var isTeammate = _teams.IsTeammate(smile.PlayerId);
            var place = isTeammate ? ContainerRole.TeammateSmiles
                : _isCoop && _teams.GetPlayer(smile.PlayerId) is { CoopOrder: 0 } ? ContainerRole.SecondOpponentSmiles
                : ContainerRole.OpponentSmiles;
            Show(place, emoji, isEnemy: !isTeammate).Forget("#ui# Showing an emoji");
        }
    }

    private async Task Unfold(ButtonReference chat)
    {
        if (chat.Interactable)
        {
            await Waits.WaitOneFrame();
            _ = _plate.SetState(StateRole.Unfold);
        }
    }

    private async Task FoldLater()
    {
        await Waits.WaitOneFrame();
        Fold();
    }

    private void Say(Emoji emoji)
    {
        Fold();
        Streams.Raise(NetGlobalEvent.SendSmile, SendSmileData.Create(_user.Id.Value, emoji.Id));
        Streams.Raise(UiEvent.LocalSmileShown);
        ShowOwn(emoji).Forget("#ui# Showing an emoji");
    }

    private async Task ShowOwn(Emoji emoji)
    {
        var chat = _hud.GetButton(ButtonRole.Chat)!;
        chat.Interactable = false;
        try
        {
            await Show(_isCoop ? ContainerRole.PlayerSmiles : ContainerRole.TeammateSmiles, emoji, isEnemy: false);
        }
        finally
        {
            chat.Interactable = true;
        }
    }

    private async Task Show(ContainerRole place, Emoji emoji, bool isEnemy)
    {
        var container = _hud.GetContainer(place)!;
        container.Clear();
        var view = container.AddReferenceView();
        view.CustomData = emoji;
        emoji.InitView(view, isEnemy);
        var shown = view.WhileShown;
        foreach (var state in Shown)
        {
            await view.SetState(state);
            if (shown.IsDisposed)
            {
                return;
            }
        }

        view.Node.ActiveSelf = false;
    }
}
