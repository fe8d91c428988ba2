using Kesh.Engine.Tree;

namespace Kesh.Engine.Demos;

/// <summary>
/// A small scene that shows one thing of the engine, with a script that uses it. The same steps run in a window, to
/// look at, and in tests, without one and faster than real time.
/// </summary>
/// <param name="Play">Builds the scene, uses it, and throws when something isn't as it should be.</param>
public sealed record Demo(string Name, Func<ScriptedHand, Task> Play)
{
    public static IReadOnlyList<Demo> All { get; } = [ControlsDemo.Demo, ListsDemo.Demo, MotionDemo.Demo];

    public static Demo? Find(string name) => All.FirstOrDefault(d => d.Name == name);

    /// <summary>Plays in front of somebody: the scene stays when the script is over.</summary>
    public Task Show(Stage stage) => Play(new ScriptedHand(stage));

    /// <summary>Steps the stage at 60 frames a second of simulated time until the script is over.</summary>
    public void Run(Stage stage, double longestSeconds = 120)
    {
        var playing = Show(stage);
        for (var time = 0.0; !playing.IsCompleted; time += 1.0 / 60.0)
        {
            if (time > longestSeconds)
            {
                throw new TimeoutException($"The scene \"{Name}\" isn't over after {longestSeconds} s.");
            }

            stage.Loop.Step(1.0 / 60.0);
        }

        playing.GetAwaiter().GetResult();
    }

    internal static void Expect(bool isTrue, string what)
    {
        if (!isTrue)
        {
            throw new InvalidOperationException($"Expected: {what}");
        }
    }
}
