/*
 * Spares callers the null check before running a delegate: a null action is skipped, and a null
 * function gives the default of its result type. The overloads cover up to three arguments, and
 * two more run a whole sequence of actions. Exceptions from a callback reach the caller.
 */
namespace Kesh.Core.Collections;

/// <summary>Calls callbacks that may be null.</summary>
public static class ActionExtensions
{
    public static void SafeInvoke(this Action? callback) => callback?.Invoke();

    public static void SafeInvoke<T>(this Action<T>? callback, T argument) => callback?.Invoke(argument);

    public static void SafeInvoke<T1, T2>(this Action<T1, T2>? callback, T1 first, T2 second) =>
        callback?.Invoke(first, second);

    public static void SafeInvoke<T1, T2, T3>(this Action<T1, T2, T3>? callback, T1 first, T2 second, T3 third) =>
        callback?.Invoke(first, second, third);

    /// <summary>
    /// For an int result, a null callback gives 0, which the caller can't tell from a callback that
    /// returned 0.
    /// </summary>
    public static TResult? SafeInvoke<TResult>(this Func<TResult>? callback) =>
        callback == null ? default : callback();

    public static TResult? SafeInvoke<T, TResult>(this Func<T, TResult>? callback, T argument) =>
        callback == null ? default : callback(argument);

    public static TResult? SafeInvoke<T1, T2, TResult>(this Func<T1, T2, TResult>? callback, T1 first, T2 second) =>
        callback == null ? default : callback(first, second);

    public static TResult? SafeInvoke<T1, T2, T3, TResult>(
        this Func<T1, T2, T3, TResult>? callback, T1 first, T2 second, T3 third) =>
        callback == null ? default : callback(first, second, third);

    public static void SafeInvoke(this IEnumerable<Action?>? callbacks)
    {
        // A null sequence counts as empty, and null elements are skipped. If a callback throws,
        // the later ones don't run.
        foreach (var callback in callbacks ?? [])
        {
            callback?.Invoke();
        }
    }

    public static void SafeInvoke<T>(this IEnumerable<Action<T>?>? callbacks, T argument)
    {
        foreach (var callback in callbacks ?? [])
        {
            callback?.Invoke(argument);
        }
    }
}
