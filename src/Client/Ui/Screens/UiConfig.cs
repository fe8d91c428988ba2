namespace Kesh.Client.Ui.Screens;

/// <param name="LazyScreenLoading">
/// Whether each screen is built when it first opens, instead of when the scene starts.
/// </param>
public sealed record UiConfig(bool LazyScreenLoading = false);
