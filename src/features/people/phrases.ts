import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentLanguage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { ConfigScene } from '#proto/friendship/comments_pb';
import { Friendship } from '#proto/friendship/friendship_pb';

export interface Phrase {
  id: string;
  text: string;
}

async function load(wanted: ConfigScene, collectionId = ''): Promise<Phrase[]> {
  const { config } = await unaryCall(Friendship.method.getDefaultComment, { collectionId }, { silent: true });
  const offered = config?.config.filter(({ scene }) => scene === wanted) ?? [];
  return offered.map(({ id, localizeContent }) => ({ id, text: formatIgnoringPound(localizeContent) }));
}

/** What people can say of each other after a game, or after what else a playmate was hired for. */
export const loadPhrases = (collectionId?: string): Promise<Phrase[]> => load(ConfigScene.SCENE_ON_COMMENT, collectionId);
/** What customers can say besides when they weren't content. */
export const loadComplaints = (): Promise<Phrase[]> => load(ConfigScene.SCENE_UNDEFINED);

const texts = signal<ReadonlyMap<string, string>>(new Map());
let askedIn = '';

/** The text of one of them, as soon as it is known. */
export function phraseText(id: string): string | undefined {
  const language = currentLanguage.value;
  if (askedIn !== language) {
    askedIn = language;
    loadPhrases().then(
      (phrases) => {
        if (askedIn === language) texts.value = new Map(phrases.map((phrase) => [phrase.id, phrase.text]));
      },
      (error) => {
        if (askedIn === language) askedIn = '';
        logWarn('praise', 'no phrases', error);
      },
    );
  }
  return texts.value.get(id);
}
