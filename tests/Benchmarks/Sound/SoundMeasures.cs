using Kesh.Client.Battle.View;
using Kesh.Engine.Audio;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Benchmarks.Sound;

/// <summary>
/// Records the sounds of one match. The match is the same in every run, so that two versions of the sounds can be
/// compared. Needs no display and no sound device.
/// </summary>
internal static class SoundMeasures
{
    private const string File = "fight.wav";

    public static void Run()
    {
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 1600, 900);
        foreach (var name in SoundRecipe.NamesOfAll())
        {
            while (!stage.Audio.Clips.Get(name).IsReady)
            {
                Task.Delay(5).Wait();
            }
        }

        stage.Audio.Output = new RecordingOutput(stage.Audio, new SilentOutput(() => loop.Clock.RealTime), File);
        var show = new Node("Fight", stage.Root).Add(new FightShow(seed: 3));
        while (show.Matches < 2)
        {
            loop.Step(1.0 / 60.0);
        }

        Console.WriteLine($"{Path.GetFullPath(File)} has the match, and the file beside it a list of its sounds.");
    }
}
