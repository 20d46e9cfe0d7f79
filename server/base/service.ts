import type { IncomingMessage, ServerResponse } from 'node:http';
import type { DescMethod, DescMethodUnary, MessageInitShape, MessageShape } from '@bufbuild/protobuf';
import type { HandlerContext, MethodImpl } from '@connectrpc/connect';
import type { Random } from '#server/base/random';
import type { RoomGift } from '#server/gifts/giving';
import type { AudioForwarder } from '#server/room/audio/forwarder';
import type { Pushes } from './connection/pushes';
import type { Database, Tables } from './database';
import type { Seal } from './seal';

/**
 * Answers at once. What has to wait first, for a file or a password's hash, promises a function that then does all of the
 * writing and answers: so the two are always stored in one step.
 */
export type MethodHandler<Method extends DescMethod> =
  Method extends DescMethodUnary<infer Asked, infer Answer>
    ? (asked: MessageShape<Asked>, context: HandlerContext) => MessageInitShape<Answer> | Promise<() => MessageInitShape<Answer>>
    : MethodImpl<Method>;

export interface Router {
  rpc<Method extends DescMethod>(method: Method, handler: MethodHandler<Method>): unknown;
}

/** What every part of the service is given. */
export interface Service extends Pushes {
  readonly database: Database;
  readonly seal: Seal;
  readonly filesFolder: string;
  readonly sound: AudioForwarder;
  /** The voices and pictures of calls between two people */
  readonly callMedia: AudioForwarder;
  /** Clears away all that belongs to somebody, everywhere. */
  forgetPerson(uid: bigint): void;
  /** Ends what two people have together, everywhere, when the first of them has blocked the other. */
  parted(uid: bigint, other: bigint): void;
  /** What somebody is to the areas: a companion, a host … */
  scopesOf(uid: bigint): string[];
  /** Lets every area count a gift that was given in a room. */
  given(gift: RoomGift): void;
  /** Lets every area count what somebody has written to another person. */
  wrote(sender: bigint, receiver: bigint): void;
  /** Milliseconds since 1970. */
  now(): number;
  log(line: string): void;
}

/** Answers web requests. */
export type Handler = (request: IncomingMessage, response: ServerResponse) => unknown;

/** Something that has its time: a PK that ends, an order that nobody accepts. It looks by itself what is due. */
export type Duty = (service: Service) => void;

/** A room with somebody who isn't one of the world's people. */
export interface Visited {
  readonly roomId: bigint;
  readonly guests: readonly bigint[];
  /** The world's people who are there with them. */
  readonly company: readonly bigint[];
  /** Those of the world whom nobody there knows, where friends have met in a room of their own: they leave it to them. */
  readonly strangers: readonly bigint[];
}

/** What the world's people do by themselves: at each beat of the world, or now and then, as `chance` says. */
export type Deed = { readonly chance?: number } & (
  | { readonly anywhere: (service: Service, random: Random) => void }
  /** Has its turn in each room where guests are. */
  | { readonly besideGuests: (service: Service, random: Random, room: Visited) => void }
);

/** A folder of this service, such as "room" or "wallet". */
export interface Area {
  readonly tables?: Tables;
  /** The area's files with methods. */
  readonly files?: readonly { routes(router: Router, service: Service): void }[];
  /** What it answers in the web, by how the path begins. */
  readonly addresses?: Readonly<Record<string, (service: Service) => Handler>>;
  /** What it looks after every second. */
  readonly everySecond?: readonly Duty[];
  /** Clears away what belongs to somebody who deletes their account, and tells those whom it concerns. */
  readonly forgetPerson?: (service: Service, uid: bigint) => void;
  /** Ends what `other` has with `uid`, who has just blocked them. */
  readonly parted?: readonly ((service: Service, uid: bigint, other: bigint) => void)[];
  /** What somebody can be here. Their access token names it, and the app opens entrances by it. */
  readonly scopes?: Readonly<Record<string, (service: Service, uid: bigint) => boolean>>;
  /** Counts a gift that was just given in a room. */
  readonly given?: readonly ((service: Service, gift: RoomGift) => void)[];
  /** Counts what somebody has just written to another person. */
  readonly wrote?: readonly ((service: Service, sender: bigint, receiver: bigint) => void)[];
  /** What the world's people do here. */
  readonly life?: readonly Deed[];
}

export interface ServiceOptions {
  /** 0 takes a free port. */
  port?: number;
  host?: string;
  /** Where the SQLite file and the uploads stay. Without it all is forgotten when the service closes. */
  dataFolder?: string;
  /** The app's pages: "built" from dist/, "dev" from the sources with hot reload, or "none" for tests of the service alone. */
  site?: 'built' | 'dev' | 'none';
  /** "living": its people come, go and talk; "large": the same with 500 rooms; "still": they stay where they are. */
  world?: 'none' | 'still' | 'living' | 'large';
  /** Calls and pushes take so long in each direction, as through a phone's network. */
  delayMs?: number;
  log?(line: string): void;
}

export interface RunningService extends Service {
  /** "http://127.0.0.1:4000" */
  readonly address: string;
  close(): Promise<void>;
}
