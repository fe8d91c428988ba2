using Kesh.Core.Text;
using Kesh.Engine.Text;
using SkiaSharp;

namespace Kesh.Client.Tests.Meta.Features;

public sealed class PlayerNameTests
{
    /// <summary>
    /// The fonts can also draw signs that names may not contain, such as "&lt;". But all of their ordinary letters must
    /// be allowed.
    /// </summary>
    [Theory]
    [InlineData(FontLibrary.Regular)]
    [InlineData(FontLibrary.Bold)]
    [InlineData(FontLibrary.Black)]
    public void Names_may_contain_all_letters_that_the_fonts_can_draw_but_nothing_that_they_cant(string font)
    {
        using var typeface = SKTypeface.FromFile(Path.Combine(System.AppContext.BaseDirectory, "fonts", $"{font}.ttf"));
        using var drawn = new SKFont(typeface);
        var signs = Enumerable.Range(1, char.MaxValue).Select(static sign => (char)sign).ToList();
        Assert.DoesNotContain(signs, sign => PlayerName.IsSign(sign) && !drawn.ContainsGlyph(sign));
        Assert.DoesNotContain(signs, sign =>
            sign < '\u2000' && (char.IsUpper(sign) || char.IsLower(sign) || char.IsDigit(sign))
            && drawn.ContainsGlyph(sign) && !PlayerName.IsSign(sign));
        Assert.DoesNotContain(signs, static sign => PlayerName.IsSign(sign) && (char.IsControl(sign) || char.IsSurrogate(sign) || sign is '<' or '>'));
    }

    /// <summary>
    /// A game checks the names of bots that it receives from other games by the same rules as those of players.
    /// </summary>
    [Fact]
    public void The_names_of_bots_follow_the_rules_for_players_names()
    {
        foreach (var (_, names) in Kesh.Server.Accounts.ServerContent.LoadBotNames(Path.Combine(System.AppContext.BaseDirectory, "content")))
        {
            Assert.NotEmpty(names);
            Assert.All(names, static name => Assert.Equal(name, PlayerName.Fit(name)));
        }
    }
}
