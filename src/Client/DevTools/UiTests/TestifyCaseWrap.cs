/*
 * Joins a test to its outcome, in which an error outweighs success, because a run that reaches its
 * end sets `Success` even after failed steps.
 */
namespace Kesh.Client.DevTools.UiTests;

/// <summary>A test and its result.</summary>
public sealed class TestifyCaseWrap
{
    public bool Ignore { get; set; }

    public TestifyCase? Case { get; set; }

    internal string Success { get; set; } = "";

    internal string Error { get; set; } = "";

    internal bool HasError => Error.Length > 0;

    internal bool HasSuccess => Success.Length > 0 && !HasError;

    internal string Log => HasError ? Error : Success;

    internal void Reset() => (Success, Error) = ("", "");
}
