namespace Kesh.Core.Events;

/// <summary>Phases of the game, such as starting and loading, that the profiler measures.</summary>
public enum Process
{
    Undefined,
    AppLoading,
    PhpAuth,
    TolvInit,
    StorageLoading,
    EsrvConnection,
    LanguageChanging,
    AppReloading,
    CoreGameplayLoading,
    BaseSceneLoading,
    Battle,
    Agreement,
    Launching,
}
