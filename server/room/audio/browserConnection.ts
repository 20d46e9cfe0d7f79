import type { PeerConnection, Track } from 'node-datachannel';
import { PICTURE_SSRC } from './pictures';
import { findPort } from './ports';
import type { Numbering } from './rtp';
import { VOICES } from './voices';

export interface BrowserConnection {
  readonly connection: PeerConnection;
  readonly numbering: Numbering;
  /** What the browser plays, one voice each. */
  readonly voices: readonly Track[];
  /** To be kept, for a track that nobody holds hears nothing more. */
  readonly microphone?: Track;
  /** What the browser films, and what it shows: in calls. */
  readonly camera?: Track;
  readonly screen?: Track;
  /** The browser's number for pictures */
  readonly vp8: number;
  readonly answer: string;
  close(): void;
}

/** What a section of an offer is for, and how many of its kind there can be. */
const most = { microphone: 1, voice: VOICES, camera: 1, screen: 1 };

interface Section {
  mid: string;
  kind: keyof typeof most;
  /** The browser's number for Opus sound, or for VP8 pictures */
  codec: number;
  /** The browser's number for how loud a sound is */
  level: number;
}

const LEVEL_EXTENSION = 'urn:ietf:params:rtp-hdrext:ssrc-audio-level';
/** Pictures begin with so many kilobits per second, and then follow what the way carries. */
const FIRST_PICTURES = 'x-google-start-bitrate=600';

function sectionsOf(offer: string): Section[] {
  const parts = offer
    .split(/^(?=m=)/m)
    .slice(1)
    .filter((part) => !part.startsWith('m=application')); // what is said beside the sound needs no choice of codecs
  const sections = parts.map((part): Section => {
    const isSound = part.startsWith('m=audio');
    const isOwn = /^a=sendonly/m.test(part);
    const mid = /^a=mid:([\w-]+)/m.exec(part)?.[1];
    const codec = (isSound ? /^a=rtpmap:(\d+) opus\/48000\/2/im : /^a=rtpmap:(\d+) VP8\/90000/im).exec(part)?.[1];
    const level = /^a=extmap:(\d+)\S* urn:ietf:params:rtp-hdrext:ssrc-audio-level/m.exec(part)?.[1];
    if (!mid || !codec) throw new Error('an offer holds sections for Opus sound and VP8 pictures alone');
    const kind = isSound ? (isOwn ? 'microphone' : 'voice') : isOwn ? 'camera' : 'screen';
    return { mid, kind, codec: Number(codec), level: Number(level ?? 0) };
  });
  for (const [kind, count] of Object.entries(most)) {
    if (sections.filter((section) => section.kind === kind).length > count) throw new Error(`an offer has ${count} ${kind} at most`);
  }
  return sections;
}

/** The browser finds this service, not the other way round: it sends nothing to addresses that an offer names. */
const withoutAddresses = (offer: string) => offer.replace(/^a=(candidate:.*|end-of-candidates)\r?\n/gm, '');

/** Firefox doesn't send sound to its own machine's 127.0.0.1, only to the addresses that others see. */
const refusesLoopback = (offer: string) => offer.includes('o=mozilla');

/** Answers a browser's offer. `address` is where the service can be reached. */
export async function connectBrowser(offer: string, address: string): Promise<BrowserConnection> {
  const sections = sectionsOf(offer);
  const { Audio, PeerConnection, RtcpReceivingSession, Video } = await import('node-datachannel');
  const isEverywhere = ['0.0.0.0', '::'].includes(address) || refusesLoopback(offer);
  const bindAddress = isEverywhere ? undefined : address;
  const port = await findPort(bindAddress);
  const connection = new PeerConnection('browser', {
    iceServers: [],
    disableAutoNegotiation: true,
    bindAddress,
    enableIceUdpMux: true,
    portRangeBegin: port.number,
    portRangeEnd: port.number,
  });
  port.connections++;
  let isClosed = false;
  function close() {
    if (isClosed) return;
    isClosed = true;
    connection.close();
    port.connections--;
  }
  const voices: Track[] = [];
  const others: { [Kind in Exclude<Section['kind'], 'voice'>]?: Track } = {};
  for (const { mid, kind, codec, level } of sections) {
    const direction = kind === 'microphone' || kind === 'camera' ? 'RecvOnly' : 'SendOnly';
    if (kind === 'camera' || kind === 'screen') {
      const media = new Video(mid, direction);
      media.addVideoCodec(codec, 'VP8', FIRST_PICTURES);
      if (kind === 'screen') media.addSSRC(PICTURE_SSRC, 'room', 'room', 'picture');
      others[kind] = connection.addTrack(media);
      continue;
    }
    const media = new Audio(mid, direction);
    media.addAudioCodec(codec, 'opus', 'minptime=10;useinbandfec=1;usedtx=1');
    if (level) media.parseSdpLine(`a=extmap:${level} ${LEVEL_EXTENSION}`);
    const number = voices.length + 1;
    if (kind === 'voice') media.addSSRC(number, 'room', 'room', `voice-${number}`);
    const track = connection.addTrack(media);
    if (kind === 'voice') voices.push(track);
    else others.microphone = track;
  }
  // Reads what listeners report about how they hear, so that it doesn't pile up.
  for (const voice of voices) voice.setMediaHandler(new RtcpReceivingSession());
  const answer = await new Promise<string>((resolve, reject) => {
    connection.onGatheringStateChange((state) => {
      if (state === 'complete') resolve(connection.localDescription()?.sdp ?? '');
    });
    try {
      connection.setRemoteDescription(withoutAddresses(offer), 'offer');
      connection.setLocalDescription('answer');
    } catch (error) {
      close();
      reject(error);
    }
  });
  const sound = sections.find(({ kind }) => kind === 'microphone' || kind === 'voice');
  const picture = sections.find(({ kind }) => kind === 'camera' || kind === 'screen');
  return {
    connection,
    numbering: { opus: sound?.codec ?? 0, level: sound?.level ?? 0 },
    vp8: picture?.codec ?? 0,
    voices,
    ...others,
    answer,
    close,
  };
}
