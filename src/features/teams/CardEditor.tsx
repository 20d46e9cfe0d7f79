/*
 * Edits one team card in place: text, picture or film, voice, topic and template sentences are
 * written to the signals of the card handed in, and publishing is left to the page around it. The
 * editor keeps a local copy of the text, and two effects carry changes between that copy and the
 * card in both directions. A chosen template writes to the card alone and reaches the text field
 * through those effects. The templates are also fetched where they are not shown, because the
 * answer may fill a card that is still empty.
 */
import { create } from '@bufbuild/protobuf';
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { RANKED_GAME } from '#features/people/rankedGame';
import { TopicChips, useTopics } from '#features/posts/creator/topics';
import { VoiceField } from '#features/posts/VoiceField';
import { lookupMessage } from '#l10n';
import { Friendship } from '#proto/friendship/friendship_pb';
import { type TopicInfo, TopicInfoSchema } from '#proto/ugc/post_pb';
import { useFetched } from '#ui/lists/useFetched';
import { pickMedia } from '#ui/media/pickMedia';
import { showToast } from '#ui/overlay';
import { Chip } from '#ui/press/chips';
import { TextField } from '#ui/write/TextField';
import { CardMedia } from './CardMedia';
import { cardText, keptAttachments, LONGEST_CARD, loadOwnCard, type OwnCard } from './ownCard';
import { fillEmptyCard, pickTemplateText } from './templates';

/**
 * Without options a Segmenter splits by grapheme, which is what people see as one letter. The
 * limit and the counter share it, so they count alike.
 */
const letters = new Intl.Segmenter();
/**
 * Stands for "no topic, on purpose". Being an object, it stops the `??` fallbacks below, which
 * would otherwise bring back the topic of the page or of the published post.
 */
const noTopic = create(TopicInfoSchema);

interface CardEditorProps {
  card: OwnCard;
  scope: Scope;
  /** Templates may differ by the topic that led here. */
  topicId?: bigint;
}

/** Where people write whom they look for in a game. */
export function CardEditor({ card, scope, topicId = 0n }: CardEditorProps) {
  const isFirst = card.gameId === RANKED_GAME;
  // The keys give each game a fresh editor and fresh templates. The editor needs this, because its
  // text subscription is made once and keeps the card it first saw.
  return (
    <>
      <Editor key={card.gameId} card={card} scope={scope} />
      {isFirst && <Topics card={card} topicId={topicId} />}
      {card.gameId && <Templates key={`templates of ${card.gameId}`} card={card} topicId={topicId} shown={isFirst} />}
    </>
  );
}

/** What the card is about, so that others find it by that. */
function Topics({ card: { topic, post }, topicId }: { card: OwnCard; topicId: bigint }) {
  const topics = useTopics();
  useEffect(() => {
    // Fills in the topic that led here only while none is set, so a choice made earlier, even that
    // of no topic, outlives a reload of the list.
    topic.value ??= topics.find(({ id }) => id === topicId);
  }, [topics]);
  if (!topics.length) return null;
  const chosen = (topic.value ?? post.value?.topicInfo)?.id;
  const choose = (next: TopicInfo | undefined) => {
    topic.value = next ?? noTopic;
  };
  return <TopicChips look="accent" topics={topics} chosen={chosen} onChoose={choose} />;
}

/** Sentences that fill the card with one tap; another tap says it in other words. */
function Templates({ card, topicId, shown }: { card: OwnCard; topicId: bigint; shown: boolean }) {
  const request = { collectionId: card.gameId, topicId };
  const answer = useFetched(async () => {
    // Started before the templates are asked for, so both requests run side by side. The error is
    // caught here, so a failed load is logged and the templates still appear.
    const known = loadOwnCard(card).catch((error) => logWarn('team_wall', 'the present card is not known', error));
    const fetched = await unaryCall(Friendship.method.getPlaymateWantedDefaultMessageV2, request, { silent: true });
    // Filling has to wait for this: until the present card has arrived, a card that has text could
    // look empty.
    await known;
    fillEmptyCard(card, fetched.defaultTemplateList);
    return fetched;
  }, [card]);
  // Stands after the fetch on purpose: returning earlier would skip the filling for games whose
  // templates are not shown.
  if (!shown || !answer?.defaultTemplateList.length) return null;
  return (
    <section>
      <h2 class="pb-3 text-xs">{lookupMessage('team_wall_tips_template')}</h2>
      <div class="flex flex-wrap gap-2">
        {answer.defaultTemplateList.map((template) => (
          <Chip
            key={template.templateId}
            look="accent"
            selected={template.messageList.includes(cardText(card))}
            onPress={() => {
              card.text.value = pickTemplateText(template, cardText(card));
            }}
          >
            {template.templateTitle}
          </Chip>
        ))}
      </div>
    </section>
  );
}

function Editor({ card, scope }: { card: OwnCard; scope: Scope }) {
  const text = useSignal(cardText(card));
  // The present card may come after the page, and a template may be chosen.
  useEffect(() => {
    // If both texts are equal already, the assignment notifies nobody, so the two effects cannot
    // chase each other.
    text.value = cardText(card);
  }, [card.post.value, card.text.value]);
  // The subscription is returned as the effect's cleanup, so it ends with the editor. It also
  // calls back once right away, with the text the card already has.
  useEffect(
    () =>
      text.subscribe((now) => {
        // Text that was just copied from the card equals cardText and is not written back, so
        // card.text changes only when something else was entered.
        if (now !== cardText(card)) card.text.value = now;
      }),
    [],
  );

  /** Counts what people see as one letter, so that a family of emojis is one. */
  function limit(entered: string): string {
    const pieces = [...letters.segment(entered)];
    if (pieces.length <= LONGEST_CARD) return entered;
    showToast(lookupMessage('ugc_input_max_length_toast', { length: LONGEST_CARD }));
    // Cuts between whole letters. An emoji of three joined people is 8 UTF-16 units long but one
    // piece, so cutting the plain string by length could leave a broken part of it.
    return pieces
      .slice(0, LONGEST_CARD)
      .map(({ segment }) => segment)
      .join('');
  }
  async function addPicture() {
    // When nothing was picked the list is empty and `file` undefined, so a file chosen earlier
    // stays.
    const [file] = (await pickMedia({ max: 1, videos: true })) ?? [];
    if (file) card.file.value = file;
  }
  const remove = (part: 'media' | 'voice') => {
    // Builds a new array, because a signal tells its readers of a new value but not of a push into
    // the old one.
    card.removed.value = [...card.removed.value, part];
  };
  const kept = keptAttachments(card);
  // Takes the first voice among the attachments still kept; undefined when there is none, and then
  // the voice field gets no kept recording.
  const said = kept.flatMap(({ content }) => (content.case === 'audio' ? content.value : []))[0];
  const length = [...letters.segment(text.value)].length;
  return (
    <>
      <div>
        <TextField
          value={text}
          label={lookupMessage('play_wall_release_page_edit_hint')}
          hint={lookupMessage('play_wall_release_page_edit_hint')}
          lines={5}
          limit={limit}
        />
        <p class="pt-1 text-end text-2xs text-ink-quiet">
          {length}/{LONGEST_CARD}
        </p>
      </div>
      <div class="flex items-center gap-3">
        <CardMedia card={card} kept={kept} onRemoveKept={() => remove('media')} onAdd={addPicture} />
        <p class="text-ink-quiet text-xs">{lookupMessage('play_wall_edit_img_guide')}</p>
      </div>
      <div class="flex">
        <VoiceField
          scope={scope}
          voice={card.voice}
          kept={said && { address: said.url, seconds: said.durationSec }}
          onRemoveKept={() => remove('voice')}
          label="sound_recorder_start_record_desc"
          shortestSeconds={5}
          tooShortText="sound_recorder_record_min_toast"
          lacks={() => (cardText(card).trim() ? undefined : 'play_wall_release_input_toast')}
        />
      </div>
    </>
  );
}
