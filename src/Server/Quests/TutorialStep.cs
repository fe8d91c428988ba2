using Kesh.Content.Economy;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Server.Quests;

/// <summary>A dialog of the tutorial has opened, or a tutorial battle has ended.</summary>
/// <param name="Name">Name that the game reports: the phase's name, then the dialog's name or "battleFinish".</param>
internal sealed record TutorialStep(string Name) : IDeed
{
    public int Advance(TargetQuests target, int value) => target.Data is StructTutorial { Step.Length: > 0 } asked && asked.Step == Name ? 1 : value;
}
