/*
 * Makes posts of the world's people out of prepared lines. writePosts fills a new world with
 * topics, older posts and their likes, while writeNow adds a single post later on. Both go through
 * write, which finds the writer by nickname, fills in the text and attaches a photo or song. The
 * people must exist before that, for a nickname that isn't found throws.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { DAY_MS } from '#core/clock';
import type { AttachmentSchema } from '#proto/ugc/attachment_pb';
import { PostLabel } from '#proto/ugc/enums_pb';
import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { isPlace, photoSize } from '#server/pictures/photos';
import { photoUrl } from '#server/pictures/pictures';
import { createPost } from '#server/posts/posts';
import { provenRecordOf } from '#server/profile/gameRecords';
import { songCalled } from '#server/room/media/library';
import { laterPosts, type PostLine, posts, topics } from './posts';

/** Nobody tells the same again before so much time has passed. */
const FORGOTTEN_MS = 30 * DAY_MS;
/**
 * Three hours, the distance between two of the first posts.
 */
const BETWEEN_MS = 3 * 3_600_000;

/** What goes with a post: a photo, or a voice that sings. */
function attachmentOf(shown: string): MessageInitShape<typeof AttachmentSchema> {
  // The first word is tried as a place and the others as its icons. If it is no place, it is left
  // out and the others are the title of a song: "a b c" looks for "b c".
  const [place = '', ...icons] = shown.split(' ');
  if (isPlace(place)) {
    const url = photoUrl(place, icons);
    const image = { url, thumbnailUrlLarge: url, thumbnailUrlMiddle: url, thumbnailUrlSmall: url, ...photoSize };
    return { mimeType: 'image/svg+xml', content: { case: 'image', value: image } };
  }
  const song = songCalled(icons.join(' '));
  if (!song) throw new Error(`Nobody can show "${shown}"`);
  // The song's duration is in milliseconds: 200,400 becomes 200 seconds.
  const audio = { url: `/songs/${song.id}.mp3`, durationSec: Math.round(song.duration / 1000) };
  return { mimeType: 'audio/mpeg', content: { case: 'audio', value: audio } };
}

function write(service: Service, [writer, topic, content, shown]: PostLine, createdAt = service.now()): bigint {
  const { uid } = service.database.get<{ uid: bigint }>(
    'SELECT uid FROM world_person CROSS JOIN profile USING (uid) WHERE nickname = ? ORDER BY uid',
    [writer],
  )!;
  // The function runs only where "{power}" occurs, so a writer without a proven record can post
  // all other lines.
  const text = content.replace('{power}', () => `${provenRecordOf(service, uid)!.power}`);
  // An unchanged text had no power put in and gets no label.
  const label = text === content ? undefined : PostLabel.POST_LABEL_POWERED;
  return createPost(service, { uid, content: text, topic, createdAt, label, attachments: shown ? [attachmentOf(shown)] : [] });
}

export function writePosts(service: Service, random: Random): void {
  const { database, now } = service;
  const readers = database.all<{ uid: bigint }>('SELECT uid FROM world_person ORDER BY uid');
  for (const topic of topics) database.run('INSERT INTO topic (name, icon, description) VALUES (?, ?, ?)', topic);
  posts.forEach((line, index) => {
    // The last line is the newest. Of ten lines, the first is dated 30 hours ago and the last
    // three hours ago.
    const createdAt = now() - (posts.length - index) * BETWEEN_MS;
    const id = write(service, line, createdAt);
    // Like number 5 is dated five minutes after the post. OR IGNORE drops a like that would break
    // a unique key, so a post may end up with fewer than were drawn.
    for (let likes = random.below(25); likes > 0; likes--) {
      database.run('INSERT OR IGNORE INTO post_like VALUES (?, ?, ?)', [id, random.pick(readers).uid, createdAt + 60_000 * likes]);
    }
  });
}

/** One of the world's people posts something that nobody has read lately. */
export function writeNow(service: Service, random: Random): void {
  const { database, now } = service;
  // Only posts by the world's people count here, not what others wrote.
  const known = new Set(
    database
      .all<{ content: string }>('SELECT content FROM post CROSS JOIN world_person USING (uid) WHERE created_at > ?', [now() - FORGOTTEN_MS])
      .map(({ content }) => content),
  );
  const fresh = laterPosts.filter(([, , content]) => !known.has(content));
  if (fresh.length) write(service, random.pick(fresh));
}
