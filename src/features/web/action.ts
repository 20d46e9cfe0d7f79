import { create, type DescMessage, fromJson, type JsonObject, type MessageInitShape, type MessageShape, toJson } from '@bufbuild/protobuf';
import type { WebChrome } from './chrome';
import type { PageTiming } from './pageTiming';

/** The page that asks. */
export interface AskingPage {
  readonly address: string;
  readonly chrome: WebChrome;
  readonly timing: PageTiming;
  /** Pictures that the person chose for this page, by the names that it knows them by */
  readonly pictures: Map<string, File>;
  close(): void;
  /** Answers once more, later than the action itself: how a payment ended. */
  answer(text: string): void;
  /** The link that the page asked the app to open last */
  lastLink: string;
}

/** Does something that a page asks for, and gives the answer as JSON text, if there is one. */
export type Action = (asked: JsonObject, page: AskingPage) => string | undefined | Promise<string | undefined>;

/** What a page sent, as the record that it should be. Fails when a value is of another kind. */
export const read = <D extends DescMessage>(schema: D, asked: JsonObject): MessageShape<D> =>
  fromJson(schema, asked, { ignoreUnknownFields: true });

/** The answer holds what is set, a zero too, and nothing else. */
export function reply<D extends DescMessage>(schema: D, value: MessageInitShape<D>): string {
  const all = toJson(schema, create(schema, value), { alwaysEmitImplicit: true }) as JsonObject;
  return JSON.stringify(Object.fromEntries(Object.entries(all).filter(([name]) => Object.hasOwn(value, name))));
}
