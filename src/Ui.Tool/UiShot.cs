using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Tools;
using Kesh.Desktop;
using Kesh.Engine.Art;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;
using SkiaSharp;

namespace Kesh.Ui.Tool;

/// <summary>Draws screens without running the game.</summary>
internal sealed class UiShot : IDisposable
{
    /// <summary>Space around single elements, in pixels, because parts of them may stick out.</summary>
    private const int Margin = 40;

    private static readonly string[] Installers = ["BaseScreenInstaller", "BattleScreenInstaller", "LoaderScreenInstaller"];

    /// <summary>Colour of the game's window where nothing is drawn.</summary>
    public static readonly SKColor Ground = new(24, 22, 37);

    /// <summary>Time for which animations run before the picture is taken, in seconds.</summary>
    private const double Seconds = 2;

    private readonly FrameLoop _loop = new();
    private readonly Stage _stage;
    private readonly ArtLoader _art;
    private readonly ScreenPreview _preview;
    private readonly DrawListPainter _painter = new();

    public UiShot(int width, int height, string language)
    {
        _stage = new Stage(_loop, width, height);
        var cache = Path.Combine(Path.GetTempPath(), "kesh-art");
        _art = new ArtLoader(_stage.Art, _loop.Main, cache, Canvas.ArtScaleIn(_stage));
        _stage.Typesetter = new Typesetter(FontLibrary.Packaged, _art.Letters, Typesetter.IconsOf(_stage.Art));
        _preview = new ScreenPreview(_stage, new ScreenFiles(), RealGame.ContentFolder, language);
    }

    /// <summary>
    /// Returns the files that a window consists of. The name is one of <see cref="ScreenType"/>. If there is no such
    /// window, the result is empty.
    /// </summary>
    public IReadOnlyList<string> FindScreen(string name) => Enum.TryParse(name, ignoreCase: true, out ScreenType type)
        ? [.. Installers.SelectMany(installer => _preview.Templates.GetInstaller(installer).Screens)
            .Where(row => row.Screen == type).SelectMany(row => row.Elements).Select(template => template.Name).Distinct()]
        : [];

    /// <param name="files">Paths of the screens' files below assets/screens, without the extension.</param>
    /// <param name="state">Name of a state, * for each state in the file, or - for none.</param>
    /// <param name="picture">
    /// Path of the PNG file. The pictures of several files or states are put side by side.
    /// </param>
    public void Save(IReadOnlyList<string> files, string state, string picture)
    {
        using var sheet = new PictureSheet();
        foreach (var file in files)
        {
            var view = _preview.Show(file);
            IEnumerable<StateRole?> states = state switch
            {
                "" or "-" => [null],
                "*" => view is { States.Count: > 0 } ? [.. view.States.Select(s => (StateRole?)s.Role)] : [null],
                _ => [Enum.Parse<StateRole>(state)],
            };
            foreach (var role in states)
            {
                sheet.Add($"{file} {role}", Take(file, role));
            }
        }

        sheet.Save(picture);
    }

    public void Dispose()
    {
        _preview.Dispose();
        _painter.Dispose();
        _art.Dispose();
        _stage.Dispose();
        _loop.Dispose();
    }

    private SKImage Take(string file, StateRole? state)
    {
        _preview.Show(file, state);
        for (var time = 0.0; time < Seconds; time += 1.0 / 60.0)
        {
            _loop.Step(1.0 / 60.0);
        }

        while (_art.IsLoading)
        {
            Task.Delay(2).Wait();
            _loop.Step(0);
        }

        _stage.MarkChanged();
        _loop.Step(0);
        var (width, height) = ((int)_stage.Size.X, (int)_stage.Size.Y);
        using var surface = SKSurface.Create(new SKImageInfo(width, height));
        surface.Canvas.Clear(Ground);
        _painter.Paint(_stage.DrawList, surface.Canvas, height);
        ClickMap.Draw(_stage, surface.Canvas, isPreview: true);
        return surface.Snapshot(PartWith(_preview.Canvas.Children[0], width, height));
    }

    /// <summary>
    /// Returns the part of the picture to save: the element with a margin around it. If the element is outside the
    /// window, the whole window is saved.
    /// </summary>
    private static SKRectI PartWith(Node shown, int width, int height)
    {
        var box = shown.Rect!.WorldBox;
        var part = new SKRectI(
            (int)box.Min.X - Margin, height - (int)box.Max.Y - Margin, (int)box.Max.X + Margin, height - (int)box.Min.Y + Margin);
        return part.IntersectsWith(new SKRectI(0, 0, width, height))
            ? SKRectI.Intersect(part, new SKRectI(0, 0, width, height))
            : new SKRectI(0, 0, width, height);
    }
}
