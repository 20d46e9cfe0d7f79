import { Audio, PeerConnection } from 'node-datachannel';

const OPUS = 111;
const COMFORT_NOISE = 13;
const SSRC = 5;
/** Two packets of one number count as one: those without a word have numbers far from those with words. */
const FIRST_SILENT = 0x8000;
/** How Opus says that a packet holds one frame, and where the packets of the service do. */
const ONE_FRAME = 0x78;
const SOUND_AT = 24;

/**
 * Stands for a browser in a room, in tests and benches: hears one voice, and speaks with packets made up here. `hear` is
 * told the number of each packet that arrives, or of the first piece in it.
 */
export async function openPeer(connect: (offer: string) => Promise<string>, hear?: (sequence: number) => void) {
  const connection = new PeerConnection('test', { iceServers: [], bindAddress: '127.0.0.1', disableAutoNegotiation: true });
  const microphone = new Audio('0', 'SendOnly');
  microphone.addAudioCodec(OPUS, 'opus');
  microphone.addSSRC(SSRC, 'test', 'test', 'test');
  const voice = new Audio('1', 'RecvOnly');
  voice.addAudioCodec(OPUS, 'opus');
  const [sending, receiving] = [connection.addTrack(microphone), connection.addTrack(voice)];
  let silent = FIRST_SILENT;
  const peer = {
    /** Pieces of 20 ms */
    heard: 0,
    say(sequence: number) {
      const packet = Buffer.alloc(92, ONE_FRAME);
      packet.writeUInt16BE((0x80 << 8) | OPUS, 0);
      packet.writeUInt16BE(sequence & 0xffff, 2);
      packet.writeUInt32BE((sequence * 960) >>> 0, 4);
      packet.writeUInt32BE(SSRC, 8);
      packet.writeUInt32BE(sequence, 13);
      sending.sendMessageBinary(packet);
    },
    /** Sends something without a word in it, as browsers do all the time. */
    beThere() {
      const packet = Buffer.alloc(92);
      packet.writeUInt16BE((0x80 << 8) | COMFORT_NOISE, 0);
      packet.writeUInt16BE(silent++ & 0xffff, 2);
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
    hear?.(packet.readUInt32BE(SOUND_AT + 1));
  });
  const offer = await new Promise<string>((resolve) => {
    connection.onGatheringStateChange((state) => {
      if (state === 'complete') resolve(connection.localDescription()?.sdp ?? '');
    });
    connection.setLocalDescription('offer');
  });
  const opened = new Promise<void>((resolve) => sending.onOpen(resolve));
  connection.setRemoteDescription(await connect(offer), 'answer');
  await opened;
  return peer;
}
