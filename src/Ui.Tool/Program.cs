/*
 * Starts either the developers' tools or the game itself. Arguments after "ui" go to UiTool, and
 * other command lines go to the desktop program, which gets FindScene as a callback for resolving
 * scenes.
 */
using Kesh.Engine.Demos;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Ui.Tool;

/// <summary>The game with tools that only developers need.</summary>
internal static class Program
{
    private const string Usage = """
        Tools for developers:
        scene NAME          a scene that tests the engine and operates it before your eyes. NAME can also be
                            a file of assets/screens that you want to try, such as examples/kit
        """;

    private static int Main(string[] arguments)
    {
        if (arguments is ["ui", .. var forTool])
        {
            return UiTool.Run(forTool);
        }

        var code = Desktop.Program.Run(arguments, FindScene);
        // The desktop program has printed its own help by now, so these tools are added below it.
        if (arguments is ["--help"])
        {
            Console.WriteLine();
            Console.WriteLine(Usage);
            Console.WriteLine(UiTool.Usage);
        }

        return code;
    }

    /// <summary>
    /// Null without a problem means that the kind isn't handled here, null with a problem that the
    /// name is unknown. Demos are searched first, so they win over screens of the same name.
    /// </summary>
    private static Action<Stage>? FindScene(string kind, string name, out string? problem)
    {
        problem = null;
        if (kind != "scene")
        {
            return null;
        }

        if (Demo.Find(name) is { } demo)
        {
            return stage => demo.Show(stage).Forget($"#app# The scene \"{name}\"");
        }

        if (UiTool.Find(name) is [var screen, ..])
        {
            return stage => new Node("Screen", stage.Root).Add(new ScreenFollower(screen));
        }

        problem = $"There is no screen \"{name}\", and of scenes only {string.Join(", ", Demo.All.Select(static demo => demo.Name))}";
        return null;
    }
}
