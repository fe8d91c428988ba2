namespace Kesh.Client.Battle.View;

/// <summary>Why a cell is coloured.</summary>
public enum HighlightType
{
    Hero,
    Buff,
    Hint,
}
