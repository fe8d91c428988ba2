using Kesh.Client.Meta.Home.FlyOuts;
using Kesh.Client.Ui.Roles;
using Kesh.Client.User;
using Kesh.Client.User.Rewards;
using Kesh.Core.Events;
using Kesh.Engine.Tweens;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <content>The next level.</content>
public sealed partial class CardWindow
{
    /// <summary>Seconds from the top of the details to their end, where the figures grow.</summary>
    private const float ScrollSeconds = 0.3f;

    private Tween? _scrollToBottomTween;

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
    }

    private void OnUpgradeClick()
    {
        if (_scrollToBottomTween != null)
        {
            return;
        }

        SetState(StateRole.Inactive);
        _scrollToBottomTween = Tween.To(() => ScrollPosition, value => ScrollPosition = value, 0f, ScrollPosition * ScrollSeconds)
            .SetEase(Ease.InOutCubic)
            .OnComplete(() =>
            {
                _scrollToBottomTween = null;
                UpgradeInternal();
            });
    }

    private void UpgradeInternal()
    {
        if (!userInfo.CanUpgrade(_cardData))
        {
            return;
        }

        var exp = userInfo.CastleExperience.Value;
        Refs.RunEmitter(CurrencyType.CastleExperience, exp, exp + _cardProto.Rarity!.GetUpgradeCardCastleExp(_cardData.LevelIndex));
        PlayUpgrade().Forget("#ui# Showing a new level");
        statsContainer.Upgrade();
        Avatar.StartUpgrade();
        SetState(StateRole.Inactive);
        Streams.Raise(UiEvent.UpgradeCard, new CardUpgradeData(_cardData, null));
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
