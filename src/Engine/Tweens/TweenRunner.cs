using System.Runtime.CompilerServices;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Engine.Tweens;

/// <summary>Advances all tweens of a frame loop, in the order in which they were created.</summary>
public sealed class TweenRunner
{
    private static readonly ConditionalWeakTable<FrameLoop, TweenRunner> Runners = [];

    private readonly List<Tween> _tweens = [];
    private readonly FrameClock _clock;

    private TweenRunner(FrameLoop loop)
    {
        _clock = loop.Clock;
        loop.Every(FramePhase.Update, Run);
    }

    /// <summary>The runner for the current thread's frame loop.</summary>
    public static TweenRunner Current => Runners.GetValue(FrameLoop.Current, static loop => new TweenRunner(loop));

    public int Count => _tweens.Count;

    /// <summary>
    /// Ends all tweens and sequences with this target. If <paramref name="complete"/> is true, first sets their end
    /// values; otherwise the values stay as they are.
    /// </summary>
    public void Kill(object target, bool complete = false)
    {
        // Callbacks may start new tweens for the same target. Those stay.
        var count = _tweens.Count;
        for (var i = 0; i < count; i++)
        {
            if (Equals(_tweens[i].Target, target))
            {
                _tweens[i].Kill(complete);
            }
        }
    }

    internal void Add(Tween tween) => _tweens.Add(tween);

    private static bool IsGone(object? target) =>
        target is Node { IsDestroyed: true } or Component { IsDestroyed: true };

    private void Run()
    {
        var count = _tweens.Count;
        for (var i = 0; i < count; i++)
        {
            var tween = _tweens[i];
            if (!tween.IsActive || tween.IsPart)
            {
                continue;
            }

            if (IsGone(tween.Target))
            {
                tween.Kill();
                continue;
            }

            try
            {
                tween.Advance(tween.IsRealTime ? _clock.RealDelta : _clock.Delta);
            }
            catch (Exception error)
            {
                Log.Error("#app# A tween failed and was stopped", error);
                tween.Kill();
            }
        }

        _tweens.RemoveAll(static t => !t.IsActive || t.IsPart);
    }
}
