import { App } from '#proto/app/app_pb';
import { FeedbackReqSchema } from '#proto/app/feedback_pb';
import { ReportReqSchema } from '#proto/app/reports_pb';
import { callerOf } from '#server/caller';
import type { Tables } from '#server/database';
import { isUploaded, type UploadKind, uploadPlace } from '#server/files/uploads';
import { packed } from '#server/records';
import type { Router, Service } from '#server/service';

/** In bytes, with what the app's last calls were */
const LONGEST_REPORT = 100_000;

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
  },
};

export function routes(router: Router, service: Service) {
  const { database, now } = service;
  const keep = (uid: bigint, kind: 'feedback' | 'report', text: string, request: Uint8Array) => {
    database.run('INSERT INTO feedback (uid, kind, text, request, at) VALUES (?, ?, ?, ?, ?)', [uid, kind, text, request, now()]);
    return {};
  };
  const arrived = <File extends { key: string }>(kind: UploadKind, files: readonly File[]) =>
    files.filter(({ key }) => isUploaded(service, kind, key));

  router.rpc(App.method.feedback, (request, context) => {
    request.snapshotEvidences = arrived('image', request.snapshotEvidences);
    request.debugEvidences = arrived('log', request.debugEvidences);
    request.videoEvidences = arrived('video', request.videoEvidences);
    return keep(callerOf(context), 'feedback', request.comments, packed(FeedbackReqSchema, request, LONGEST_REPORT));
  });
  router.rpc(App.method.report, (request, context) => {
    request.snapshotEvidences = arrived('image', request.snapshotEvidences);
    return keep(callerOf(context), 'report', request.comments, packed(ReportReqSchema, request, LONGEST_REPORT));
  });

  router.rpc(App.method.getEvidencesUploadInfo, (request, context) => {
    const places = (kind: UploadKind, count: number, type: string) =>
      Array.from({ length: Math.min(count, 9) }, () => {
        const { uploadUrl, objectKey, expiresAt } = uploadPlace(service, callerOf(context), kind, type);
        return { url: uploadUrl, key: objectKey, expiresIn: Math.floor((expiresAt - now()) / 1000) };
      });
    return {
      snapshots: places('image', request.snapshotCount, request.snapshotContentType || 'image/jpeg'),
      debugInfos: places('log', request.debugInfoCount, request.debugInfoContentType || 'application/zip'),
      videos: places('video', request.videoCount, request.videoContentType || 'video/mp4'),
    };
  });
}
