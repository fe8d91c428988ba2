/*
 * Draws the same moving sprites in two ways inside a real window and prints the time of each and
 * their ratio. The first Draw of Window does all the work: it builds a BareLoop and a Stage, races
 * them with Stopclock, prints the results and exits. Both sides share Pixels, Start and Moved, so
 * that they show equal pictures and differ only in how they store, move and draw the sprites. A
 * change to the sprites of one side has to be made on the other, too, or the ratio means nothing.
 */
using Kesh.Desktop;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;
using Point = System.Numerics.Vector2;

namespace Kesh.Benchmarks.Engine;

/// <summary>
/// Compares how fast the engine's tree and a plain loop over one array draw 25,000 moving sprites from four texture
/// pages. Needs a display.
/// </summary>
internal static class SpriteMeasures
{
    /// <summary>
    /// Must be divisible by PageCount: each page gets 25,000 / 4 = 6,250 sprites, and a remainder
    /// would leave entries without a texture in the array of BareLoop.
    /// </summary>
    private const int Count = 25_000;
    private const int PageCount = 4;
    private const int PageSize = 256;
    private const int SpriteSize = 16;

    public static void Run()
    {
        using var window = new Window();
        window.Run();
    }

    private sealed class Window : Game
    {
        private readonly FrameLoop _loop = new();
        private readonly byte[] _pixel = new byte[4];

        public Window()
        {
            // The manager registers itself with the game, so no reference is kept. With vertical
            // synchronization on, frames would wait for the display and the times would say little
            // about the drawing.
            _ = new GraphicsDeviceManager(this)
            {
                PreferredBackBufferWidth = 562,
                PreferredBackBufferHeight = 1000,
                GraphicsProfile = GraphicsProfile.HiDef,
                SynchronizeWithVerticalRetrace = false,
            };
        }

        protected override void Draw(GameTime gameTime)
        {
            using var bare = new BareLoop(GraphicsDevice);
            using var stage = new Stage(_loop, 562, 1000);
            using var renderer = new DrawListRenderer(GraphicsDevice);
            FillStage(stage);
            // The order matters: the results below are read as index 0 for the bare loop and 1 for
            // the tree.
            Action[] rivals =
            [
                () =>
                {
                    bare.Frame();
                    Finish();
                },
                () =>
                {
                    Frame();
                    Finish();
                },
            ];

            // Measure each frame alone after a warm-up, and use the fastest. Drawing in software keeps all cores busy,
            // so other programs would disturb a long measurement.
            Stopclock.Race(20, rivals);
            // Each rival's minimum is taken on its own, so the two fastest frames may come from
            // different races.
            var races = Enumerable.Range(0, 10).Select(_ => Stopclock.Race(1, rivals)).ToList();
            var (plain, ours) = (races.Min(static r => r[0].Nanoseconds) / 1e6, races.Min(static r => r[1].Nanoseconds) / 1e6);

            // Measure the memory without Finish, because reading a pixel back allocates a little, too.
            var bytes = Stopclock.Race(20, Frame)[0].Bytes;
            Console.WriteLine($"bare SpriteBatch loop: {plain:F2} ms a frame");
            Console.WriteLine($"tree and draw list:    {ours:F2} ms a frame, {bytes:F0} bytes, {renderer.DrawCalls} draw calls");
            Console.WriteLine($"ratio {ours / plain:F2} (at most 1.2 wanted)");
            Exit();

            void Frame()
            {
                // The step comes first, so that the time includes moving the nodes, as
                // BareLoop.Frame moves its sprites, too.
                _loop.Step(1.0 / 60.0);
                renderer.Draw(stage.DrawList);
            }
        }

        protected override void Dispose(bool disposing)
        {
            // Stage and renderer are already gone by now, because they are disposed when Draw
            // returns.
            _loop.Dispose();
            base.Dispose(disposing);
        }

        // Reading a pixel back waits until everything has been drawn.
        private void Finish() => GraphicsDevice.GetBackBufferData(new Rectangle(0, 0, 1, 1), _pixel, 0, 4);
    }

    private static void FillStage(Stage stage)
    {
        for (var i = 0; i < PageCount; i++)
        {
            var page = new TexturePage(PageSize, PageSize);
            page.Write(0, 0, PageSize, PageSize, new PixelArray(Pixels(i)));
            // The sprite shows the 16 by 16 pixels at the texture's origin, the same as the source
            // rectangle in BareLoop. The v coordinate runs from 16 / 256 = 0.0625 at UvMin down to
            // 0 at UvMax.
            var sprite = new Sprite
            {
                Name = "dot",
                Page = page,
                Size = new Point(SpriteSize),
                UvMin = new Point(0f, (float)SpriteSize / PageSize),
                UvMax = new Point((float)SpriteSize / PageSize, 0f),
            };
            for (var j = 0; j < Count / PageCount; j++)
            {
                var node = new Node("dot", stage.Root) { LocalPosition = Start(i, j) };
                // Sprites of one page share an order, so the pages are not mixed when sorted by
                // it.
                node.Add(new SpriteRenderer { Sprite = sprite, Layer = SortingLayer.Units, Order = i });
                node.Add(new Mover());
            }
        }
    }

    /// <summary>
    /// All four bytes of a pixel are equal: 80, 120, 160 and 200 for the pages 0 to 3. Colour equal
    /// to alpha is translucent white in premultiplied form, which BlendState.AlphaBlend expects.
    /// From page 5 on the value would no longer fit into a byte.
    /// </summary>
    private static byte[] Pixels(int page)
    {
        var pixels = new byte[PageSize * PageSize * 4];
        Array.Fill(pixels, (byte)(80 + (40 * page)));
        return pixels;
    }

    /// <summary>
    /// Scatters the sprites without a random generator, so both rivals start alike. Index 1 on page
    /// 0 gives (7919 % 562, 104,729 % 1000) = (51, 729). The product fits into an int up to an
    /// index of about 20,000.
    /// </summary>
    private static Point Start(int page, int index) => new(index * 7919 % 562, ((index * 104_729) + page) % 1000);

    /// <summary>
    /// Moves by one unit per frame whatever time has passed, and returns to 0 once 562 is reached.
    /// </summary>
    private static float Moved(float x) => x < 562f ? x + 1f : 0f;

    private sealed class Mover : Component, IUpdated
    {
        public void Update() => Node.LocalPosition = new Point(Moved(Node.LocalPosition.X), Node.LocalPosition.Y);
    }

    private sealed class BareLoop : IDisposable
    {
        private readonly SpriteBatch _batch;
        private readonly (Texture2D Texture, Vector2 Position)[] _sprites = new (Texture2D, Vector2)[Count];

        public BareLoop(GraphicsDevice device)
        {
            _batch = new SpriteBatch(device);
            for (var i = 0; i < PageCount; i++)
            {
                var texture = new Texture2D(device, PageSize, PageSize);
                texture.SetData(Pixels(i));
                for (var j = 0; j < Count / PageCount; j++)
                {
                    var start = Start(i, j);
                    // Page 1 starts at 1 * 25,000 / 4 = 6,250. Sprites of a page lie next to each
                    // other, and since Deferred keeps the order of the calls, the texture changes
                    // only between pages.
                    _sprites[(i * Count / PageCount) + j] = (texture, new Vector2(start.X, start.Y));
                }
            }
        }

        public void Frame()
        {
            _batch.Begin(SpriteSortMode.Deferred, BlendState.AlphaBlend);
            var source = new Rectangle(0, 0, SpriteSize, SpriteSize);
            // The reference is needed to store the new position in the array; a copy would leave
            // the sprites standing still.
            foreach (ref var sprite in _sprites.AsSpan())
            {
                sprite.Position.X = Moved(sprite.Position.X);
                _batch.Draw(
                    sprite.Texture, sprite.Position, source, Color.White, 0f, new Vector2(SpriteSize / 2f), 1f, SpriteEffects.None, 0f);
            }

            _batch.End();
        }

        public void Dispose() => _batch.Dispose();
    }
}
