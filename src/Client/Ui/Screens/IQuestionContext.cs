namespace Kesh.Client.Ui.Screens;

/// <summary>
/// Context of a window in which the player must decide something before their adventure run continues.
/// </summary>
public interface IQuestionContext
{
    /// <summary>Chooses the first option for the player. Called when the window can't be shown.</summary>
    void Decide();
}
