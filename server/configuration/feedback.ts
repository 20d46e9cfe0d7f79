/*
 * Keeps what people write to the service, as feedback or as a report, and fetches evidence for it.
 * Files are uploaded first to places handed out here; the message then names their keys, and only
 * keys that have arrived are stored. Requests for an app's log wait in their own table until a
 * feedback answers them. A report on a room with a film on makes the reporter's app send a
 * picture, which is added to the report already stored.
 */
import { create, fromBinary, toBinary } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { App } from '#proto/app/app_pb';
import { FeedbackReqSchema, MiscPushMessageSchema } from '#proto/app/feedback_pb';
import { EvidenceSchema, ReportReqSchema, ReportTargetType } from '#proto/app/reports_pb';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { Media } from '#proto/media/media_pb';
import { callerOf } from '#server/base/caller';
import type { Tables } from '#server/base/database';
import { createLimit } from '#server/base/limits';
import { packed } from '#server/base/records';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { isUploaded, type UploadKind, uploadPlace } from '#server/files/uploads';
import { isFilmOn } from '#server/room/media/onScreen';
import { isInRoom } from '#server/room/rights';

/** In bytes, with what the app's last calls were */
const LONGEST_REPORT = 100_000;
/** So long the picture of a reported film may take. */
const PICTURE_MS = 5 * 60_000;
/** How such a picture is named, before the film's id */
const FILM = 'film ';
/**
 * Feedback and reports count together towards this.
 */
const MOST_A_DAY = 30;

export const feedbackTables: Tables = {
  area: 'feedback',
  steps: {
    1: `
    CREATE TABLE feedback (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL REFERENCES account,
      kind TEXT NOT NULL,                      -- "feedback" or "report"
      text TEXT NOT NULL,
      request BLOB NOT NULL,                   -- FeedbackReq or ReportReq
      at INTEGER NOT NULL
    ) STRICT;
    `,
    askedLogs: `
    -- Whose app shall send what it has noted since when, and why. The answer is a feedback.
    CREATE TABLE asked_log (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL REFERENCES account,
      comment TEXT NOT NULL,
      since INTEGER NOT NULL,                  -- in seconds
      is_told INTEGER NOT NULL DEFAULT 0
    ) STRICT;
    CREATE INDEX asked_log_person ON asked_log (uid);
    CREATE INDEX asked_log_new ON asked_log (is_told) WHERE NOT is_told;
    `,
  },
};

interface AskedLog {
  id: bigint;
  uid: bigint;
  comment: string;
  since: bigint;
}
/**
 * The column `since` travels as `createdAt` in the message; both ways of telling the app use this
 * one shape.
 */
const askedOf = ({ id, comment, since: createdAt }: AskedLog) => ({ id, comment, createdAt });

/** Tells people's apps at once what whoever runs the service has asked for. */
export function askForLogs(service: Service): void {
  // Marking and reading in a single statement means that no request is pushed twice. An app that
  // misses the push can still find it through checkAskedFeedback, which ignores the mark.
  const asked = service.database.all<AskedLog>('UPDATE asked_log SET is_told = 1 WHERE NOT is_told RETURNING *');
  for (const one of asked) service.pushToUser(one.uid, MiscPushMessageSchema, { event: { case: 'askedFeedback', value: askedOf(one) } });
}

export const forgetPerson = ({ database }: Service, uid: bigint): void => void database.run('DELETE FROM asked_log WHERE uid = ?', [uid]);

export function routes(router: Router, service: Service) {
  const { database, now } = service;
  const limit = createLimit(MOST_A_DAY, 24 * 60, now);
  // The limit is checked before the insert, so a refused message leaves no row. The whole request
  // is stored beside its text, which lets a report be decoded and extended later.
  const keep = (uid: bigint, kind: 'feedback' | 'report', text: string, request: Uint8Array) => {
    if (!limit.takes(`${uid}`))
      throw refusal(Code.ResourceExhausted, 'OUT_OF_REPORT_LIMIT', 'You have sent a lot today, please go on tomorrow');
    database.run('INSERT INTO feedback (uid, kind, text, request, at) VALUES (?, ?, ?, ?, ?)', [uid, kind, text, request, now()]);
    return {};
  };
  // Drops files whose key was not uploaded as this kind, without refusing the rest of the message.
  const arrived = <File extends { key: string }>(kind: UploadKind, files: readonly File[]) =>
    files.filter(({ key }) => isUploaded(service, kind, key));

  router.rpc(App.method.checkAskedFeedback, (_request, context) => {
    // The oldest open request comes first, and it is offered again until a feedback carries its
    // id.
    const asked = database.get<AskedLog>('SELECT * FROM asked_log WHERE uid = ? ORDER BY id', [callerOf(context)]);
    return { rst: asked && askedOf(asked) };
  });
  router.rpc(App.method.feedback, (request, context) => {
    // The uid in the condition keeps people from settling a request that was made to somebody
    // else.
    if (request.askedId) database.run('DELETE FROM asked_log WHERE id = ? AND uid = ?', [request.askedId, callerOf(context)]);
    request.snapshotEvidences = arrived('image', request.snapshotEvidences);
    request.debugEvidences = arrived('log', request.debugEvidences);
    request.videoEvidences = arrived('video', request.videoEvidences);
    return keep(callerOf(context), 'feedback', request.comments, packed(FeedbackReqSchema, request, LONGEST_REPORT));
  });
  router.rpc(App.method.report, (request, context) => {
    const uid = callerOf(context);
    request.snapshotEvidences = arrived('image', request.snapshotEvidences);
    // This has to come before the film is asked for: the picture can only be added to a stored
    // report, and somebody over the limit is refused before anything is pushed.
    keep(uid, 'report', request.comments, packed(ReportReqSchema, request, LONGEST_REPORT));
    if (request.targetType === ReportTargetType.CHANNEL) askForFilm(uid, request.targetIdentifier);
    return {};
  });

  /** Who reports a room in which a film is on sends what they see of it: nobody else is bothered. */
  function askForFilm(uid: bigint, room: string) {
    // The target is free text from the app, and BigInt would throw on something like "abc"; what
    // isn't 1 to 15 digits becomes room 0.
    const roomId = /^\d{1,15}$/.test(room) ? BigInt(room) : 0n;
    if (!isInRoom(service, uid, roomId) || !isFilmOn(service, roomId)) return;
    // The app gets a place to upload to and reports back through uploadVideoCensorInfo with the
    // same object key.
    const { uploadUrl: url, objectKey } = uploadPlace(service, uid, 'image', 'webp');
    const value = { operation: { case: 'callCensor', value: { url, objectKey } } } as const;
    service.pushToUser(uid, ChannelNotifyMessageSchema, { event: { case: 'operateVideoPlayer', value } });
  }
  router.rpc(Media.method.uploadVideoCensorInfo, ({ channelId, videoId, objectKey }, context) => {
    // Only the caller's newest report counts, and only while it is younger than five minutes: one
    // made at 12:00:00 takes a picture at 12:04:59, but none at 12:05:00.
    const latest = database.get<{ id: bigint; request: Uint8Array }>(
      "SELECT id, request FROM feedback WHERE uid = ? AND kind = 'report' AND at > ? ORDER BY id DESC",
      [callerOf(context), now() - PICTURE_MS],
    );
    const report = latest && fromBinary(ReportReqSchema, latest.request);
    // The picture must belong to the reported room, and a report takes just one: an evidence whose
    // name starts with the prefix shows that it is there.
    const isWanted = report?.targetIdentifier === `${channelId}` && !report.snapshotEvidences.some(({ name }) => name.startsWith(FILM));
    // An unwanted or missing picture gets the same empty answer as an accepted one.
    if (!isWanted || !isUploaded(service, 'image', objectKey)) return {};
    report.snapshotEvidences.push(create(EvidenceSchema, { name: `${FILM}${videoId.slice(0, 20)}`, key: objectKey }));
    // The message is written back whole, so its text and earlier evidence stay as they were.
    database.run('UPDATE feedback SET request = ? WHERE id = ?', [toBinary(ReportReqSchema, report), latest!.id]);
    return {};
  });

  router.rpc(App.method.getEvidencesUploadInfo, (request, context) => {
    // Each file gets a place of its own, at most nine of a kind: a count of 12 yields 9.
    const places = (kind: UploadKind, count: number, type: string) =>
      Array.from({ length: Math.min(count, 9) }, () => {
        const { uploadUrl, objectKey, expiresAt } = uploadPlace(service, callerOf(context), kind, type);
        // The app is told the time left in whole seconds, rounded down: 90,500 ms become 90.
        return { url: uploadUrl, key: objectKey, expiresIn: Math.floor((expiresAt - now()) / 1000) };
      });
    return {
      snapshots: places('image', request.snapshotCount, request.snapshotContentType || 'image/jpeg'),
      debugInfos: places('log', request.debugInfoCount, request.debugInfoContentType || 'application/zip'),
      videos: places('video', request.videoCount, request.videoContentType || 'video/mp4'),
    };
  });
}
