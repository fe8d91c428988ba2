namespace Kesh.Client.Ui.Screens;

/// <summary>
/// Context of a window in which the player must make a decision. Without it, the adventure run can't continue.
/// </summary>
public interface IQuestionContext
{
    /// <summary>Takes the first choice, because the window can't be shown.</summary>
    void Decide();
}
