using System.Numerics;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Rewards;
using Kesh.Content.Facts;
using Kesh.Core.Chance;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>Base of everything that lets icons burst out of a reward.</summary>
public abstract class EmitterBase(EmitterSettings settings, RewardAnchors anchors, UiSharedPool pool)
{
    protected EmitterSettings Settings => settings;

    protected RewardAnchors Anchors => anchors;

    protected static Vector2 GetScatterPosition(Vector2 middle, RangeFloat range)
    {
        var radius = SharedRandom.Range(range.Start, range.End);
        var (sin, cos) = MathF.SinCos(SharedRandom.Range(0f, MathF.Tau));
        return middle + (new Vector2(cos, sin) * radius);
    }

    protected static Tween Fade(Node icon, float to, float seconds)
    {
        var group = icon.GetOrAdd<AlphaGroup>();
        return Tween.To(() => group.Alpha, alpha => group.Alpha = alpha, to, seconds);
    }

    protected static Tween Move(Node icon, Vector2 to, float seconds) =>
        Tween.To(() => icon.LocalPosition, place => icon.LocalPosition = place, to, seconds);

    /// <summary>
    /// Takes an icon from the pool and puts it at the source. Returns null if rewards can't fly in this scene.
    /// </summary>
    protected Node? GetIcon(Vector2 source, CurrencyType currency)
    {
        if (anchors.Root is not { } root ||
            ResourceManagerExt.LoadResource<Template>(RewardEmitterIcons.Template, nullable: false) is not { } template)
        {
            return null;
        }

        var icon = pool.Get(template);
        icon.SetParent(root.Node, keepWorldPlace: false);
        icon.WorldPosition = source;
        if (RewardEmitterIcons.GetIcon(currency) is { } picture)
        {
            icon.Get<ReferenceView>()!.SetImage(ImageRole.Icon, picture);
        }

        return icon;
    }

    /// <summary>Lets the icon appear and burst out of its source.</summary>
    /// <param name="wait">Time to wait before the icon appears, in seconds.</param>
    protected Sequence BeginSequence(Node icon, float wait)
    {
        var group = icon.GetOrAdd<AlphaGroup>();
        group.Alpha = 0f;
        icon.LocalScale = new Vector2(settings.StartScale);
        var sequence = Tween.Sequence();
        sequence.SetTarget(icon);
        sequence.AppendInterval(wait);
        sequence.AppendCallback(() => group.Alpha = 1f);
        sequence.Append(Tween.To(() => icon.LocalScale.X, scale => icon.LocalScale = new Vector2(scale), 1f, settings.AppearTime));
        sequence.Join(Move(icon, GetScatterPosition(icon.LocalPosition, settings.StartScattering), settings.AppearTime));
        return sequence;
    }

    /// <summary>Fades the icon out and returns it to the pool.</summary>
    protected void EndSequence(Sequence sequence, Node icon)
    {
        sequence.Append(Fade(icon, 0f, Settings.FadeTime));
        sequence.AppendCallback(() => icon.ActiveSelf = false);
    }
}
