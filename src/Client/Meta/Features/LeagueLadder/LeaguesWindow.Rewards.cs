using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Meta.Rewards;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Rewards;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.LeagueLadder;

/// <content>Taking a reward, or explaining it if the player can't take it.</content>
public sealed partial class LeaguesWindow
{
    /// <summary>
    /// Whether a reward has been requested since the window opened, and the server hasn't replied yet.
    /// </summary>
    private bool _pickingInprogress;

    /// <summary>
    /// The row whose reward the player has just taken. It already counts as taken, although the player's data doesn't
    /// contain this yet.
    /// </summary>
    private Data? _pickedRow;

    private void ListenToCells()
    {
        foreach (var click in (ReadOnlySpan<UiEvent>)
                 [
                     UiEvent.LeagueMoneyCellClick, UiEvent.LeagueCardCellClick, UiEvent.LeagueLootboxCellClick, UiEvent.LeagueEmojiCellClick,
                     UiEvent.LeagueAvatarCellClick, UiEvent.LeagueAvatarFrameCellClick,
                 ])
        {
            WhileOpened.Add(Streams.Subscribe<DataClickInfo>(click, OnCellClick));
        }
    }

    private void OnCellClick(DataClickInfo click)
    {
        if (click.Data.Collectable)
        {
            Take(click.Data, click.View);
        }
        else
        {
            Explain(click.Data, click.View);
        }
    }

    private void Explain(Data data, ReferenceView view)
    {
        switch (data)
        {
            case MoneyData { MoneyBonus.MoneyType: { } money }:
                MoneyInfoHelper.ShowMoneyInfo(view, money);
                break;
            case CardData { CardBonus: var card }:
                card.ShowPopup();
                break;
            case LootboxData { LootboxBonus: var chest }:
                ScreenType.Lootbox.Open(new LootboxWindowContext
                {
                    ForceOkButton = true, IsShort = true, Lootbox = chest.LootboxId,
                    League = Storage.FindLeagueByRating(userInfo.RatingMax.Value),
                });
                break;
            case EmojiData:
                _ = view.GetInnerRef(InnerRefRole.SelectedEmoji)!.SetState(StateRole.IdleAnimation);
                break;
        }
    }

    private void Take(Data data, ReferenceView view)
    {
        if (_pickingInprogress)
        {
            return;
        }

        _pickingInprogress = true;

        // Ignore the second click of a double-click, because it would open an explanation.
        Stage.Pointers.Renew(view.Node);
        if (BuySound?.Asset is { } sound)
        {
            Streams.Raise(SoundEvent.ExecuteChain, sound, (object)this);
        }

        data.Collected = true;
        _pickedRow = data;
        if (data is LootboxData { LootboxBonus.LootboxId: { } chest })
        {
            view.SetImage(ImageRole.ChestCover, chest.IconPathCoverOpened);
        }

        var closed = Closed;
        new LeagueRewardCollectCommand(data.Rating)
        {
            OnSuccess = reply => OnTaken(
                data, view, BonusLogInfo.TryGetBonusLogAsStorageBonuses("bonusLog", reply["data"], Storage), !closed.IsCancellationRequested),

            // Not called when the connection is lost, because the command is then repeated.
            OnError = error =>
            {
                Log.Error(error);
                if (!closed.IsCancellationRequested)
                {
                    _pickingInprogress = false;
                    _pickedRow = null;
                    UpdateInPlace();
                }
            },
        }.Send();
    }

    private void OnTaken(Data data, ReferenceView view, List<BonusInfo> bonuses, bool isOpened)
    {
        if (isOpened)
        {
            _pickingInprogress = false;
        }

        if (data is CardData)
        {
            Streams.Raise(UiEvent.TutorialNextPhase, FinishCondition.GetCard);
        }

        Streams.Raise(UiEvent.ClientHandlerAddUserBonusList, bonuses);

        // Must run before the ladder is refreshed, because the money flies out of this row.
        if (isOpened && data is MoneyData { MoneyBonus: var money })
        {
            view.RunEmitter(money, CurrencyType.DoubleToken);
        }

        Streams.Raise(UiEvent.ClientHandlerGetLeagueReward, data.Rating);
        if (isOpened && data is not MoneyData)
        {
            ScreenType.Reward.Open(new RewardContext(bonuses, Storage)
            {
                LootboxId = (data as LootboxData)?.LootboxBonus.LootboxId?.Id ?? 0,
            });
        }
    }
}
