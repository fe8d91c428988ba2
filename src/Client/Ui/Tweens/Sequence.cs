using Kesh.Runtime;

namespace Kesh.Client.Ui.Tweens;

/// <summary>Steps that are played one after the other, in real time.</summary>
public sealed class Sequence(string name, IReadOnlyList<SequenceItem> items)
{
    private int _playingItem;
    private double _itemStartPlayTime;

    public string Name => name;

    public IReadOnlyList<SequenceItem> Items => items;

    public bool IsPlaying { get; private set; }

    private static double Now => FrameLoop.Current.Clock.RealTime;

    /// <summary>
    /// Starts with the first step, even if the sequence is already playing. Returns the duration of all steps together,
    /// in seconds.
    /// </summary>
    public float Play()
    {
        if (items.Count == 0)
        {
            return 0f;
        }

        IsPlaying = true;
        Begin(0);
        items[0].Play(0f);
        var sum = 0f;
        foreach (var item in items)
        {
            sum += item.Duration;
        }

        return sum;
    }

    public void Stop() => IsPlaying = false;

    /// <summary>Jumps to the end of the last step if the sequence is playing.</summary>
    public void Finish()
    {
        for (; IsPlaying && _playingItem < items.Count; _playingItem++)
        {
            items[_playingItem].Play(1f);
        }

        Stop();
    }

    public void Update()
    {
        if (!IsPlaying)
        {
            return;
        }

        var item = items[_playingItem];
        var elapsed = (float)(Now - _itemStartPlayTime);

        // A step whose duration is 0 ends in its first update.
        item.Play(elapsed < item.Duration ? elapsed / item.Duration : 1f);
        if (elapsed < item.Duration)
        {
            return;
        }

        if (_playingItem + 1 < items.Count)
        {
            Begin(_playingItem + 1);
        }
        else
        {
            Stop();
        }
    }

    public void FirstLastFrame()
    {
        if (items.Count > 0)
        {
            items[0].Play(0f);
        }
    }

    public void ShowLastFrame()
    {
        if (items.Count > 0)
        {
            items[^1].Play(1f);
        }
    }

    private void Begin(int item)
    {
        _playingItem = item;
        _itemStartPlayTime = Now;
    }
}
