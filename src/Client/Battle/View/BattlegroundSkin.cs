using Kesh.Engine.Art;
using Kesh.Engine.Drawing;

namespace Kesh.Client.Battle.View;

/// <summary>How a battlefield looks: one folder of drawings.</summary>
/// <param name="Folder">Such as "field-hearth".</param>
public sealed record BattlegroundSkin(string Folder)
{
    public string OwnCastle => $"{Folder}/castle-own.skel.json";

    public string FoeCastle => $"{Folder}/castle-foe.skel.json";

    public Sprite Ground(ArtLibrary art) => art.Find($"{Folder}/ground");

    /// <summary>Goes on at both sides of the ground, in wide windows.</summary>
    public Sprite Side(ArtLibrary art) => art.Find($"{Folder}/ground-side");

    /// <summary>Returns the picture around the field in wide windows.</summary>
    public Sprite Scene(ArtLibrary art) => art.Find($"{Folder}/scene");

    /// <summary>Leaves close to the viewer, for the lower corners of a wide window.</summary>
    public Sprite NearLow(ArtLibrary art) => art.Find($"{Folder}/near-low");

    /// <summary>Leaves close to the viewer, for an upper corner of a wide window.</summary>
    public Sprite NearHigh(ArtLibrary art) => art.Find($"{Folder}/near-high");

    /// <summary>Returns the path of a skeleton that moves in the scene.</summary>
    /// <param name="name">"life", "lamps", "crowd-own" or "crowd-foe".</param>
    public string Figures(string name) => $"{Folder}/{name}.skel.json";

    public Sprite Cloth(ArtLibrary art) => art.Find($"{Folder}/cloth");

    /// <summary>Light and dark by turns, round on one's own half and with cut corners on the other.</summary>
    public Sprite Cell(ArtLibrary art, bool isOwn, int row, int col) =>
        art.Find($"{Folder}/cell-{(isOwn ? "own" : "foe")}-{((row + col) % 2 == 0 ? "a" : "b")}");
}
