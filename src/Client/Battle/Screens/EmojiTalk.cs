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
    /// <summary>Time in which further presses on the chat button still belong to a double click, in seconds.</summary>
    private const double DoubleClickSeconds = 0.4;

    private static readonly StateRole[] Shown = [StateRole.Appear, StateRole.IdleAnimation, StateRole.FadeOut];

    private readonly ReferenceView _hud;
    private readonly ReferenceView _plate;
    private readonly ButtonReference _chat;
    private readonly UserInfo _user;
    private readonly Storage _storage;
    private readonly Teams _teams;
    private readonly bool _isCoop;

    /// <summary>
    /// Real time of the latest press on the chat button; negative infinity if the player has touched something else
    /// since then.
    /// </summary>
    private double _pressedAt = double.NegativeInfinity;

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
        _chat = hud.GetButton(ButtonRole.Chat)!;
        _chat.Interactable = true;
        hud.WhileShown.Add(_chat.SubscribePointerDown(OnChatPressed));
    }

    public void Fold() => _ = _plate.SetState(StateRole.Fold);

    /// <summary>Closes the choice of emoji when the player touches anything except the chat button.</summary>
    public void Update(Stage stage)
    {
        if (stage.Pointers.Touch is { Phase: TouchPhase.Began } touch && stage.Pointers.Top(touch.Position)?.IsUnder(_chat.Button.Node) != true)
        {
            _pressedAt = double.NegativeInfinity;
            if (_plate.LastState == StateRole.Unfold)
            {
                ShowLater(StateRole.Fold).Forget("#ui# Closing the emoji");
            }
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

    /// <summary>Opens or closes the choice of emoji. A double click does this only once.</summary>
    private void OnChatPressed()
    {
        if (!_chat.Interactable)
        {
            return;
        }

        var now = _hud.Stage.Loop.Clock.RealTime;
        if (now - _pressedAt >= DoubleClickSeconds)
        {
            ShowLater(_plate.LastState == StateRole.Unfold ? StateRole.Fold : StateRole.Unfold).Forget("#ui# Opening the emoji");
        }

        _pressedAt = now;
    }

    /// <summary>Opens or closes the choice of emoji one frame after the touch that asks for it.</summary>
    private async Task ShowLater(StateRole state)
    {
        await Waits.WaitOneFrame();
        _ = _plate.SetState(state);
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
        _chat.Interactable = false;
        try
        {
            await Show(_isCoop ? ContainerRole.PlayerSmiles : ContainerRole.TeammateSmiles, emoji, isEnemy: false);
        }
        finally
        {
            _chat.Interactable = true;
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
