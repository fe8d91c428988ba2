using Xunit.v3;

// The event bus is one for the whole process.
[assembly: Parallelization(Mode = Xunit.Sdk.ParallelMode.None)]
