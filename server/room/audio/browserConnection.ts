import type { PeerConnection, Track } from 'node-datachannel';
import type { Numbering } from './rtp';
import { VOICES } from './voices';

export interface BrowserConnection {
  readonly connection: PeerConnection;
  readonly numbering: Numbering;
  /** What the browser plays, one voice each. */
  readonly voices: readonly Track[];
  /** To be kept, for a track that nobody holds hears nothing more. */
  readonly microphone?: Track;
  readonly answer: string;
}

interface Section {
  mid: string;
  isMicrophone: boolean;
  numbering: Numbering;
}

const LEVEL_EXTENSION = 'urn:ietf:params:rtp-hdrext:ssrc-audio-level';

function sectionsOf(offer: string): Section[] {
  const parts = offer
    .split(/^(?=m=)/m)
    .slice(1)
    .filter((part) => !part.startsWith('m=application')); // what is said beside the sound needs no choice of codecs
  if (!parts.length || parts.length > VOICES + 1) throw new Error(`an offer has up to ${VOICES + 1} sections`);
  return parts.map((part): Section => {
    const mid = /^a=mid:([\w-]+)/m.exec(part)?.[1];
    const opus = /^a=rtpmap:(\d+) opus\/48000\/2/im.exec(part)?.[1];
    const level = /^a=extmap:(\d+)\S* urn:ietf:params:rtp-hdrext:ssrc-audio-level/m.exec(part)?.[1];
    if (!mid || !opus || !part.startsWith('m=audio')) throw new Error('an offer holds sections for Opus sound alone');
    return { mid, isMicrophone: /^a=sendonly/m.test(part), numbering: { opus: Number(opus), level: Number(level ?? 0) } };
  });
}

/** The browser finds this service, not the other way round: it sends nothing to addresses that an offer names. */
const withoutAddresses = (offer: string) => offer.replace(/^a=(candidate:.*|end-of-candidates)\r?\n/gm, '');

/** Firefox doesn't send sound to its own machine's 127.0.0.1, only to the addresses that others see. */
const refusesLoopback = (offer: string) => offer.includes('o=mozilla');

/** Answers a browser's offer. `address` is where the service can be reached. */
export async function connectBrowser(offer: string, address: string): Promise<BrowserConnection> {
  const sections = sectionsOf(offer);
  const { Audio, PeerConnection } = await import('node-datachannel');
  const isEverywhere = ['0.0.0.0', '::'].includes(address) || refusesLoopback(offer);
  const connection = new PeerConnection('browser', {
    iceServers: [],
    disableAutoNegotiation: true,
    bindAddress: isEverywhere ? undefined : address,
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
  // What listeners report about how they hear is read, so that it doesn't pile up.
  for (const voice of voices) voice.onMessage(() => {});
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
  return { connection, numbering: sections[0]!.numbering, voices, microphone, answer };
}
