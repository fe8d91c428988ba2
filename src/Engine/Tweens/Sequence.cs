namespace Kesh.Engine.Tweens;

/// <summary>A timeline of tweens, pauses and callbacks.</summary>
public sealed class Sequence : Tween
{
    private readonly List<Item> _items = [];
    private float _length;
    private float _lastStart;

    protected override float Length => _length;

    /// <summary>Adds a tween after everything that was added so far.</summary>
    public Sequence Append(Tween tween) => Insert(_length, tween);

    /// <summary>Adds a tween that starts together with the previous item.</summary>
    public Sequence Join(Tween tween) => Insert(_lastStart, tween);

    public Sequence Insert(float time, Tween tween)
    {
        tween.IsPart = true;
        Add(new Item(time, tween, null));
        return this;
    }

    public Sequence AppendInterval(float seconds)
    {
        _lastStart = _length;
        _length += seconds;
        return this;
    }

    public Sequence AppendCallback(Action action)
    {
        Add(new Item(_length, null, action));
        return this;
    }

    protected override void Pass(float from, float to)
    {
        for (var i = 0; i < _items.Count; i++)
        {
            var item = _items[i];
            if (item.Start <= to && (from < item.Start || from < item.End))
            {
                item.Tween?.GoTo(Math.Max(from - item.Start, BeforeStart), item.Local(to));
                item.Callback?.Invoke();
            }
        }
    }

    internal override void Restore()
    {
        for (var i = _items.Count - 1; i >= 0; i--)
        {
            _items[i].Tween?.Restore();
        }
    }

    internal override void End()
    {
        base.End();
        foreach (var item in _items)
        {
            item.Tween?.End();
        }
    }

    private void Add(Item item)
    {
        if (HasStarted)
        {
            throw new InvalidOperationException("The sequence already plays.");
        }

        _lastStart = item.Start;
        _length = Math.Max(_length, item.End);
        var at = _items.FindLastIndex(i => i.Start <= item.Start) + 1;
        _items.Insert(at, item);
    }

    private readonly record struct Item(float Start, Tween? Tween, Action? Callback)
    {
        public float End { get; } = Start + (Tween?.FullLength ?? 0f);

        /// <summary>
        /// Time since the item's start. Once the item has ended, it is exactly the tween's length, without rounding
        /// errors.
        /// </summary>
        public float Local(float time) => time >= End ? Tween!.FullLength : time - Start;
    }
}
