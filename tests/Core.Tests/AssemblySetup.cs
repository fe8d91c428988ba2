using Xunit.v3;

// The tests run one after the other because they share the event bus.
[assembly: Parallelization(Mode = Xunit.Sdk.ParallelMode.None)]
