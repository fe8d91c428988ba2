using Kesh.Client.Tests.Battle;
using Kesh.Content.Facts;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Measures how often a new player who places cards in random cells wins all rounds of the tutorial's duels. They
/// should do so in at least 99 % of these duels.
/// </summary>
internal static class LessonMeasures
{
    private const int Duels = 1000;

    public static void Run()
    {
        var (storage, content) = BalanceContent.Load();
        var duels = new ScriptedDuels(storage, content, DB.Load(DB.PackedFolder));
        foreach (var phase in duels.Phases)
        {
            Console.WriteLine($"{phase.TechnicalName,-24}{(double)duels.CountWon(phase, Duels) / Duels,8:P1} of {Duels} won");
        }
    }
}
