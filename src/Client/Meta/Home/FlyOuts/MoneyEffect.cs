using System.Numerics;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Content.Economy;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;
using R3;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>
/// Shows how much money the player just got, such as "+50", rising from the place where they took it.
/// </summary>
public sealed class MoneyEffect(BattleSettings battleSettings, UiSharedPool pool, Canvas canvas)
{
    /// <summary>Time in which the effects fade out when their list changes, in seconds.</summary>
    private const float FadeSeconds = 0.25f;

    private readonly HashSet<Node> _running = [];

    private List<Node> Running => [.. _running.Where(static effect => !effect.IsDestroyed)];

    /// <param name="window">
    /// The window in which the money was taken. The effect ends when it closes or is covered.
    /// </param>
    /// <param name="at">World position of the effect.</param>
    public void Show(Window window, Vector2 at, MoneyId money, int count)
    {
        if (ResourceManagerExt.LoadResource<Template>(battleSettings.FxMoney, nullable: false) is { } template)
        {
            var effect = pool.GetEffect(template, canvas.Node, overrideSorting: true);
            effect.WorldPosition = at;
            var view = effect.Get<ReferenceView>()!;
            _ = view.SetState(money.GetStateRole());
            view.SetText(TextRole.Count, $"+{new Amount(count)}");

            // The pool may use the view again for another effect. That effect must not end when this window closes.
            var (observer, isOver) = (effect.Get<FxCacheObserver>()!, false);
            _running.Add(effect);
            observer.SetOnDisableAction(node =>
            {
                isOver = true;
                _running.Remove(node);
                TweenRunner.Current.Kill(node);
                node.GetOrAdd<AlphaGroup>().Alpha = 1f;
            });
            window.WhileOpened.Add(Disposable.Create(End));
            window.WhileOpened.Add(Streams.Subscribe<ScreenOpeningInfo>(UiEvent.ScreenOpened, opened =>
            {
                if (UIController.GetScreenInfo(opened.Screen) is { IsFullScreen: true })
                {
                    End();
                }
            }));

            void End()
            {
                if (!isOver && !effect.IsDestroyed)
                {
                    observer.Release();
                }
            }
        }
    }

    /// <summary>
    /// Moves the effects along with a list that has scrolled, and ends those that have left its visible area.
    /// </summary>
    /// <param name="by">Distance in world units.</param>
    /// <param name="visible">The visible area, in world units.</param>
    public void Scroll(Vector2 by, Box visible)
    {
        foreach (var effect in Running)
        {
            effect.WorldPosition += by;
            if (!visible.Contains(effect.WorldPosition))
            {
                effect.Get<FxCacheObserver>()!.Release();
            }
        }
    }

    /// <summary>
    /// Lets the effects fade out. Call this when their list changes, because the amounts would seem to belong to what
    /// is below them now.
    /// </summary>
    public void FadeOut()
    {
        foreach (var effect in Running)
        {
            var look = effect.GetOrAdd<AlphaGroup>();
            TweenRunner.Current.Kill(effect);
            Tween.To(() => look.Alpha, alpha => look.Alpha = alpha, 0f, FadeSeconds)
                .SetTarget(effect)
                .OnComplete(effect.Get<FxCacheObserver>()!.Release);
        }
    }
}
