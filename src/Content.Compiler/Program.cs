namespace Kesh.Content.Compiler; internal static class Program { private static int Main() => 0; }
