using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>
/// Lets rewards burst out of their views. Does nothing for a view without a <see cref="RewardEmitter"/>.
/// </summary>
public static class EmitterHelper
{
    /// <summary>Lets a reward fly after a number of frames, for views that don't have their final place yet.</summary>
    /// <param name="money">The reward. Nothing happens if it is null.</param>
    /// <param name="startValue">
    /// The amount from which the display counts up. If it is 0, the display starts at the amount that the player had
    /// before this reward.
    /// </param>
    /// <param name="inPlace">Currencies whose icons burst out but fly nowhere.</param>
    public static void RunEmitterOnFrames(
        this ReferenceView view, Bonus.BonusMoney? money, int frames, int startValue, params CurrencyType[] inPlace)
    {
        if (money != null)
        {
            Run(view, money, frames, startValue, inPlace).Forget("#ui# Rewards on their way");
        }
    }

    public static void RunEmitter(this ReferenceView view, Bonus.BonusMoney? money, params CurrencyType[] inPlace) =>
        view.RunEmitterOnFrames(money, 0, 0, inPlace);

    public static void RunEmitter(this ReferenceView view, Bonus.BonusMoney? money, int startValue, params CurrencyType[] inPlace) =>
        view.RunEmitterOnFrames(money, 0, startValue, inPlace);

    public static void RunEmitterOnNextFrame(this ReferenceView view, Bonus.BonusMoney? money, params CurrencyType[] inPlace) =>
        view.RunEmitterOnFrames(money, 1, 0, inPlace);

    public static void RunEmitter(this ReferenceView view, CurrencyType currency, int diff) =>
        view.RunEmitter(currency, (AnchorType)currency, diff);

    public static void RunEmitter(this ReferenceView view, CurrencyType currency, AnchorType anchor, int diff) =>
        Find(view)?.EmitToAnchor(currency, anchor, diff);

    public static void RunEmitter(this ReferenceView view, CurrencyType currency, int startValue, int endValue) =>
        view.RunEmitter(currency, (AnchorType)currency, startValue, endValue);

    public static void RunEmitter(this ReferenceView view, CurrencyType currency, AnchorType anchor, int startValue, int endValue) =>
        Find(view)?.EmitToAnchor(currency, anchor, startValue, endValue);

    /// <summary>
    /// Keeps the shown amount of a currency until the result is disposed, except that flying icons still change it. Use
    /// this if the player gets a reward some time before it flies.
    /// </summary>
    public static IDisposable HoldAmount(this ReferenceView view, CurrencyType currency) =>
        Find(view)?.Hold(currency) ?? Disposable.Empty;

    public static void RunEmitterInPlace(this ReferenceView view, CurrencyType currency) => Find(view)?.EmitInPlace(currency);

    /// <summary>Lets the icons of the next fly-outs wait for a reward that appears later.</summary>
    public static void DelayIcons(this ReferenceView view, float seconds)
    {
        if (Find(view) is { } emitter)
        {
            emitter.IconDelay = seconds;
        }
    }

    private static async Task Run(ReferenceView view, Bonus.BonusMoney money, int frames, int startValue, CurrencyType[] inPlace)
    {
        if (frames > 0)
        {
            await Waits.WaitFrames(frames);
        }

        var currency = money.GetCurrencyType();
        if (view.IsDestroyed)
        {
            return;
        }

        if (inPlace.Contains(currency))
        {
            view.RunEmitterInPlace(currency);
        }
        else if (startValue <= 0)
        {
            view.RunEmitter(currency, money.Money);
        }
        else
        {
            view.RunEmitter(currency, startValue, startValue + money.Money);
        }
    }

    private static RewardEmitter? Find(ReferenceView view)
    {
        foreach (var element in view.Objects)
        {
            if (element.Is(ObjectRole.RewardEmitter))
            {
                return element.Object.Get<RewardEmitter>();
            }
        }

        return null;
    }
}
