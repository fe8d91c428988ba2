using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Tweens;

public sealed class TweenAnimation : BaseTweenAnimation, IUpdated
{
    public List<Sequence> Sequences { get; } = [];

    public override bool IsPlaying
    {
        get
        {
            foreach (var sequence in Sequences)
            {
                if (sequence.IsPlaying)
                {
                    return true;
                }
            }

            return false;
        }
    }

    /// <summary>
    /// Plays all sequences with this name at the same time. Returns the duration of the longest one, in seconds.
    /// </summary>
    public override float PlaySequence(string sequenceName)
    {
        var longest = 0f;
        foreach (var sequence in Sequences)
        {
            if (sequence.Name == sequenceName)
            {
                longest = Math.Max(longest, sequence.Play());
            }
        }

        return longest;
    }

    /// <summary>
    /// Plays all sequences at the same time. Returns the sum of their durations in seconds, not the longest duration as
    /// <see cref="PlaySequence"/> does.
    /// </summary>
    public override float PlayAll()
    {
        var sum = 0f;
        foreach (var sequence in Sequences)
        {
            sum += sequence.Play();
        }

        return sum;
    }

    public override void StopAll()
    {
        foreach (var sequence in Sequences)
        {
            sequence.Stop();
        }
    }

    /// <summary>Jumps to the end of all sequences that are playing.</summary>
    public void FinishAll()
    {
        foreach (var sequence in Sequences)
        {
            sequence.Finish();
        }
    }

    public void Update()
    {
        foreach (var sequence in Sequences)
        {
            sequence.Update();
        }
    }
}
