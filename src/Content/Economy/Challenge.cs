/*
 * Describes challenges as data: each entry in a stage refers to a ChallengeTask record and adds
 * its own goal and reward, so several stages can use one task with different numbers.
 */
namespace Kesh.Content.Economy;

/// <summary>A series of stages, each with its own group of tasks.</summary>
[DictionaryTemplate(35, "challenge", "Challenges", "Испытания"), Titled, Localized]
public sealed partial class Challenge : ContentEntity
{
    [Asset(AssetKind.Picture), Required] public string Icon;
    [Required] public List<Stage> Stages;
    public Restrictions Conditions;

    [Titled, Localized]
    public sealed partial class Stage : ContentEntity
    {
        [Required] public Bonus Reward;
        [Required] public List<Task> Tasks;

        [Titled, Localized]
        public sealed partial class Task : ContentEntity
        {
            [Required] public partial ChallengeTask? TaskId { get; }
            /// <summary>
            /// Doesn't decide when the task is finished if the ChallengeTask has IsTrigger set.
            /// </summary>
            [AtLeast(1)] public int Goal;
            [Required] public Bonus Reward;
        }
    }
}
