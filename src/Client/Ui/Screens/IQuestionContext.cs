namespace Kesh.Client.Ui.Screens;

/// <summary>The context of a screen that asks the player for a decision without which a run doesn't go on.</summary>
public interface IQuestionContext
{
    /// <summary>Nobody is there to ask: takes the first choice.</summary>
    void Decide();
}
