using System.Numerics;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Content.Economy;
using Kesh.Content.Facts;
using Kesh.Engine.Scenes;
using Kesh.Engine.Ui;
using R3;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>So much of a currency, rising from where it was taken. It goes with the window in which that was.</summary>
public sealed class MoneyEffect(BattleSettings battleSettings, UiSharedPool pool, Canvas canvas)
{
    /// <param name="window">In which it was taken.</param>
    /// <param name="at">Where in the world.</param>
    /// <param name="money">The currency.</param>
    /// <param name="count">How much.</param>
    public void Show(Window window, Vector2 at, MoneyId money, int count)
    {
        if (ResourceManagerExt.LoadResource<Template>(battleSettings.FxMoney, nullable: false) is { } template)
        {
            var effect = pool.GetEffect(template, canvas.Node, overrideSorting: true);
            effect.WorldPosition = at;
            var view = effect.Get<ReferenceView>()!;
            _ = view.SetState(money.GetStateRole());
            view.SetText(TextRole.Count, $"+{count}");

            // Later it may be somebody else's: the pool gives it out again.
            var (observer, isOver) = (effect.Get<FxCacheObserver>()!, false);
            observer.SetOnDisableAction(_ => isOver = true);
            window.WhileOpened.Add(Disposable.Create(() =>
            {
                if (!isOver && !effect.IsDestroyed)
                {
                    observer.Release();
                }
            }));
        }
    }
}
