using Kesh.Client.Tests.Battle;
using Kesh.Content.Facts;

namespace Kesh.Benchmarks.Balance;

/// <summary>How often a newcomer wins the tutorial's duels who puts his cards anywhere. It should be 99 % at least.</summary>
internal static class LessonMeasures
{
    private const int Duels = 1000;

    public static void Run()
    {
        var (storage, content) = BalanceContent.Load();
        var duels = new ScriptedDuels(storage, content, DB.Load(Path.Combine(AppContext.BaseDirectory, "content", "facts")));
        foreach (var phase in duels.Phases)
        {
            Console.WriteLine($"{phase.TechnicalName,-24}{(double)duels.CountWon(phase, Duels) / Duels,8:P1} of {Duels} won");
        }
    }
}
