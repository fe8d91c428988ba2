using System.Numerics;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Meta.Home.Counters;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.User.Rewards;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>
/// Lets icons fly from a reward to an anchor, even if it moves. The currency's amount counts up as they land.
/// </summary>
public sealed class EmitterToAnchor(DB facts, RewardAnchors anchors, WrappersContainer wrappers, UiSharedPool pool)
    : EmitterBase(facts.GetFirst<EmitterToAnchorSettings>(), anchors, pool)
{
    /// <summary>The notes of a chord, starting with the lowest. Each icon that lands plays the next one.</summary>
    private readonly AssetLink<SoundActionChainConfig>[] _notes = [new("ui/land-1"), new("ui/land-2"), new("ui/land-3"), new("ui/land-4")];

    /// <summary>Lets the icons fly. The task ends when the last one has landed and faded out.</summary>
    /// <param name="source">World position of the reward.</param>
    /// <param name="currency">The currency whose amount counts up.</param>
    /// <param name="overrideIcon">
    /// Another currency whose icon is shown; Unknown to show the icon of <paramref name="currency"/>.
    /// </param>
    /// <param name="delay">Time before the first icon appears, in seconds.</param>
    public Task Emit(
        Vector2 source, CurrencyType currency, CurrencyType overrideIcon, AnchorType anchorType, int startValue, int endValue, float delay)
    {
        if (Anchors.Get(anchorType) is not { Target.IsDestroyed: false } anchor || Anchors.Root is not { } root)
        {
            Log.Error("Can't find anchor for rewards");
            return Task.CompletedTask;
        }

        if (wrappers.Get(currency) is not { } wrapper)
        {
            return Task.CompletedTask;
        }

        var settings = Settings;
        var picture = overrideIcon == CurrencyType.Unknown ? currency : overrideIcon;
        var landed = new TaskCompletionSource();
        var landings = 0;
        wrapper.Start(settings.Count, startValue, endValue);
        anchor.PushUp();
        for (var i = 0; i < settings.Count; i++)
        {
            if (GetIcon(source, picture) is not { } icon)
            {
                // There is no icon to show, but the amount must still reach its final value.
                Land();
                if (i == settings.Count - 1)
                {
                    Finish();
                }

                continue;
            }

            var sequence = BeginSequence(icon, anchor.Target.Node, delay + (i * settings.Delay));
            sequence.AppendCallback(wrapper.HitOutcome);
            sequence.Append(Follow(icon, root.Node, anchor.Target, settings.FlightTime).SetEase(Ease.InQuad));
            sequence.AppendCallback(Land);
            EndSequence(sequence, icon);
            if (i == settings.Count - 1)
            {
                sequence.OnComplete(Finish);
            }
        }

        return landed.Task;

        void Land()
        {
            wrapper.HitIncome();
            if (IsEndingEarly)
            {
                return;
            }

            anchor.Trigger();
            Streams.Raise(SoundEvent.ExecuteChain, _notes[landings++ % _notes.Length].Asset, (object)this);
        }

        void Finish()
        {
            anchor.PushDown();
            landed.TrySetResult();
        }
    }

    /// <summary>
    /// Moves the icon near the target. If the target moves in the meantime, the icon turns towards its new place.
    /// </summary>
    private Tween Follow(Node icon, Node root, UiRect target, float seconds)
    {
        var (scattering, done) = (GetScatterPosition(Vector2.Zero, Settings.EndScattering), 0f);
        return Tween.To(
            static () => 0f,
            share =>
            {
                var place = root.ToLocal(target.WorldBox.Center) + scattering;
                icon.LocalPosition = Vector2.Lerp(icon.LocalPosition, place, done < 1f ? (share - done) / (1f - done) : 1f);
                done = share;
            },
            1f,
            seconds);
    }
}
