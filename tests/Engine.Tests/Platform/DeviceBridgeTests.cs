/*
 * Checks the bridge between game and device: calls are recorded with their arguments, messages
 * reach components by object and method name during a frame, and the answers to calls can be
 * replaced. Nothing is delivered at the moment of sending, so tests look before and after a frame.
 */
namespace Engine.Tests.Platform;

public sealed class DeviceBridgeTests : RuntimeTest
{
    [Fact]
    public void A_payment_is_recorded_and_its_result_arrives_in_the_next_frame()
    {
        Receiver receiver = new SceneObject("(ulvosdk_callback)").AddComponent<Receiver>();
        var bridge = (DeviceStandIn)Runtime.Bridge;
        bridge.Call(bridge.Activity!, "pay", "{\"price\":6}", 7, null);
        Assert.Equal(0, receiver.Paid);
        DeviceCall call = Assert.Single(bridge.Calls);
        Assert.Equal(("activity", "pay"), (call.Target, call.Method));
        Assert.Equal(["{\"price\":6}", 7, null], call.Arguments);
        Frames(1);
        Assert.Equal(1, receiver.Paid);
    }

    [Fact]
    public void A_message_of_another_thread_waits_for_the_frame_and_an_unknown_receiver_is_logged()
    {
        Receiver receiver = new SceneObject("receiver").AddComponent<Receiver>();
        var sender = new Thread(() =>
        {
            Runtime.Bridge.Send("receiver", "Tell", "hello");
            Runtime.Bridge.Send("receiver", "Sing");
            Runtime.Bridge.Send("nobody", "Tell");
        });
        sender.Start();
        // Once the thread has ended all three messages are waiting, so the check below proves that
        // sending alone delivers nothing.
        sender.Join();
        Assert.Equal("", receiver.Heard);
        // One entry is for the method "Sing", which the receiver lacks, the other for the object
        // "nobody".
        Assert.Equal(2, Logged(() => Frames(1)).Count);
        Assert.Equal("hello", receiver.Heard);
    }

    [Fact]
    public void Answers_can_be_changed_and_may_fail()
    {
        var bridge = (DeviceStandIn)Runtime.Bridge;
        DeviceHandle utility = bridge.Class("com.android.vexa.tool.DeviceUtil");
        Assert.Equal(false, bridge.CallStatic(utility, "isEmulator"));
        // Replaces the default answer of false; what it throws must reach the caller.
        bridge.Answer(utility.Name, "isEmulator", _ => throw new InvalidOperationException("no answer"));
        Assert.Throws<InvalidOperationException>(() => bridge.CallStatic(utility, "isEmulator"));
        Assert.Equal(
            "none", bridge.CallStatic(bridge.Class("com.android.vexa.tool.ManifestUtil"), "getString", bridge.Activity, "key", "none"));
    }

    /// <summary>
    /// Messages find these methods by name, so renaming one breaks delivery without a compile
    /// error.
    /// </summary>
    private sealed class Receiver : Component
    {
        public int Paid { get; private set; }

        public string Heard { get; private set; } = "";

        public void OnPaySuc() => Paid++;

        public void Tell(string text) => Heard = text;
    }
}
