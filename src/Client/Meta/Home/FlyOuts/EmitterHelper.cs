using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Rewards;
using Kesh.Content.Economy;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>Lets rewards burst out of their views. A view without a <see cref="RewardEmitter"/> does nothing.</summary>
public static class EmitterHelper
{
    /// <summary>After that many frames, for views that are yet to be laid out.</summary>
    /// <param name="view">Shows the reward.</param>
    /// <param name="money">What it is; none flies nowhere.</param>
    /// <param name="frames">How long to wait.</param>
    /// <param name="startValue">What the figure shows before; 0 counts up to what the player has now.</param>
    /// <param name="inPlace">These burst, but fly nowhere.</param>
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

    public static void RunEmitterInPlace(this ReferenceView view, CurrencyType currency) => Find(view)?.EmitInPlace(currency);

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
