import type { DataChannel } from 'node-datachannel';
import { type BrowserConnection, connectBrowser } from './browserConnection';
import { createPairs } from './pairs';
import { createPictureStream, packetsOfPicture } from './pictures';
import { readVoice, renumber, type VoicePacket } from './rtp';
import { createVoices } from './voices';

export interface ForwarderOptions {
  /** The address at which browsers reach this service. */
  address(): string;
  mayListen(uid: bigint, roomId: bigint): boolean;
  /** Asked for every packet: whoever loses the right to speak is silent at once. */
  maySpeak(uid: bigint, roomId: bigint): boolean;
  /** Whether people see each other, too. */
  hasPictures?: boolean;
  log(line: string): void;
}

interface Speaker {
  readonly uid: bigint;
  /** Sends on what they say; made with their first word. */
  speak?: ReturnType<typeof createPairs>;
  /** When they last said something */
  spokeAt?: number;
}

/** One person's browser. Every connection has keys of its own, so each packet is encrypted for each listener. */
interface Peer extends Speaker, BrowserConnection {
  /** In calls: for records that travel beside the sound */
  beside?: DataChannel;
  /** When anything last came from there */
  heardAt: number;
  /** What it shows of somebody else */
  readonly pictures: ReturnType<typeof createPictureStream>;
}

/** Whom somebody wants to hear: these alone, or all others. */
interface Choice {
  uids: ReadonlySet<bigint>;
  only: boolean;
}

interface Room {
  peers: Set<Peer>;
  voices: ReturnType<typeof createVoices>;
  /** Of those who don't hear everybody */
  choices: Map<bigint, Choice>;
}

/** A record beside the sound may have so many bytes, and one person's browser send so many of them in a second. */
const LARGEST_RECORD = 8 * 1024;
const RECORDS_A_SECOND = 20;

/** Words are louder than this, in decibels below the loudest sound; a room with people around is not. */
const SAID = 45;
/** Where more people listen, sound travels in longer pieces. */
const CROWD = 100;
/** Browsers send something every second. */
const SILENT_MS = 3500;

/** A person may have the room open twice, and connections that broke are noticed late. */
const CONNECTIONS_EACH = 4;

export type AudioForwarder = ReturnType<typeof createAudioForwarder>;

/** Takes each speaker's voice once and passes it on to all others in the room. */
export function createAudioForwarder({ address, mayListen, maySpeak, hasPictures, log }: ForwarderOptions) {
  const rooms = new Map<bigint, Room>();

  function add(peer: Peer, roomId: bigint) {
    const room = rooms.get(roomId) ?? { peers: new Set<Peer>(), voices: createVoices(), choices: new Map() };
    rooms.set(roomId, room);
    room.peers.add(peer);
  }

  function remove(peer: Peer, roomId: bigint) {
    const room = rooms.get(roomId);
    if (!room?.peers.delete(peer)) return;
    room.voices.release(peer);
    if (!room.peers.size) rooms.delete(roomId);
    peer.close();
  }

  /** Ends the person's connections to the room, but for the latest ones. */
  function end(uid: bigint, roomId: bigint, keep = 0) {
    const all = [...(rooms.get(roomId)?.peers ?? [])].filter((peer) => peer.uid === uid);
    for (const peer of all.slice(0, Math.max(0, all.length - keep))) remove(peer, roomId);
  }

  function hears({ choices }: Room, listener: Peer, speaker: Speaker): boolean {
    const choice = choices.get(listener.uid);
    return !choice || choice.uids.has(speaker.uid) === choice.only;
  }

  /** In calls, who sends nothing isn't counted as there, and hears and sees as little: nobody listens for nothing. */
  const isCounted = ({ heardAt }: Peer): boolean => !hasPictures || heardAt > performance.now() - SILENT_MS;

  function pass(speaker: Peer, roomId: bigint, received: Buffer) {
    if (!rooms.get(roomId)?.peers.has(speaker)) return; // it was still on its way
    const voice = readVoice(received, speaker.numbering);
    if (voice) say(speaker, roomId, voice);
  }

  function say(speaker: Speaker, roomId: bigint, voice: VoicePacket) {
    const listeners = rooms.get(roomId)?.peers.size;
    if (!listeners) return;
    speaker.speak ??= createPairs((joined) => spread(speaker, roomId, joined));
    speaker.speak(voice, listeners > CROWD);
  }

  function spread(speaker: Speaker, roomId: bigint, voice: VoicePacket) {
    const room = rooms.get(roomId);
    if (!room || !maySpeak(speaker.uid, roomId)) return;
    if (voice.quietness < SAID) speaker.spokeAt = performance.now();
    const carried = room.voices.carry(speaker, Number(BigInt.asUintN(32, speaker.uid)), voice, performance.now());
    if (!carried) return;
    for (const peer of room.peers) {
      if (peer === speaker || !hears(room, peer, speaker) || !isCounted(peer)) continue;
      try {
        peer.voices[carried.voice]?.sendMessageBinary(renumber(carried.packet, peer.numbering));
      } catch {
        // Not connected yet, or not any more. To ask first would cost a tenth of the sending.
      }
    }
  }

  /** Passes a record on to who hears its sender, with the sender's name before it. */
  function passBeside(speaker: Speaker, roomId: bigint, record: Uint8Array) {
    const room = rooms.get(roomId);
    if (!room || record.length > LARGEST_RECORD || !maySpeak(speaker.uid, roomId)) return;
    const named = Buffer.alloc(8 + record.length);
    named.writeBigUInt64BE(speaker.uid);
    named.set(record, 8);
    for (const peer of room.peers) {
      if (peer !== speaker && hears(room, peer, speaker) && peer.beside?.isOpen()) peer.beside.sendMessageBinary(named);
    }
  }

  function listenBeside(peer: Peer, roomId: bigint, channel: DataChannel) {
    peer.beside = channel;
    let [second, count] = [0, 0];
    channel.onMessage(
      safely((record) => {
        peer.heardAt = performance.now();
        const now = Math.floor(peer.heardAt / 1000);
        if (now !== second) [second, count] = [now, 0];
        if (typeof record !== 'string' && ++count <= RECORDS_A_SECOND && rooms.get(roomId)?.peers.has(peer))
          passBeside(peer, roomId, Buffer.from(record as ArrayBuffer));
      }),
    );
  }

  /** To the others, where people see each other: that is where two are. */
  function passPicture(filmed: Speaker, roomId: bigint, received: Buffer) {
    if (!hasPictures || !maySpeak(filmed.uid, roomId)) return;
    for (const peer of rooms.get(roomId)?.peers ?? []) {
      if (peer.uid === filmed.uid || !peer.screen?.isOpen() || !isCounted(peer)) continue;
      const picture = peer.pictures.carry(received, peer.vp8, performance.now());
      if (picture) peer.screen.sendMessageBinary(picture);
    }
  }

  function passReport(viewer: Peer, roomId: bigint, received: Buffer) {
    const report = viewer.pictures.reportBack(received);
    if (!report) return;
    for (const peer of rooms.get(roomId)?.peers ?? []) {
      if (peer.uid !== viewer.uid && peer.camera?.isOpen()) peer.camera.sendMessageBinary(report);
    }
  }

  /** The library ends the whole process when what it calls throws. */
  const safely =
    <Told>(hear: (told: Told) => void) =>
    (told: Told) => {
      try {
        hear(told);
      } catch (error) {
        log(`sound: ${error}`);
      }
    };

  return {
    /** Connects a browser. Returns the answer to its offer. */
    async connect(uid: bigint, roomId: bigint, offer: string): Promise<string> {
      const browser = await connectBrowser(offer, address());
      const peer: Peer = { uid, heardAt: 0, pictures: createPictureStream(), ...browser };
      if (!mayListen(uid, roomId)) {
        browser.close();
        throw new Error('left the room meanwhile');
      }
      browser.connection.onDataChannel(safely((channel) => listenBeside(peer, roomId, channel)));
      browser.microphone?.onMessage(
        safely((packet) => {
          peer.heardAt = performance.now();
          pass(peer, roomId, packet);
        }),
      );
      browser.camera?.onMessage(safely((packet) => passPicture(peer, roomId, packet)));
      browser.screen?.onMessage(safely((packet) => passReport(peer, roomId, packet)));
      browser.connection.onStateChange(
        safely((state) => {
          // It can't come back: the browser has made a new connection by then.
          if (state === 'disconnected' || state === 'failed' || state === 'closed') remove(peer, roomId);
        }),
      );
      end(uid, roomId, CONNECTIONS_EACH - 1);
      add(peer, roomId);
      return browser.answer;
    },
    /** Whether anybody is there who hears something. */
    isHeard: (roomId: bigint) => rooms.has(roomId),
    /** Lets somebody be heard who has no browser, such as the world's own singers. */
    speakAs(uid: bigint, roomId: bigint) {
      const speaker: Speaker = { uid };
      let sequence = 0;
      return {
        /** Lets them be seen: a key frame of VP8. */
        show(picture: Uint8Array) {
          const timestamp = Math.round(performance.now() * 90) % 2 ** 32;
          const packets = packetsOfPicture(picture, { ssrc: Number(BigInt.asUintN(32, uid)), sequence, timestamp });
          sequence += packets.length;
          for (const packet of packets) passPicture(speaker, roomId, packet);
        },
        say: (voice: VoicePacket) => say(speaker, roomId, voice),
        tellBeside: (record: Uint8Array) => passBeside(speaker, roomId, record),
        end: () => rooms.get(roomId)?.voices.release(speaker),
      };
    },
    choose(uid: bigint, roomId: bigint, choice: Choice) {
      const choices = rooms.get(roomId)?.choices;
      if (choice.only || choice.uids.size) choices?.set(uid, choice);
      else choices?.delete(uid);
    },
    /** For how many milliseconds somebody has been silent; nothing when they haven't said a word yet. */
    silenceOf(uid: bigint, roomId: bigint): number | undefined {
      const spoke = Math.max(...[...(rooms.get(roomId)?.peers ?? [])].map((peer) => (peer.uid === uid && peer.spokeAt) || 0));
      return spoke > 0 ? performance.now() - spoke : undefined;
    },
    /** Whether the person's browser is connected at this moment. */
    isHere(uid: bigint, roomId: bigint): boolean {
      const latest = performance.now() - SILENT_MS;
      return [...(rooms.get(roomId)?.peers ?? [])].some((peer) => peer.uid === uid && peer.heardAt > latest);
    },
    /** Whoever left the room hears nothing more of it. */
    end(uid: bigint, roomId: bigint) {
      rooms.get(roomId)?.choices.delete(uid);
      end(uid, roomId);
    },
    close() {
      for (const [roomId, { peers }] of rooms) for (const peer of [...peers]) remove(peer, roomId);
    },
  };
}
