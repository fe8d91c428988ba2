using Kesh.Client.Tests.Battle;
using Kesh.Content.Facts;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Measures how often a new player who places cards anywhere wins the tutorial's duels. It should be at least 99 %.
/// </summary>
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
