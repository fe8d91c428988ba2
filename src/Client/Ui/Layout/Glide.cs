using System.Numerics;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Layout;

/// <summary>
/// Lets the content of a list's item glide to its new place when the list changes. The item itself is there at once, so
/// that the layout isn't disturbed. Clicks hit the content where it is drawn. If the items become cards or low rows,
/// the old list dissolves behind the new items instead.
/// </summary>
/// <remarks>The element must fill its item, which must be a child of the list.</remarks>
public sealed class Glide : Component, IUpdated
{
    private const float Seconds = 0.3f;

    /// <summary>
    /// Factor by which the proportions of an item may change. An item that changes more has another arrangement inside.
    /// </summary>
    private const float MaxReshaping = 2f;

    /// <summary>Distance from which the content glides to its place.</summary>
    private Vector2 _way;

    /// <summary>
    /// Size from which the content grows; 1 is its new size. Content whose shape changes starts so small that it fits
    /// into its old place, because squashed texts can't be read.
    /// </summary>
    private float _size = 1f;

    /// <summary>Time that is left, in seconds.</summary>
    private float _left;

    /// <summary>Whether the player has already seen the content here since it appeared.</summary>
    private bool _isSeen;

    /// <summary>What the item shows. It may be in another item after the list has changed.</summary>
    public object? Content { get; set; }

    /// <summary>Changes a list, and lets everything glide that the player has already seen in it.</summary>
    public static void Rearrange(UiRect list, Action change)
    {
        var shown = new Dictionary<object, Box>();
        foreach (var glide in FindAll(list))
        {
            if (glide._isSeen)
            {
                shown[glide.Content!] = glide.Node.Rect!.WorldBox;
            }
        }

        change();
        list.RebuildLayoutAround();
        var known = FindAll(list).FindAll(glide => shown.ContainsKey(glide.Content!));
        if (known.Exists(glide => glide.IsReshaped(shown[glide.Content!])))
        {
            list.Node.GetOrAdd<DissolveCover>().Begin();
            known.ForEach(static glide => glide.End());
            return;
        }

        known.ForEach(glide => glide.Begin(shown[glide.Content!]));
    }

    public void Update()
    {
        _isSeen = true;
        if (_left > 0f)
        {
            _left = MathF.Max(0f, _left - Stage.Loop.Clock.Delta);
            Show();
        }
    }

    protected override void OnDisable()
    {
        _isSeen = false;
        End();
    }

    private static List<Glide> FindAll(UiRect list) =>
        [.. list.Node.Children.Select(static item => item.GetInChildren<Glide>()).OfType<Glide>().Where(static glide => glide.Content != null)];

    private bool IsReshaped(Box shown)
    {
        var size = SizeOf(shown);
        return MathF.Max(size.X, size.Y) > MaxReshaping * MathF.Min(size.X, size.Y);
    }

    /// <summary>Returns the size of an earlier place as a share of the item's new size.</summary>
    private Vector2 SizeOf(Box shown) => shown.Size / Vector2.Max(Node.Parent!.Rect!.WorldBox.Size, new Vector2(0.001f));

    private void Begin(Box shown)
    {
        _way = Node.Parent!.ToLocal(shown.Center) - Node.Parent.ToLocal(Node.Parent.Rect!.WorldBox.Center);
        var size = SizeOf(shown);
        _size = MathF.Min(MathF.Min(size.X, size.Y), 1f);
        _left = _way.Length() > 0.5f || _size < 0.995f ? Seconds : 0f;
        Show();
    }

    private void End()
    {
        _left = 0f;
        Show();
    }

    private void Show()
    {
        var share = 1f - Ease.OutQuad.At(1f - (_left / Seconds));
        Node.Rect!.AnchoredPosition = _way * share;
        Node.LocalScale = new Vector2(float.Lerp(1f, _size, share));
    }
}
