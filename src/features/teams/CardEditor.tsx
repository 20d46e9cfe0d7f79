import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { Friendship } from '#proto/friendship/friendship_pb';
import type { WantedDefaultMessageTemplate } from '#proto/friendship/wanted_posts_pb';
import { Chip } from '#ui/chips';
import { pickMedia } from '#ui/media/pickMedia';
import { showToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { TextField } from '#ui/TextField';
import { cardText, LONGEST_CARD, loadOwnCard, type OwnCard } from './ownCard';
import { FIRST_GAME } from './wall';

const letters = new Intl.Segmenter();

interface CardEditorProps {
  card: OwnCard;
  /** Templates may differ by the topic that led here. */
  topicId?: bigint;
}

/** Where people write whom they look for in a game. */
export function CardEditor({ card, topicId = 0n }: CardEditorProps) {
  useEffect(() => {
    if (card.gameId) loadOwnCard(card).catch((error) => logWarn('team_wall', 'the present card is not known', error));
  }, [card]);
  return (
    <>
      <Editor key={card.gameId} card={card} />
      {card.gameId === FIRST_GAME && <Templates card={card} topicId={topicId} />}
    </>
  );
}

/** Sentences that fill the card with one tap. */
function Templates({ card, topicId }: { card: OwnCard; topicId: bigint }) {
  const templates = useSignal<readonly WantedDefaultMessageTemplate[]>([]);
  useEffect(() => {
    const request = { collectionId: card.gameId, topicId };
    unaryCall(Friendship.method.getPlaymateWantedDefaultMessageV2, request, { silent: true }).then(
      (answer) => {
        templates.value = answer.defaultTemplateList;
      },
      (error) => logWarn('team_wall', 'there are no templates', error),
    );
  }, []);
  if (!templates.value.length) return null;
  return (
    <section>
      <h2 class="pb-3 text-xs">{lookupMessage('team_wall_tips_template')}</h2>
      <div class="flex flex-wrap gap-2">
        {templates.value.map(({ templateId, templateTitle, messageList }) => (
          <Chip
            key={templateId}
            look="accent"
            selected={cardText(card) === messageList[0]}
            onPress={() => {
              card.text.value = messageList[0];
            }}
          >
            {templateTitle}
          </Chip>
        ))}
      </div>
    </section>
  );
}

function Editor({ card }: { card: OwnCard }) {
  const text = useSignal(cardText(card));
  // The present card may come after the page, and a template may be chosen.
  useEffect(() => {
    text.value = cardText(card);
  }, [card.post.value, card.text.value]);
  useEffect(
    () =>
      text.subscribe((now) => {
        if (now !== cardText(card)) card.text.value = now;
      }),
    [],
  );

  /** Counts what people see as one letter, so that a family of emojis is one. */
  function limit(entered: string): string {
    const pieces = [...letters.segment(entered)];
    if (pieces.length <= LONGEST_CARD) return entered;
    showToast(lookupMessage('ugc_input_max_length_toast', { length: LONGEST_CARD }));
    return pieces
      .slice(0, LONGEST_CARD)
      .map(({ segment }) => segment)
      .join('');
  }
  async function addPicture() {
    const [file] = (await pickMedia({ max: 1, videos: true })) ?? [];
    if (file) card.file.value = file;
  }
  const file = card.file.value;
  const address = useMemo(() => file && URL.createObjectURL(file), [file]);
  useEffect(() => () => address && URL.revokeObjectURL(address), [address]);
  return (
    <>
      <TextField
        value={text}
        label={lookupMessage('play_wall_release_page_edit_hint')}
        hint={lookupMessage('play_wall_release_page_edit_hint')}
        lines={5}
        limit={limit}
      />
      <div class="flex items-center gap-3">
        {file ? (
          <span class="relative size-24">
            {file.type.startsWith('video/') ? (
              <video src={address} muted class="size-full rounded-card-small object-cover" />
            ) : (
              <img src={address} alt="" class="size-full rounded-card-small object-cover" />
            )}
            <button
              type="button"
              aria-label={lookupMessage('control_remove')}
              class="touch-target absolute end-1 top-1"
              onClick={() => {
                card.file.value = undefined;
              }}
            >
              <Picture name="assets/my/ico_Photoalbum_delete.webp" class="size-5" />
            </button>
          </span>
        ) : (
          <button
            type="button"
            aria-label={lookupMessage('game_card_add_photo')}
            class="pressable grid size-24 shrink-0 place-items-center rounded-card-small bg-white/10"
            onClick={() => void addPicture()}
          >
            <Picture name="assets/play_wall/ic_add.webp" class="size-7" />
          </button>
        )}
        <p class="text-ink-quiet text-xs">{lookupMessage('play_wall_edit_img_guide')}</p>
      </div>
    </>
  );
}
