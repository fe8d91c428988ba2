using Kesh.Engine.Tree;

namespace Kesh.Engine.Demos;

/// <summary>
/// A small scene that shows a part of the engine, with a script that uses it. The same steps run in a window for people
/// to watch, and in tests faster than real time.
/// </summary>
/// <param name="Play">Builds the scene and uses it. Throws an exception if something isn't as it should be.</param>
public sealed record Demo(string Name, Func<ScriptedHand, Task> Play)
{
    public static IReadOnlyList<Demo> All { get; } = [ControlsDemo.Demo, ListsDemo.Demo, MotionDemo.Demo];

    public static Demo? Find(string name) => All.FirstOrDefault(d => d.Name == name);

    /// <summary>Plays the demo. The scene stays when the script is over.</summary>
    public Task Show(Stage stage) => Play(new ScriptedHand(stage));

    /// <summary>
    /// Plays the demo without a window, at 60 frames per second of simulated time, until its script is over.
    /// </summary>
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
