import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { formatIgnoringPound } from '#l10n/serverText';
import { ConfigScene } from '#proto/friendship/comments_pb';
import { Friendship } from '#proto/friendship/friendship_pb';

export interface Phrase {
  id: string;
  text: string;
}

/** What people can say of each other after a game. */
export async function loadPhrases(): Promise<Phrase[]> {
  const { config } = await unaryCall(Friendship.method.getDefaultComment, {}, { silent: true });
  const offered = config?.config.filter(({ scene }) => scene === ConfigScene.SCENE_ON_COMMENT) ?? [];
  return offered.map(({ id, localizeContent }) => ({ id, text: formatIgnoringPound(localizeContent) }));
}

const texts = signal<ReadonlyMap<string, string>>(new Map());
let isAsked = false;

/** The text of one of them, as soon as it is known. */
export function phraseText(id: string): string | undefined {
  if (!isAsked) {
    isAsked = true;
    loadPhrases().then(
      (phrases) => {
        texts.value = new Map(phrases.map((phrase) => [phrase.id, phrase.text]));
      },
      (error) => {
        isAsked = false;
        logWarn('praise', 'no phrases', error);
      },
    );
  }
  return texts.value.get(id);
}
