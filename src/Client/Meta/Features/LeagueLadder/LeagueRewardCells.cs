/*
 * Fills the ladder's reward rows, with one view class for each kind of reward. SetData runs down
 * the inheritance chain: the row is stored for the progress bar, the Select button is bound, and
 * the concrete view then casts the row to its own type and sets texts, images and state. A click
 * changes nothing here. It raises the event passed to the constructor, and LeaguesWindow,
 * subscribed while it is open, takes or explains the reward.
 */
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Content;
using Kesh.Core.Events;

namespace Kesh.Client.Meta.Features.LeagueLadder;

/// <summary>Base of the views that show a reward of the ladder. The window handles the clicks.</summary>
public abstract class LeagueRewardCellView(Storage storage, UiEvent click) : LeagueCellView(storage)
{
    public override void SetData(Data data)
    {
        base.SetData(data);
        // The handler captures this row, so SetData must run again when the view gets another one.
        // The window marks this same object as collected when the reward is taken.
        Refs.OnClick(ButtonRole.Select, () => Streams.Raise(click, new DataClickInfo(data, Refs)));
    }
}

public sealed class LeagueCellMoneyView(Storage storage) : LeagueRewardCellView(storage, UiEvent.LeagueMoneyCellClick)
{
    public override void SetData(Data data)
    {
        base.SetData(data);
        var money = ((MoneyData)data).MoneyBonus;
        Refs.SetAmount(TextRole.MoneyCount, money.Money);
        Refs.SetState(data.GetState());
        // Without a money type the amount and state are still set, but the image is left as it
        // was.
        if (money.MoneyType is { } type)
        {
            Refs.SetImage(ImageRole.Money, type.IconPile);
        }
    }
}

public sealed class LeagueCellCardView(Storage storage) : LeagueRewardCellView(storage, UiEvent.LeagueCardCellClick)
{
    public override void SetData(Data data)
    {
        base.SetData(data);
        if (((CardData)data).CardBonus.CardId is { } card)
        {
            card.FillView(Refs.GetInnerRef(InnerRefRole.Card)!, avatarSq: true);
            Refs.SetText(TextRole.Title, card.Title);
        }

        Refs.SetState(data.GetState());
    }
}

public sealed class LeagueCellLootboxView(Storage storage) : LeagueRewardCellView(storage, UiEvent.LeagueLootboxCellClick)
{
    public override void SetData(Data data)
    {
        base.SetData(data);
        Refs.SetState(data.GetState());
        if (((LootboxData)data).LootboxBonus.LootboxId is { } chest)
        {
            // Taking the chest sets Collected before the server replies, so filling the view again
            // from the same row already draws it open.
            chest.FillView(Refs, isOpened: data.Collected);
            Refs.SetText(TextRole.Title, chest.Title);
        }
    }
}

public sealed class LeagueCellEmojiView(Storage storage) : LeagueRewardCellView(storage, UiEvent.LeagueEmojiCellClick)
{
    public override void SetData(Data data)
    {
        base.SetData(data);
        var bonus = ((EmojiData)data).Bonus;
        bonus.FillEmojiView(Refs.GetInnerRef(InnerRefRole.SelectedEmoji)!);
        Refs.SetTextValues(TextRole.Title, bonus.DataAsEmoji?.EmojiId?.Title);
        Refs.SetState(data.GetState());
    }
}

public sealed class LeagueCellAvatarView(Storage storage) : LeagueRewardCellView(storage, UiEvent.LeagueAvatarCellClick)
{
    public override void SetData(Data data)
    {
        base.SetData(data);
        // The bonus must hold an avatar that has an ID. Otherwise image and title stay untouched,
        // and only the state below is set.
        if (((AvatarData)data).Bonus.DataAsAvatar?.AvatarId is { } avatar)
        {
            Refs.SetImage(ImageRole.Avatar, avatar.Path);
            Refs.SetTextValues(TextRole.Title, avatar.Title);
        }

        Refs.SetState(data.GetState());
    }
}

public sealed class LeagueCellAvatarFrameView(Storage storage) : LeagueRewardCellView(storage, UiEvent.LeagueAvatarFrameCellClick)
{
    public override void SetData(Data data)
    {
        base.SetData(data);
        if (((AvatarFrameData)data).Bonus.DataAsAvatarFrame?.AvatarFrameId is { } frame)
        {
            Refs.SetImage(ImageRole.Frame, frame.Path);
            Refs.SetTextValues(TextRole.Title, frame.Title);
        }

        Refs.SetState(data.GetState());
    }
}
