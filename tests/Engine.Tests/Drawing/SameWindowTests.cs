/*
 * Sets up a window with a background, an icon and several texts, and records what it shows. Each
 * test then disturbs the textures or the size, restores the window and expects the same record.
 * UnwrittenTextures fills each new texture with a different byte and hashes the pixels that are
 * mixed for a quad, so a pixel that was never written changes the record. Look has to run after
 * each change, because pictures load while the loop steps.
 */
using System.Numerics;
using Kesh.Engine.Art;
using Kesh.Engine.Drawing;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Engine.Tests.Drawing;

/// <summary>
/// A window looks the same after an hour as in the first minute, whatever is in the memory of new textures.
/// </summary>
public sealed class SameWindowTests : IDisposable
{
    private static readonly Vector2 Size = new(750, 1334);

    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-same").FullName;
    private readonly FrameLoop _loop = new();
    private readonly UnwrittenTextures _textures = new();
    private readonly Stage _stage;
    private readonly ArtLoader _art;
    private readonly Node _canvas;
    private readonly Node _background;
    private readonly List<string> _first;

    public SameWindowTests()
    {
        // The files must exist before the library is asked for them below.
        Save("icons/coin", 40, 40);
        Save("scenes/meadow", 1300, 650);
        _stage = new Stage(_loop, Size.X, Size.Y) { Art = new ArtLibrary(Path.Combine(_folder, "art")) };
        _art = new ArtLoader(_stage.Art, _loop.Main, Path.Combine(_folder, "kept"), Canvas.ArtScaleIn(_stage));
        // A picture that arrives later changes no node, so the stage has to be told to draw again.
        _art.Changed += _stage.MarkChanged;
        _stage.Typesetter = new Typesetter(FontLibrary.Packaged, _art.Letters, Typesetter.IconsOf(_stage.Art));
        _canvas = UiRect.Create("canvas", _stage.Root).Node.Add(new Canvas()).Node;
        _background = UiRect.Create("background", _canvas).Stretch().Node;
        _background.Add(new Image { Sprite = _stage.Art.Find("scenes/meadow") });
        Place("icon", 200).Add(new Image { Sprite = _stage.Art.Find("icons/coin") });
        var style = new TextStyle { Size = 30, Outline = 0.1f, Shadow = new Vector2(0, -0.1f) };
        Place("resting text", 400).Add(new Label { Text = "Claim <sprite name=coin>46", Style = style });
        // The fraction in the position tests text between whole pixels, as it occurs when a text
        // glides.
        Place("growing text", 600.3f).Add(new Label { Text = "Claim 46", Style = style with { Glides = true } });
        Place("turned text", 800).Add(new Label { Text = "x2", Style = style }).Node.LocalRotation = 10f;
        // This comes last, when everything is in place, and is what the tests compare with.
        _first = Look();
    }

    public void Dispose()
    {
        _stage.Dispose();
        _art.Dispose();
        _loop.Dispose();
        // The folder goes last, after the objects that use its files.
        Directory.Delete(_folder, recursive: true);
    }

    [Fact]
    public void A_window_stays_the_same_after_other_texts_have_filled_the_page_of_letters()
    {
        var generation = _art.Letters.Generation;
        var other = Place("other text", 1000).Add(new Label());
        // Each new size needs its own pictures of the 26 letters, so the page fills up until a new
        // generation begins. Sizes start at 40 to differ from the 30 of the window's own texts.
        for (var size = 40; _art.Letters.Generation == generation; size++)
        {
            other.Style = new TextStyle { Size = size, Outline = 0.2f, Wraps = false };
            other.Text = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
            Look();
        }

        // The additional text would otherwise be part of the comparison.
        other.Node.DestroyNow();
        Assert.Equal(_first, Look());
    }

    [Fact]
    public void A_window_stays_the_same_after_its_background_was_freed()
    {
        _background.ActiveSelf = false;
        // The list must be drawn without the background first, because ReleaseHidden goes by the
        // list to find what is hidden.
        Look();
        _stage.Art.ReleaseHidden(_stage.DrawList);
        _background.ActiveSelf = true;
        Assert.Equal(_first, Look());
    }

    [Fact]
    public void A_window_stays_the_same_after_it_was_smaller_for_a_while()
    {
        Resize(Size / 2f);
        // Shows that the smaller window really looked different, so that the comparison below
        // means something.
        Assert.NotEqual(_first, Look());
        Resize(Size);
        Assert.Equal(_first, Look());
    }

    private void Save(string name, int width, int height)
    {
        var path = Path.Combine(_folder, "art", $"{name}.svg");
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, $"""
            <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 4" preserveAspectRatio="none" width="{width}" height="{height}">
              <rect width="4" height="4" fill="#083"/><circle cx="2" cy="2" r="1" fill="#fd0"/>
            </svg>
            """);
    }

    private Node Place(string name, float y) =>
        UiRect.Create(name, _canvas).Place(At.BottomLeft, new Vector2(300, 60), new Vector2(100, y)).Node;

    private void Resize(Vector2 size)
    {
        _stage.Size = size;
        // The scale is worked out from the stage, so the stage needs its new size first.
        _art.SetScale(Canvas.ArtScaleIn(_stage));
    }

    /// <summary>Returns what the window shows when all pictures are loaded and nothing moves any more.</summary>
    private List<string> Look()
    {
        // The step comes before the question, so that pictures which have just come into view can
        // be requested. If loading doesn't end within two minutes, the test fails.
        Assert.True(SpinWait.SpinUntil(
            () =>
            {
                _loop.Step(0.01);
                return !_art.IsLoading;
            },
            TimeSpan.FromMinutes(2)));
        // Starts at -1 to make at least one step, and repeats until a step draws nothing new. If
        // DrawnCount goes from 5 to 6, for example, another step follows.
        for (var drawn = -1; drawn != _stage.DrawnCount;)
        {
            drawn = _stage.DrawnCount;
            _loop.Step(0.01);
        }

        return _textures.Show(_stage.DrawList);
    }
}
