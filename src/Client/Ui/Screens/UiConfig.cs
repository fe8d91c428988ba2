namespace Kesh.Client.Ui.Screens;

/// <param name="LazyScreenLoading">Builds each screen when it is first opened instead of all when the scene starts.</param>
public sealed record UiConfig(bool LazyScreenLoading = false);
