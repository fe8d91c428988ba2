/*
 * Draws the game's name over the middle of the stage, by a component that Show adds to a new node
 * under the stage's root.
 */
using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;

namespace Kesh.Desktop;

/// <summary>The game's name, for as long as nothing else is there to see.</summary>
internal sealed class OpeningPicture : Component, IDrawn
{
    private TextLayout _name = null!;

    public static void Show(Stage stage) => new Node("Opening", stage.Root).Add(new OpeningPicture());

    protected override void Awake()
    {
        var style = new TextStyle { Font = FontLibrary.Black, AutoSize = true, MaxSize = 400, Outline = 0.06f };
        _name = new TextLayout(Stage.Typesetter) { Style = style };
        _name.SetText("Kesh");
    }

    public void Draw(DrawList list, in DrawScope scope)
    {
        // Worked out at each drawing, so the name follows the stage's size. Margins of 0.2 on both
        // sides and a box of 0.6 fill the width.
        _name.Box = Stage.Size * new Vector2(0.6f, 1f);
        _name.Draw(list, Matrix3x2.CreateTranslation(Stage.Size.X * 0.2f, 0f), scope, new Rgba(255, 210, 63));
    }
}
