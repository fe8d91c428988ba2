using System.Runtime.CompilerServices;
using System.Runtime.ExceptionServices;
using R3;

namespace Kesh.Core.Events;

internal static class ReactiveErrors
{
    /// <summary>
    /// Left alone, the reactive library prints a handler's error and goes on. Here an error reaches whoever raised
    /// the event or set the value.
    /// </summary>
#pragma warning disable CA2255 // One rule for the whole process, which nobody must remember to switch on.
    [ModuleInitializer]
#pragma warning restore CA2255
    internal static void Rethrow() =>
        ObservableSystem.RegisterUnhandledExceptionHandler(static error => ExceptionDispatchInfo.Throw(error));
}
