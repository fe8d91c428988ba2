using Kesh.Runtime;

namespace Kesh.Client.Ui.Tweens;

/// <summary>Steps that play one after the other, by real time.</summary>
public sealed class Sequence(string name, IReadOnlyList<SequenceItem> items)
{
    private int _playingItem;
    private double _itemStartPlayTime;

    public string Name => name;

    public IReadOnlyList<SequenceItem> Items => items;

    public bool IsPlaying { get; private set; }

    private static double Now => FrameLoop.Current.Clock.RealTime;

    /// <summary>From the first step, also while it plays. Returns the seconds that it takes.</summary>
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

    public void Update()
    {
        if (!IsPlaying)
        {
            return;
        }

        var item = items[_playingItem];
        var elapsed = (float)(Now - _itemStartPlayTime);

        // A step without a length is over at once, not 0/0 of the way.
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
