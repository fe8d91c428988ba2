using Xunit.v3;

// All tests of the process share one event bus, so they must run one after the other.
[assembly: Parallelization(Mode = Xunit.Sdk.ParallelMode.None)]
