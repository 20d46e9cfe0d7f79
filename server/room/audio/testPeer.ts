import { Audio, PeerConnection } from 'node-datachannel';

const OPUS = 111;
const SSRC = 5;
/** How Opus says that a packet holds one frame, and where the packets of the service do. */
const ONE_FRAME = 0x78;
const SOUND_AT = 24;

/** Stands for a browser in tests and benches: hears one voice, and speaks with packets made up here. */
export async function openPeer(connect: (offer: string) => Promise<string>) {
  const connection = new PeerConnection('test', { iceServers: [], bindAddress: '127.0.0.1', disableAutoNegotiation: true });
  const microphone = new Audio('0', 'SendOnly');
  microphone.addAudioCodec(OPUS, 'opus');
  microphone.addSSRC(SSRC, 'test', 'test', 'test');
  const voice = new Audio('1', 'RecvOnly');
  voice.addAudioCodec(OPUS, 'opus');
  const beside = connection.createDataChannel('beside');
  const [sending, receiving] = [connection.addTrack(microphone), connection.addTrack(voice)];
  const peer = {
    /** Pieces of 20 ms */
    heard: 0,
    /** What others sent beside their sound, and who */
    records: [] as { uid: bigint; text: string }[],
    send: (text: string) => beside.sendMessageBinary(Buffer.from(text)),
    say(sequence: number) {
      const packet = Buffer.alloc(92, ONE_FRAME);
      packet.writeUInt16BE((0x80 << 8) | OPUS, 0);
      packet.writeUInt16BE(sequence & 0xffff, 2);
      packet.writeUInt32BE((sequence * 960) >>> 0, 4);
      packet.writeUInt32BE(SSRC, 8);
      sending.sendMessageBinary(packet);
    },
    close() {
      receiving.close();
      connection.close();
    },
  };
  receiving.onMessage((packet) => {
    peer.heard += packet[SOUND_AT]! & 3 ? 2 : 1;
  });
  beside.onMessage((message) => {
    const record = Buffer.from(message as ArrayBuffer);
    peer.records.push({ uid: record.readBigUInt64BE(), text: record.toString('utf8', 8) });
  });
  const offer = await new Promise<string>((resolve) => {
    connection.onGatheringStateChange((state) => {
      if (state === 'complete') resolve(connection.localDescription()?.sdp ?? '');
    });
    connection.setLocalDescription('offer');
  });
  const opened = [sending, beside].map((channel) => new Promise<void>((resolve) => channel.onOpen(resolve)));
  connection.setRemoteDescription(await connect(offer), 'answer');
  await Promise.all(opened);
  return peer;
}
