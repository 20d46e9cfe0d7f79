/*
 * Saves or deletes the tags on somebody's card for one collection, then tells their devices and
 * the rooms. A request is first reduced to answers by question id, then joined with what must
 * survive from before, and saved; the answer is built from the store afterwards, so it shows what
 * was really kept.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { Profile } from '#proto/profile/profile_pb';
import { PushMessageSchema } from '#proto/profile/pushes_pb';
import { type OperateTagsResponseSchema, UpdateTagsSource } from '#proto/profile/tags_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { tellGameCards } from '#server/room/seats';
import { leaveAlbum } from './album';
import { chosenIn, collectionFor, forgetRecord, saveTags } from './tags';

/** A card has changed: the person's own devices read it again, and rooms show it on their seat. */
export function tellTags(service: Service, uid: bigint): void {
  // The event carries no tags; it only prompts the devices to fetch them. Call this after the
  // change is stored, or they may read the old card.
  service.pushToUser(uid, PushMessageSchema, { event: { case: 'tagsUpdated', value: '' } });
  tellGameCards(service, uid);
}

export function routes(router: Router, service: Service) {
  router.rpc(Profile.method.operateTags, ({ operation }, context): MessageInitShape<typeof OperateTagsResponseSchema> => {
    const uid = callerOf(context);
    // Ends here, because a deletion brings no tags and would be refused below.
    if (operation.case === 'deleteTags') {
      service.database.run('DELETE FROM person_tags WHERE uid = ? AND collection = ?', [uid, operation.value.tagsId]);
      leaveAlbum(service, uid, operation.value.tagsId);
      tellTags(service, uid);
      return { result: { case: 'deleteTag', value: {} } };
    }
    const tags = operation.value?.tags;
    if (!tags) throw refusal(Code.InvalidArgument, 'TAGS_MISSING', 'Please choose some tags');
    const chosen = Object.fromEntries(
      tags.sections.map(({ id, tagsSelectorInput, textInput }) => [
        id,
        textInput?.value ? [textInput.value] : (tagsSelectorInput?.tags ?? []).flatMap((tag) => (tag.selected ? tag.id : [])),
      ]),
    );
    // New people are asked only the first questions; what their screenshots have told beyond that stays.
    const isNew = operation.value?.source === UpdateTagsSource.UPDATE_TAGS_SOURCE_REGISTER;
    // At registration, earlier answers to questions not sent now are kept. On a later change, a
    // question that isn't sent loses its answer.
    const known = isNew ? chosenIn(service, uid, tags.id) : {};
    // Whoever has cleared their card sends it without what was read from the game.
    if (!isNew && !tags.sections.some(({ mlbbRecordV2 }) => mlbbRecordV2)) forgetRecord(service, uid, tags.id);
    const { details } = tags.details ?? {};
    const order = details?.case === 'personalityTagDetails' ? details.value.sortedPersonalityTags : [];
    // Later parts win: with {a, b} known and {a} sent, `a` is replaced and `b` stays. `order`
    // comes last, so neither an old order nor a section with that id can take its place.
    saveTags(service, uid, tags.id, { ...known, ...chosen, order });
    tellTags(service, uid);
    return { result: { case: 'updateTag', value: { tags: collectionFor(service, uid, tags.id, languageOf(context)) } } };
  });
}
