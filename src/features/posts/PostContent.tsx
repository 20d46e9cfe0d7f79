/*
 * Shows the body of a post, and the caption that goes with its pictures when one is opened.
 * PostContent puts text, topic, media and place in order and hands PictureCaption to the media,
 * which calls it with the opened page. The caption repeats author, text and actions, and closes
 * that page when the post is deleted or hidden.
 */
import { useState } from 'preact/hooks';
import { subscribeEvent } from '#core/events';
import { type OpenPage, openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { SayHi } from '#features/teams/SayHi';
import { type Placemark, PostType, type TopicInfo } from '#proto/ugc/post_pb';
import { Picture } from '#ui/pictures/Picture';
import { AuthorRow } from './AuthorRow';
import { postHidden } from './feed/hiddenPosts';
import { OpenPost, openPost, PostActionBar } from './PostActionBar';
import { PostMedia } from './PostMedia';
import { PostText } from './PostText';
import { type Post, postDeleted } from './post';

interface PostContentProps {
  post: Post;
  /** The post's own page shows all of it. */
  whole?: boolean;
  /** Tells where it was written. */
  place?: boolean;
}

/** What a post says and shows. */
export function PostContent({ post, whole = false, place = true }: PostContentProps) {
  const { content, topicInfo, attachments, placemark } = post.value;
  // In a list the text folds and at most 6 attachments show; with whole, neither limit applies.
  // There the post lies under the opened picture, so the caption's way to it closes the picture
  // instead of opening the post's page a second time.
  return (
    <>
      <PostText content={content} folds={!whole} />
      <TopicLine topic={topicInfo} />
      <PostMedia
        attachments={attachments}
        most={whole ? undefined : 6}
        caption={(page) => <PictureCaption post={post} page={page} toPost={whole ? page.close : undefined} />}
      />
      {place && <Place placemark={placemark} />}
    </>
  );
}

interface PictureCaptionProps {
  post: Post;
  page: OpenPage;
  /** Where the post stands right below, the way to it is back. */
  toPost?: (() => void) | undefined;
}

/** Who shows a picture, what they say about it, and what one thinks of it. It leaves with the post. */
export function PictureCaption({ post, page, toPost }: PictureCaptionProps) {
  // The initializer runs once, on the first render, so redrawing adds no further subscriptions.
  // They are tied to the page's scope, and the id is compared when an event arrives.
  useState(() => {
    for (const event of [postDeleted, postHidden]) subscribeEvent(event, (id) => id === post.peek().id && page.close(), page.scope);
  });
  const { id, content, topicInfo, type, creator } = post.value;
  // Saying hi is offered just on a playmate post by somebody else. Without a creator this is
  // undefined, which draws nothing.
  const isAnswerable = type === PostType.POST_TYPE_PLAYMATE_WANTED && creator && creator.uid !== currentUserId.value;
  // OpenPost fills the relative box and comes first, so positioned elements after it lie above and
  // take their own taps. This is why the wrapper of SayHi is relative.
  return (
    <div class="relative">
      <OpenPost post={post} onTap={toPost} />
      <AuthorRow post={post} detail menu />
      <PostText content={content} folds onMore={toPost ?? (() => void openPost(post))} />
      <TopicLine topic={topicInfo} />
      {isAnswerable && (
        <div class="relative flex justify-end">
          <SayHi uid={creator.uid} name={creator.nickname} postId={id} />
        </div>
      )}
      <PostActionBar post={post} toComments={toPost} invites />
    </div>
  );
}

function TopicLine({ topic }: { topic: TopicInfo | undefined }) {
  // Covers both a post without a topic and a topic with an empty name.
  if (!topic?.name) return null;
  return (
    <button
      type="button"
      class="touch-target mb-2 flex max-w-full text-accent text-xs"
      onClick={() => void openPage('ugcTopicPost', { topicId: topic.id, topicName: topic.name })}
    >
      <span dir="auto" class="truncate">
        #{topic.name}
      </span>
    </button>
  );
}

function Place({ placemark }: { placemark: Placemark | undefined }) {
  // The first name that isn't empty wins. "||" matters here, as "??" would stop at an empty
  // string: with locality '' and subAdministrativeArea 'North', 'North' is shown.
  const name = placemark && (placemark.locality || placemark.subAdministrativeArea || placemark.administrativeArea || placemark.cityName);
  if (!name) return null;
  return (
    <p class="mb-2 inline-flex min-h-5.5 max-w-full items-center gap-0.5 rounded-full bg-ink/5 px-1.5 font-semibold text-2xs">
      <Picture name="assets/ugc/ico_dynamic_region.webp" class="size-3.5 shrink-0" />
      <bdi class="truncate">{name}</bdi>
    </p>
  );
}
