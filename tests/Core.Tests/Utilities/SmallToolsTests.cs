/*
 * Covers small independent helpers: a moving average, a box test on the ground plane, file writing
 * and type lookup. The tests share no state. The file test works in a random temporary folder and
 * removes it at its end.
 */
using System.Numerics;
using Kesh.Core.Events;
using Kesh.Core.Files;
using Kesh.Core.Geometry;
using Kesh.Core.Types;
using R3;

namespace Kesh.Core.Utilities;

public class SmallToolsTests
{
    [Fact]
    public void A_moving_average_forgets_old_samples()
    {
        // The window holds three samples. Until it is full the sum is divided by the samples so
        // far, (3 + 6) / 2 = 4.5; then 3 drops out, leaving (6 + 9 + 12) / 3 = 9.
        var average = new MovingAverage(3);
        var published = new List<float>();
        average.Average.Subscribe(published.Add);
        foreach (var sample in (float[])[3, 6, 9, 12])
        {
            average.ComputeAverage(sample);
        }

        Assert.Equal([3f, 4.5f, 6f, 9f], published);
    }

    /// <summary>
    /// The box reaches 1 from its centre. Turned by 45 degrees its corner reaches about 1.41 along
    /// x, so 1.2 is inside, while (0.9, 0.9) lies about 1.27 out, beyond a side.
    /// </summary>
    [Theory]
    [InlineData(0.5f, 9f, 0.5f, 0f, true)] // the height doesn't matter
    [InlineData(1f, 0f, 0f, 0f, false)] // on the edge
    [InlineData(1.2f, 0f, 0f, 45f, true)]
    [InlineData(0.9f, 0f, 0.9f, 45f, false)]
    public void A_box_contains_a_point_by_its_position_on_the_ground(float x, float y, float z, float degrees, bool inside)
    {
        var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitY, degrees * MathF.PI / 180f);
        Assert.Equal(inside, VectorUtils.ContainsPointByXZ(Vector3.Zero, turn, Vector3.Zero, new(2, 1, 2), new(x, y, z)));
    }

    [Fact]
    public void Files_are_replaced_as_a_whole()
    {
        // The folder "new" doesn't exist yet, so writing has to create it.
        var path = Path.Combine(Path.GetTempPath(), Path.GetRandomFileName(), "new", "file");
        FileUtils.WriteAllBytes(path, new byte[100]);
        // The second content is shorter; leftovers of the first 100 bytes would show in the read
        // below.
        FileUtils.WriteAllBytes(path, writer => writer.Write((short)7));
        using (var file = File.OpenRead(path))
        {
            Assert.Equal([7, 0], FileUtils.ReadFully(file));
        }

        Directory.Delete(Path.GetDirectoryName(Path.GetDirectoryName(path))!, true);
    }

    [Fact]
    public void Type_names_and_generic_arguments_are_found()
    {
        Assert.Equal("SpecialFolder", TypeUtility.GetName(typeof(Environment.SpecialFolder)));
        Assert.Equal(typeof(int), TypeUtility.GetTypeOfRawGeneric(typeof(List<>), typeof(Ints)));
        Assert.Null(TypeUtility.GetTypeOfRawGeneric(typeof(List<>), typeof(string)));
    }

    private sealed class Ints : List<int>;
}
