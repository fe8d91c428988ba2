using System.Numerics;
using Kesh.Client.Foundation.Debugging;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Shows developers the damage of every single blow, which rises above the attacker. It is the damage before the
/// receiver's protection reduces it. Players see <see cref="DamageNumbers"/> instead.
/// </summary>
public sealed class DamageLabels : Renderer, IUpdated
{
    private const float Unit = 0.01f;

    /// <summary>Time for which a label is visible, in seconds.</summary>
    private const float Life = 1.5f;

    /// <summary>How far a label rises, in world units.</summary>
    private const float Rise = 5f;

    private static readonly Vector2 Box = new(200f, 60f);
    private static readonly TextStyle Style = new()
    {
        Font = FontLibrary.Black, Size = 30f, Outline = 0.15f, IsRich = false, Glides = true, Anchor = TextAnchor.Bottom,
    };

    private static readonly Rgba Own = new(0x5c, 0xe0, 0x5c);
    private static readonly Rgba Foe = new(0xff, 0x50, 0x46);

    /// <summary>The visible labels, the oldest first.</summary>
    private readonly Queue<Label> _labels = [];
    private readonly Stack<TextLayout> _unusedTexts = [];
    private IDisposable? _listening;

    public required Tweaks Tweaks { get; init; }

    private double Now => Stage.Loop.Clock.RealTime;

    public void Update()
    {
        while (_labels.TryPeek(out var oldest) && Now - oldest.Since >= Life)
        {
            _unusedTexts.Push(_labels.Dequeue().Text);
            MarkChanged();
        }

        if (_labels.Count > 0)
        {
            MarkChanged();
        }
    }

    protected override void Awake() => _listening = Streams.Subscribe<BattleUnitDamageInfo>(SyncEvent.BattleUnitDamage, Show);

    protected override void OnDestroy() => _listening?.Dispose();

    protected override void Draw(DrawList list, in DrawScope scope)
    {
        foreach (var label in _labels)
        {
            var share = float.Clamp((float)(Now - label.Since) / Life, 0f, 1f);
            var own = scope;
            own.Alpha *= 1f - share;
            var place = Matrix3x2.CreateTranslation(-Box.X / 2f, 0f)
                * Matrix3x2.CreateScale(Unit)
                * Matrix3x2.CreateTranslation(label.At + new Vector2(0f, Rise * share));
            label.Text.Draw(list, place, own, label.Color);
        }
    }

    private void Show(BattleUnitDamageInfo info)
    {
        if (Tweaks.VisualizeHpInBattle.Value && info.Attacker?.View is UnitView view)
        {
            var text = _unusedTexts.TryPop(out var unused) ? unused : new TextLayout(Stage.Typesetter) { Box = Box, Style = Style };
            text.SetText($"{info.OriginalDamage}");
            _labels.Enqueue(new Label(text, UnitLabels.PlaceOn(view), view.IsOpponent ? Foe : Own, Now));
        }
    }

    /// <param name="Since">Real time at which the label appeared, in seconds.</param>
    private readonly record struct Label(TextLayout Text, Vector2 At, Rgba Color, double Since);
}
