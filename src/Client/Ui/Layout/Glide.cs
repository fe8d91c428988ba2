using System.Numerics;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Layout;

/// <summary>
/// Lets the content of a list's item glide to its new place when the list changes. The item itself is there at once, so
/// that the layout isn't disturbed. Clicks hit the content where it is drawn.
/// </summary>
/// <remarks>The element must fill its item, which must be a child of the list.</remarks>
public sealed class Glide : Component, IUpdated
{
    private const float Seconds = 0.3f;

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

    /// <summary>Whether the content is still on its way to its place.</summary>
    public bool IsMoving => _left > 0f;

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
        foreach (var glide in FindAll(list))
        {
            if (shown.TryGetValue(glide.Content!, out var place))
            {
                glide.Begin(place);
            }
        }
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

    private void Begin(Box shown)
    {
        _way = Node.Parent!.ToLocal(shown.Center) - Node.Parent.ToLocal(Node.Parent.Rect!.WorldBox.Center);
        var size = shown.Size / Vector2.Max(Node.Parent.Rect.WorldBox.Size, new Vector2(0.001f));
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
