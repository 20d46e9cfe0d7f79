import type { PeerConnection, Track } from 'node-datachannel';
import { type Numbering, readVoice, renumber } from './rtp';
import { createVoices, VOICES } from './voices';

export interface ForwarderOptions {
  /** The address at which browsers reach this service. */
  address(): string;
  /** Asked for every packet: whoever loses the right to speak is silent at once. */
  maySpeak(uid: bigint, roomId: bigint): boolean;
  log(line: string): void;
}

/** One person's browser. Every connection has keys of its own, so each packet is encrypted for each listener. */
interface Peer {
  readonly uid: bigint;
  readonly connection: PeerConnection;
  readonly numbering: Numbering;
  readonly voices: readonly Track[];
  /** Kept, for a track that nobody holds hears nothing more. */
  readonly microphone?: Track;
}

interface Section {
  mid: string;
  isMicrophone: boolean;
  numbering: Numbering;
}

const CONNECTIONS_EACH = 4;
const LEVEL_EXTENSION = 'urn:ietf:params:rtp-hdrext:ssrc-audio-level';

function sectionsOf(offer: string): Section[] {
  const parts = offer.split(/^(?=m=)/m).slice(1);
  const sections = parts.map((part): Section => {
    const mid = /^a=mid:([\w-]+)/m.exec(part)?.[1];
    const opus = /^a=rtpmap:(\d+) opus\/48000\/2/im.exec(part)?.[1];
    const level = /^a=extmap:(\d+)\S* urn:ietf:params:rtp-hdrext:ssrc-audio-level/m.exec(part)?.[1];
    if (!mid || !opus || !part.startsWith('m=audio')) throw new Error('an offer holds sections for Opus sound alone');
    return { mid, isMicrophone: /^a=sendonly/m.test(part), numbering: { opus: Number(opus), level: Number(level ?? 0) } };
  });
  if (!sections.length || sections.length > VOICES + 1) throw new Error(`an offer has up to ${VOICES + 1} sections`);
  return sections;
}

/** The browser finds this service, not the other way round: it sends nothing to addresses that an offer names. */
const withoutAddresses = (offer: string) => offer.replace(/^a=(candidate:.*|end-of-candidates)\r?\n/gm, '');

export type AudioForwarder = ReturnType<typeof createAudioForwarder>;

/** Takes each speaker's voice once and passes it on to all others in the room. */
export function createAudioForwarder({ address, maySpeak, log }: ForwarderOptions) {
  const rooms = new Map<bigint, { peers: Set<Peer>; voices: ReturnType<typeof createVoices> }>();

  function roomOf(id: bigint) {
    const room = rooms.get(id) ?? { peers: new Set<Peer>(), voices: createVoices() };
    rooms.set(id, room);
    return room;
  }

  function pass(roomId: bigint, speaker: Peer, received: Buffer) {
    const voice = readVoice(received, speaker.numbering);
    if (!voice || !maySpeak(speaker.uid, roomId)) return;
    const { peers, voices } = roomOf(roomId);
    const carried = voices.carry(speaker, Number(BigInt.asUintN(32, speaker.uid)), voice, performance.now());
    if (!carried) return;
    for (const peer of peers) {
      const track = peer === speaker ? undefined : peer.voices[carried.voice];
      if (track?.isOpen()) track.sendMessageBinary(renumber(carried.packet, peer.numbering));
    }
  }

  function end(peer: Peer, roomId: bigint) {
    const room = rooms.get(roomId);
    if (!room?.peers.delete(peer)) return;
    room.voices.release(peer);
    if (!room.peers.size) rooms.delete(roomId);
    peer.connection.close();
  }

  /** Ends the person's connections to the room, but for the latest ones. */
  function endAll(uid: bigint, roomId: bigint, keep = 0) {
    const all = [...(rooms.get(roomId)?.peers ?? [])].filter((peer) => peer.uid === uid);
    for (const peer of all.slice(0, Math.max(0, all.length - keep))) end(peer, roomId);
  }

  return {
    /** Connects a browser. Returns the answer to its offer. */
    async connect(uid: bigint, roomId: bigint, offer: string): Promise<string> {
      const sections = sectionsOf(offer);
      const { Audio, PeerConnection } = await import('node-datachannel');
      const reachable = address();
      const connection = new PeerConnection(`${uid}`, {
        iceServers: [],
        disableAutoNegotiation: true,
        bindAddress: ['0.0.0.0', '::'].includes(reachable) ? undefined : reachable,
      });
      const voices: Track[] = [];
      let microphone: Track | undefined;
      for (const { mid, isMicrophone, numbering } of sections) {
        const media = new Audio(mid, isMicrophone ? 'RecvOnly' : 'SendOnly');
        media.addAudioCodec(numbering.opus, 'opus', 'minptime=10;useinbandfec=1;usedtx=1');
        if (numbering.level) media.parseSdpLine(`a=extmap:${numbering.level} ${LEVEL_EXTENSION}`);
        const number = voices.length + 1;
        if (!isMicrophone) media.addSSRC(number, 'room', 'room', `voice-${number}`);
        const track = connection.addTrack(media);
        if (isMicrophone) microphone = track;
        else voices.push(track);
      }
      const peer: Peer = { uid, connection, numbering: sections[0]!.numbering, voices, microphone };
      microphone?.onMessage((packet) => pass(roomId, peer, packet));
      // What listeners report about how they hear is read, so that it doesn't pile up.
      for (const voice of voices) voice.onMessage(() => {});
      connection.onStateChange((state) => {
        // It can't come back: the browser has made a new connection by then.
        if (state === 'disconnected' || state === 'failed' || state === 'closed') end(peer, roomId);
      });
      const answer = await new Promise<string>((resolve, reject) => {
        connection.onGatheringStateChange((state) => {
          if (state === 'complete') resolve(connection.localDescription()?.sdp ?? '');
        });
        try {
          connection.setRemoteDescription(withoutAddresses(offer), 'offer');
          connection.setLocalDescription('answer');
        } catch (error) {
          connection.close();
          reject(error);
        }
      });
      // A person may have the room open twice, and connections that broke are noticed late.
      endAll(uid, roomId, CONNECTIONS_EACH - 1);
      roomOf(roomId).peers.add(peer);
      log(`sound: ${uid} joined room ${roomId}`);
      return answer;
    },
    /** Whoever left the room hears nothing more of it. */
    end: (uid: bigint, roomId: bigint) => endAll(uid, roomId),
    close() {
      for (const [roomId, { peers }] of rooms) for (const peer of [...peers]) end(peer, roomId);
    },
  };
}
