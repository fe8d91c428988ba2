using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Content.Battle;
using Kesh.Core.Text;
using Kesh.Engine.Tweens;
using static Kesh.Content.Economy.MobileBankItems;

namespace Kesh.Client.Meta.Rewards;

/// <content>The view of a card, and its progress to the next level.</content>
public sealed partial class RewardWindow
{
    /// <summary>Time in which the number of cards counts up, in seconds.</summary>
    private const float AddingTime = 0.6f;

    /// <summary>Time before the number of cards starts to count up, in seconds. The card turns over first.</summary>
    private const float AddingDelay = 0.5f;

    private void SetCardView(Cards card, ReferenceView view, BonusInfo entry)
    {
        view.EndShown();

        // Quick clicks were meant for the previous card.
        Stage.Pointers.Renew(view.Node);
        var own = userInfo.AvailCards.FirstOrDefault(known => known.CardId == card.Id);
        var level = own?.LevelIndex ?? card.Rarity?.StartLevel ?? 0;
        view.SetState(StateRole.Reset);
        card.FillView(view, avatarSq: false);
        view.SetText(TextRole.Title, card.Title);
        view.SetText(TextRole.Count, entry.Count > 0 ? $"{entry.Count}" : "");
        if (view.GetImage(ImageRole.XImage) is { } times)
        {
            times.Enabled = entry.Count > 0;
        }

        view.SetText(TextRole.Level, Storage.GetPhrase("Reward_tmp_03").F(level + 1));
        var isNew = LootboxType == BehaviourE.choice ? own == null : !userInfo.IsMarkedAsViewed(card.Id);
        if (isNew)
        {
            view.SetState(StateRole.New);
            view.SetState(StateRole.Info);
        }

        ShowProgress(view, own, entry, isNew);
        view.OnClick(ButtonRole.Info, () => ScreenType.CardPopup.Open(
            new CardWindowContext { CardInfo = own ?? new CardInfo(card, card.Id, level) }));
    }

    private void ShowProgress(ReferenceView view, CardInfo? own, BonusInfo entry, bool isNew)
    {
        var (have, cost, gold) = (own?.Count ?? 1, own?.GetUpgradeCardCost() ?? 0, own?.GetUpgradeGoldCost() ?? 0);
        var canUpgrade = !isNew && cost > 0 && gold > 0 && userInfo.Gold.Value >= gold;
        var isGreen = false;
        view.SetState(StateRole.ProgressBlue);
        var slider = view.GetSlider(SliderRole.Progress)!;
        (slider.Min, slider.Max) = (0, Math.Max(1, cost));

        // If the player's number of cards already includes this reward, start without it, so that the display counts
        // up. Copies that the player didn't need were never added.
        var added = entry.Count - (entry.CompensationCollection?.Sum(static instead => instead.CompensationCardCount) ?? 0);
        var before = own == null || IsOpenedInSteps ? have : Math.Max(0, have - added);
        Show(before);
        if (cost <= 0)
        {
            view.SetState(StateRole.ProgressDisabled);
        }
        else if (before < have)
        {
            var adding = Tween.To(() => before, Show, have, AddingTime).SetDelay(AddingDelay);
            adding.SetTarget(view);
            view.WhileShown.Add(R3.Disposable.Create(() => adding.Kill()));
        }

        void Show(int count)
        {
            slider.Value = Math.Min(count, cost);
            view.SetText(TextRole.Progress, Amount.OfGoal(count, cost));
            if (own == null || count < cost || isGreen)
            {
                return;
            }

            // Green means that there are enough cards for the next level.
            isGreen = true;
            view.SetState(StateRole.ProgressGreen);
            if (canUpgrade)
            {
                view.SetState(StateRole.Upgrade);
            }
        }
    }
}
