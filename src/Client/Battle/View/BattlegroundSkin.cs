using Kesh.Engine.Art;
using Kesh.Engine.Drawing;

namespace Kesh.Client.Battle.View;

/// <summary>The look of a battlefield: a folder of pictures.</summary>
/// <param name="Folder">Name of the folder, such as "field-hearth".</param>
public sealed record BattlegroundSkin(string Folder)
{
    public string OwnCastle => $"{Folder}/castle-own.skel.json";

    public string FoeCastle => $"{Folder}/castle-foe.skel.json";

    public Sprite Ground(ArtLibrary art) => art.Find($"{Folder}/ground");

    /// <summary>
    /// Returns the picture that continues the ground on both sides, in windows that are nearly square.
    /// </summary>
    public Sprite Side(ArtLibrary art) => art.Find($"{Folder}/ground-side");

    /// <summary>Returns the picture around the field in wide windows.</summary>
    public Sprite Scene(ArtLibrary art) => art.Find($"{Folder}/scene");

    /// <summary>Returns a picture of leaves close to the viewer, for the lower corners of a wide window.</summary>
    public Sprite NearLow(ArtLibrary art) => art.Find($"{Folder}/near-low");

    /// <summary>Returns a picture of leaves close to the viewer, for an upper corner of a wide window.</summary>
    public Sprite NearHigh(ArtLibrary art) => art.Find($"{Folder}/near-high");

    /// <summary>Returns the path of a skeleton that moves in the scene.</summary>
    /// <param name="name">"life", "lamps", "crowd-own" or "crowd-foe".</param>
    public string Figures(string name) => $"{Folder}/{name}.skel.json";

    public Sprite Cloth(ArtLibrary art) => art.Find($"{Folder}/cloth");

    /// <summary>Returns the shadow that the cloth casts on the scene in wide windows.</summary>
    public Sprite ClothShadow(ArtLibrary art) => art.Find($"{Folder}/cloth-shadow");

    /// <summary>Returns the picture of a stone in the wall beside a castle.</summary>
    public Sprite Wall(ArtLibrary art, bool isOwn) => art.Find($"{Folder}/wall-{(isOwn ? "own" : "foe")}");

    /// <summary>
    /// Returns the picture of a cell. Light and dark cells alternate. The corners are rounded on the player's half and
    /// cut off on the opponent's half.
    /// </summary>
    public Sprite Cell(ArtLibrary art, bool isOwn, int row, int col) =>
        art.Find($"{Folder}/cell-{(isOwn ? "own" : "foe")}-{((row + col) % 2 == 0 ? "a" : "b")}");
}
