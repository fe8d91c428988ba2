using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Text;
using Kesh.Engine.Tweens;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <content>Upgrading the card.</content>
public sealed partial class CardWindow
{
    /// <summary>Time for scrolling the details from the top to the bottom, in seconds.</summary>
    private const float ScrollSeconds = 0.3f;

    private Tween? _scrollToBottomTween;

    /// <summary>Keeps the castle's shown experience until the icons of an upgrade fly to it.</summary>
    private IDisposable? _heldExperience;

    /// <summary>Whether an upgrade is being shown, from the click to the end of its animation.</summary>
    private bool _isUpgrading;

    private float ScrollPosition
    {
        get => Scroller.Position.Y;
        set => Scroller.Position = Scroller.Position with { Y = value };
    }

    private void ScrollToTop()
    {
        StopScrolling();
        ScrollPosition = 1f;
    }

    private void StopScrolling()
    {
        _scrollToBottomTween?.Kill();
        _scrollToBottomTween = null;
        ReleaseExperience();
    }

    private void ReleaseExperience()
    {
        _heldExperience?.Dispose();
        _heldExperience = null;
    }

    private void OnUpgradeClick()
    {
        if (_scrollToBottomTween != null || !userInfo.CanUpgrade(_cardData))
        {
            return;
        }

        _isUpgrading = true;
        SetState(StateRole.Inactive);
        var exp = userInfo.CastleExperience.Value;
        var newExp = exp + _cardProto.Rarity!.GetUpgradeCardCastleExp(_cardData.LevelIndex);
        if (userInfo.GetCastleLevelCapExperience() is > 0 and var cap)
        {
            // Only fill the bar. When all icons have landed, it shows the next level with the rest of the experience.
            newExp = Math.Min(newExp, cap);
        }

        // The upgrade happens at once, even if the player closes the window. Only its animation waits for the
        // scrolling.
        _heldExperience = Refs.HoldAmount(CurrencyType.CastleExperience);
        Streams.Raise(UiEvent.UpgradeCard, new CardUpgradeData(_cardData, null));
        _scrollToBottomTween = Tween.To(() => ScrollPosition, value => ScrollPosition = value, 0f, ScrollPosition * ScrollSeconds)
            .SetEase(Ease.InOutCubic)
            .OnComplete(() =>
            {
                _scrollToBottomTween = null;
                ShowUpgrade(exp, newExp);
            });
    }

    private void TellWhatIsMissing()
    {
        var (cards, gold) = (_cardData.GetUpgradeCardCost() - _cardData.Count, _cardData.GetUpgradeGoldCost() - userInfo.Gold.Value);

        // The first click of a double-click upgrades the card. The second click must not show what the next upgrade
        // needs.
        if (!_isUpgrading && (cards > 0 || gold > 0))
        {
            notice.Show(
                GetButton(ButtonRole.CantUpgrade)!.Button.Node.Rect!,
                cards > 0 ? storage.GetPhrase("Card_too_few").F(cards)
                    : storage.GetPhrase("Not_enough_gold_desc").F($"{storage.GetMoneyType((int)MoneyId.Gold)!.GetGlyphId()} {new Amount(gold)}"));
        }
    }

    private void ShowUpgrade(int exp, int newExp)
    {
        Refs.RunEmitter(CurrencyType.CastleExperience, exp, newExp);
        ReleaseExperience();
        PlayUpgrade().Forget("#ui# Showing a new level");
        statsContainer.Upgrade();
        Avatar.StartUpgrade();
        GetInnerRef(InnerRefRole.Card)!.SetState(StateRole.HideLevel);
        SetState(StateRole.RotationDisabled);
    }

    private async Task PlayUpgrade()
    {
        var animator = _upgradeAnimator;
        animator.Retain();
        await SetState(StateRole.Upgrade);
        animator.Release();
    }
}
