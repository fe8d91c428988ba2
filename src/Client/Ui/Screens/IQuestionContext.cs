namespace Kesh.Client.Ui.Screens;

/// <summary>
/// Context of a window that can ask the player a question, for example whether to continue their adventure run.
/// </summary>
public interface IQuestionContext
{
    /// <summary>Chooses the first option for the player. Called when the window can't be shown.</summary>
    void Decide();
}
