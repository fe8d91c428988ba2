/*
 * Checks how newly drawn letters get from a GlyphAtlas to its texture. Write draws one sentence in
 * a range of sizes, which puts the missing letters on the atlas page, and UnwrittenTextures then
 * takes the copies that are waiting there. The second test does both at once on two threads.
 */
using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tests.Drawing;
using Kesh.Engine.Text;

namespace Kesh.Engine.Tests.Text;

public class GlyphAtlasTests
{
    private readonly GlyphAtlas _atlas = new(new PageSpace(2048, 1024).Take(2000, 1000));
    private readonly UnwrittenTextures _textures = new();

    [Fact]
    public void All_new_letters_of_a_frame_are_copied_to_the_texture_together()
    {
        // The first copy is the white corner of the page.
        Write(_atlas, 10, 20);
        Assert.Equal(2, _textures.Take(_atlas.Page));
        // Size 20 is on the page already. Sizes 21 to 30 are new and must share one copy.
        Write(_atlas, 20, 30);
        Assert.Equal(1, _textures.Take(_atlas.Page));
        Write(_atlas, 20, 30);
        Assert.Equal(0, _textures.Take(_atlas.Page));
    }

    [Fact]
    public async Task Letters_are_complete_even_if_their_texture_is_filled_while_they_are_drawn()
    {
        // Drawn without interruption, as the picture to compare with.
        var expected = _textures.Show(Write(_atlas, 10, 40));
        for (var i = 0; i < 8; i++)
        {
            // A new atlas is needed in each round, because letters that are on a page aren't drawn
            // again. Several rounds give the two threads more chances to meet at a bad moment.
            var other = new GlyphAtlas(new PageSpace(2048, 1024).Take(2000, 1000));
            var writing = Task.Run(() => Write(other, 10, 40), TestContext.Current.CancellationToken);
            while (!writing.IsCompleted)
            {
                // Takes copies while the other thread may be in the middle of a letter.
                _textures.Take(other.Page);
            }

            Assert.Equal(expected, _textures.Show(await writing));
        }
    }

    /// <summary>Draws a text in several sizes.</summary>
    private static DrawList Write(GlyphAtlas atlas, int smallest, int largest)
    {
        var list = new DrawList();
        for (var size = smallest; size <= largest; size++)
        {
            var layout = new TextLayout(new Typesetter(FontLibrary.Packaged, atlas, static _ => null))
            {
                Style = new TextStyle { Size = size, Outline = 0.1f }, Box = new Vector2(2000, 100),
            };
            layout.SetText("The quick brown fox 0123456789");
            layout.Draw(list, Matrix3x2.Identity, DrawScope.For(Matrix3x2.Identity), Rgba.White);
        }

        return list;
    }
}
