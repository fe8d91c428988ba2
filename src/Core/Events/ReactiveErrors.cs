using System.Runtime.CompilerServices;
using System.Runtime.ExceptionServices;
using R3;

namespace Kesh.Core.Events;

internal static class ReactiveErrors
{
    /// <summary>
    /// Makes exceptions of event handlers reach the code that delivers the event or sets the value. By default, the
    /// reactive library only prints them.
    /// </summary>
#pragma warning disable CA2255 // The runtime calls this, so that the handler is set before the first subscription.
    [ModuleInitializer]
#pragma warning restore CA2255
    internal static void Rethrow() =>
        ObservableSystem.RegisterUnhandledExceptionHandler(static error => ExceptionDispatchInfo.Throw(error));
}
