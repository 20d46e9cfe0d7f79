import type { DescMessage, MessageInitShape } from '@bufbuild/protobuf';
import { type Code, ConnectError } from '@connectrpc/connect';
import { ErrorInfoSchema } from '#proto/core/error_pb';
import { LocalizedMessageSchema } from '#proto/core/text_pb';
import texts from './refusalTexts.json' with { type: 'json' };

/** The texts that somebody has translated, under their English ones; the others are shown in English. */
const translations: Readonly<Record<string, Readonly<Record<string, string>>>> = texts;

/**
 * A "no" that the person understands: the app shows `text`, and its code tells refusals apart by `reason`.
 * `throw refusal(Code.FailedPrecondition, 'CHANNEL_LOCKED', 'This room needs a password');`
 */
export function refusal<D extends DescMessage>(code: Code, reason: string, text: string, detail?: { desc: D; value: MessageInitShape<D> }) {
  return new ConnectError(text, code, undefined, [
    { desc: ErrorInfoSchema, value: { reason, domain: 'vemo' } },
    ...Object.entries({ en: text, ...translations[text] }).map(([locale, message]) => ({
      desc: LocalizedMessageSchema,
      value: { locale, message },
    })),
    ...(detail ? [detail] : []),
  ]);
}

/** What a refusal says in a language such as "pt-BR", for who doesn't read its details. */
export const refusalText = ({ rawMessage }: ConnectError, language: string): string =>
  translations[rawMessage]?.[language.split('-', 1)[0]!] ?? rawMessage;
