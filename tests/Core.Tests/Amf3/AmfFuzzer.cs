/*
 * Run builds one valid message, then passes it to Damage once per round and gives the result to
 * the decoder. Each round starts again from the undamaged message, so changes do not add up, and
 * the same seed repeats the same inputs. A round fails through an assertion or through an
 * exception that escapes from decoding, dumping, converting or encoding.
 */
namespace Kesh.Core.Amf3;

/// <summary>
/// Changes a valid message at random and decodes it. If this succeeds, the result must be usable, and it must be
/// possible to encode it again.
/// </summary>
internal static class AmfFuzzer
{
    public static void Run(int seed, int rounds)
    {
        var random = new Random(seed);
        var message = Message();
        for (var round = 0; round < rounds; round++)
        {
            var bytes = Damage(random, message);
            var value = new Amf();
            var used = value.Decode(bytes);
            Assert.InRange(used, -1, bytes.Length);
            // A negative count is the decoder's refusal, which is a valid outcome for damaged
            // bytes.
            if (used < 0)
            {
                continue;
            }

            value.Dump();
            value.ToMixArray();
            // Two encodings are compared, not the damaged bytes, because the decoder may have used
            // only a part of those.
            var first = value.Encode();
            Assert.Equal(first, Amf.Decode(first).Encode());
        }
    }

    private static byte[] Message()
    {
        var value = new Amf { ["sq"] = "fightFinish;7", ["tms"] = 1.7e9, ["data"] = new Amf { ["bonusLog"] = new Amf() } };
        value["data"]["bonusLog"]["0"] = new Amf { ["choice"] = "money", ["money"] = 100, ["moneyType"] = "gold" };
        value["ev"] = Amf.Parse(new[] { new Amf { ["ec"] = "userInfo", ["data"] = new Amf { ["rating"] = -40000 } } });
        return value.Encode();
    }

    private static byte[] Damage(Random random, byte[] message)
    {
        var bytes = message.ToList();
        for (var i = random.Next(1, 6); i > 0; i--)
        {
            var at = random.Next(bytes.Count);
            switch (random.Next(5))
            {
                case 0:
                    bytes[at] = (byte)random.Next(256);
                    break;
                case 1:
                    bytes[at] = (byte)random.Next(14);
                    break;
                case 2:
                    // The upper bound of Next is exclusive: with 10 bytes and at = 7, one to three
                    // bytes go. With at = 0, the whole list can go.
                    bytes.RemoveRange(at, random.Next(1, bytes.Count - at + 1));
                    break;
                case 3:
                    bytes.InsertRange(at, message.Take(random.Next(message.Length)));
                    break;
                default:
                    bytes.InsertRange(at, [9, (byte)random.Next(40), (byte)random.Next(2)]);
                    break;
            }

            // An empty list has no valid position, so a further pass would throw here instead of
            // testing the decoder.
            if (bytes.Count == 0)
            {
                return [];
            }
        }

        return [.. bytes];
    }
}
