using Kesh.Client.Battle.View;
using Kesh.Engine.Art;
using Kesh.Engine.Drawing;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Ui.Tool;
using SkiaSharp;

namespace Kesh.Benchmarks.Fight;

/// <summary>
/// Measures how many fighters are at least half hidden behind others when a round has many units. Also saves pictures
/// of crowded moments, in colour and in grey, to be judged by eye. Needs no display.
/// </summary>
internal static class CrowdMeasures
{
    private const int Width = 562;
    private const int Height = 1000;
    private const int FirstRound = 3;
    private const int Matches = 10;
    private const int Pictures = 6;

    /// <summary>Share of a fighter that must be covered for it to count as hidden.</summary>
    private const float Hidden = 0.5f;

    private const double FrameSeconds = 1.0 / 30.0;
    private const int FramesBetween = 20;

    public static void Run()
    {
        var folder = Directory.CreateDirectory(Path.Combine(Path.GetTempPath(), "kesh-crowds")).FullName;
        var (fighters, hidden, covered) = (0, 0, 0.0);
        for (var seed = 1; seed <= Matches; seed++)
        {
            using var match = new Match(seed);
            var mostUnits = 0;
            for (var frame = 0; match.Show.Matches < 2; frame++)
            {
                match.Step(FrameSeconds);
                if (match.RoundOfMatch < FirstRound || match.Show.Fight is not { IsOver: false, Frame: > 30 } || frame % FramesBetween != 0)
                {
                    continue;
                }

                var shares = match.GetCoveredShares();
                fighters += shares.Count;
                hidden += shares.Count(static share => share >= Hidden);
                covered += shares.Sum();
                if (seed <= Pictures && shares.Count > mostUnits && match.Show.Fight.Frame > 150)
                {
                    mostUnits = shares.Count;
                    match.Save(Path.Combine(folder, $"{seed}.png"));
                }
            }
        }

        Console.WriteLine(
            $"{fighters} fighters looked at: {hidden * 100.0 / fighters:F1} % at least half hidden (under 3 wanted), " +
            $"{covered * 100.0 / fighters:F0} % of a fighter covered on average; pictures in {folder}");
    }

    /// <summary>Plays a match and paints it without a window.</summary>
    private sealed class Match : IDisposable
    {
        private readonly FrameLoop _loop = new();
        private readonly Stage _stage;
        private readonly ArtLoader _art;
        private readonly DrawListPainter _painter = new();
        private readonly DrawList _list = new();
        private readonly SKSurface _surface = SKSurface.Create(new SKImageInfo(Width, Height));
        private readonly SKBitmap _pixels = new(new SKImageInfo(Width, Height));

        public Match(int seed)
        {
            _stage = new Stage(_loop, Width, Height);
            _art = new ArtLoader(_stage.Art, _loop.Main, Path.Combine(Path.GetTempPath(), "kesh-art"), 0.75f);
            _stage.Typesetter = new Typesetter(FontLibrary.Packaged, _art.Letters, Typesetter.IconsOf(_stage.Art));
            Show = new Node("Fight", _stage.Root).Add(new FightShow(seed));
            do
            {
                _loop.Step(0);
                Task.Delay(2).Wait();
            }
            while (_art.IsLoading);
        }

        public FightShow Show { get; }

        /// <summary>Number of rounds that the match has had so far.</summary>
        public int RoundOfMatch => Show.Rounds;

        public void Step(double seconds) => _loop.Step(seconds);

        /// <summary>Returns the share of each living fighter's figure that is covered by others.</summary>
        public List<float> GetCoveredShares()
        {
            var views = _stage.Root.GetInChildren<FightView>()!.Units
                .Where(static view => view is { Unit.Hp: > 0, Renderer: not null }).ToList();
            var all = Count(views, views.Count);
            var shares = new List<float>();
            for (var i = 0; i < views.Count; i++)
            {
                var whole = Count([views[i]], 1)[0];
                if (whole > 0)
                {
                    shares.Add(1f - MathF.Min(1f, (float)all[i] / whole));
                }
            }

            return shares;
        }

        /// <summary>Saves a picture of what the window would show, in colour and in grey.</summary>
        public void Save(string path)
        {
            using var surface = SKSurface.Create(new SKImageInfo(Width * 2, Height));
            _painter.Paint(_stage.DrawList, surface.Canvas, Height);
            using var picture = surface.Snapshot(new SKRectI(0, 0, Width, Height));
            using var grey = new SKPaint { ColorFilter = SKColorFilter.CreateHighContrast(true, SKHighContrastConfigInvertStyle.NoInvert, 0f) };
            surface.Canvas.DrawImage(picture, Width, 0, SKSamplingOptions.Default, grey);
            using var both = surface.Snapshot();
            using var data = both.Encode(SKEncodedImageFormat.Png, 90);
            File.WriteAllBytes(path, data.ToArray());
        }

        public void Dispose()
        {
            _pixels.Dispose();
            _surface.Dispose();
            _painter.Dispose();
            _art.Dispose();
            _stage.Dispose();
            _loop.Dispose();
        }

        /// <summary>
        /// Returns how many pixels of each figure remain visible when all are painted. To tell the figures apart, each
        /// is painted in its own colour.
        /// </summary>
        private int[] Count(List<UnitView> views, int count)
        {
            _list.Clear();
            var scope = DrawScope.For(_stage.Camera!.View);
            for (var i = 0; i < count; i++)
            {
                var figure = views[i].Renderer!;
                var (fill, phase, opacity) = (figure.FillColor, figure.FillPhase, figure.Opacity);
                (figure.FillColor, figure.FillPhase, figure.Opacity) = (new Rgba((byte)(((i % 16) * 16) + 8), (byte)(((i / 16) * 16) + 8), 200), 1f, 1f);
                ((IDrawn)figure).Draw(_list, scope);
                (figure.FillColor, figure.FillPhase, figure.Opacity) = (fill, phase, opacity);
            }

            _list.Sort();
            _surface.Canvas.Clear(SKColors.Black);
            _painter.Paint(_list, _surface.Canvas, Height);
            _surface.ReadPixels(_pixels.Info, _pixels.GetPixels(), _pixels.RowBytes, 0, 0);
            var counts = new int[count];
            foreach (var pixel in _pixels.Pixels)
            {
                if (pixel.Blue is > 195 and < 205 && (pixel.Red / 16) + (pixel.Green / 16 * 16) is var i && i < count)
                {
                    counts[i]++;
                }
            }

            return counts;
        }
    }
}
