using System.Runtime.CompilerServices;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Engine.Tweens;

/// <summary>Moves all tweens of one frame loop, in the order in which they were made.</summary>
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

    /// <summary>The runner of this thread's frame loop.</summary>
    public static TweenRunner Current => Runners.GetValue(FrameLoop.Current, static loop => new TweenRunner(loop));

    public int Count => _tweens.Count;

    /// <summary>Ends all tweens of a target, where they are or at their goals.</summary>
    public void Kill(object target, bool complete = false)
    {
        // Completing may start new tweens of the same target: those stay.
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
