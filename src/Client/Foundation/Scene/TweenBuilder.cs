using System.Numerics;
using Kesh.Engine.Tweens;

namespace Kesh.Client.Foundation.Scene;

/// <summary>
/// Describes tweens, which are changes of a value over time. Set the getter and setter once, and use copies with
/// different end values and durations as the steps of a sequence.
/// </summary>
public static class TweenBuilder
{
    public static TweenWrapper<T> Create<T>() => default;

    public static TweenWrapper<T> Getter<T>(this TweenWrapper<T> tween, Func<T> getter) => tween with { Get = getter };

    public static TweenWrapper<T> Setter<T>(this TweenWrapper<T> tween, Action<T> setter) => tween with { Set = setter };

    public static TweenWrapper<T> EndValue<T>(this TweenWrapper<T> tween, T endValue) => tween with { End = endValue };

    public static TweenWrapper<T> Duration<T>(this TweenWrapper<T> tween, float duration) =>
        tween with { Seconds = duration };

    public static Tween Build(this TweenWrapper<float> t) => Tween.To(t.Get, t.Set, t.End, t.Seconds);

    public static Tween Build(this TweenWrapper<int> t) => Tween.To(t.Get, t.Set, t.End, t.Seconds);

    public static Tween Build(this TweenWrapper<Vector2> t) => Tween.To(t.Get, t.Set, t.End, t.Seconds);

    public static Tween Build(this TweenWrapper<Vector3> t) => Tween.To(t.Get, t.Set, t.End, t.Seconds);

    public readonly record struct TweenWrapper<T>(Func<T> Get, Action<T> Set, float Seconds, T End);
}
