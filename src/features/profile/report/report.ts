/*
 * Sends reports and feedback to the service, together with the evidence for them. Files are
 * uploaded first and the final call carries only what the uploads return, so a failed upload means
 * that nothing is sent. Reports and feedback share the way screenshots are uploaded; feedback adds
 * videos, logs and details of the app and device.
 */
import { signal } from '@preact/signals';
import { uploadLogs, uploadPictures, uploadVideos } from '#core/files/upload';
import { unaryCall } from '#core/rpc';
import { requestTimingSummary } from '#core/rpc/recentCalls';
import { appVersion } from '#core/version';
import { deviceSystem } from '#platform/device';
import { App } from '#proto/app/app_pb';
import { FeedbackType } from '#proto/app/feedback_pb';
import { type ReportCatelogInfo, ReportTargetType } from '#proto/app/reports_pb';
import { isVideo } from '#ui/media/mediaPicker';

export const LONGEST_DESCRIPTION = 1000;
export const MOST_SCREENSHOTS = 3;

/**
 * A kind that is not listed goes out as a report about a user, so a new kind needs its entry here.
 */
const kinds: Readonly<Record<string, ReportTargetType>> = {
  channel: ReportTargetType.CHANNEL,
  post: ReportTargetType.POST,
  comment: ReportTargetType.COMMENT,
  voice_match: ReportTargetType.VOICE_MATCH,
};

/** What can be reported. Stays for the next report, so that it shows at once. */
export const reportReasons = signal<readonly ReportCatelogInfo[]>([]);

/**
 * The signal changes only after an answer, so a failed call rejects and leaves the earlier reasons
 * in place.
 */
export async function loadReportReasons(): Promise<void> {
  reportReasons.value = (await unaryCall(App.method.getReportCatelogs, {})).catelogs;
}

interface Report {
  /** "channel", "post", "comment" or "voice_match"; anything else is a person. */
  kind: string;
  target: bigint;
  /**
   * The catelog of an entry in reportReasons, not the name shown for it.
   */
  reason: string;
  description: string;
  screenshots: readonly File[];
}

/**
 * Without pictures the service is not asked at all. Otherwise it is told how many there are, and
 * its answer says where uploadPictures puts them.
 */
async function uploadScreenshots(pictures: readonly File[]) {
  if (!pictures.length) return [];
  const { snapshots } = await unaryCall(App.method.getEvidencesUploadInfo, { snapshotCount: pictures.length });
  return uploadPictures(pictures, snapshots);
}

export async function sendReport({ kind, target, reason, description, screenshots }: Report): Promise<void> {
  await unaryCall(App.method.report, {
    catelog: reason,
    targetType: kinds[kind] ?? ReportTargetType.USER,
    targetIdentifier: String(target),
    comments: description,
    snapshotEvidences: await uploadScreenshots(screenshots),
  });
}

interface Feedback {
  topic: string;
  description: string;
  occurredAt: Date;
  /** Pictures and videos */
  files: readonly File[];
  contact: string;
}

/**
 * The uploads run one after another: pictures, then videos, then logs reaching back to occurredAt.
 * The time is sent in whole seconds, rounded down, so 1500 ms becomes 1.
 */
export async function sendFeedback({ topic, description, occurredAt, files, contact }: Feedback): Promise<void> {
  await unaryCall(App.method.feedback, {
    feedbackType: FeedbackType.FEEDBACK,
    feedbackTopicKey: topic,
    comments: description,
    occurredAt: BigInt(Math.floor(occurredAt.getTime() / 1000)),
    contractInformation: contact,
    version: appVersion,
    deviceName: deviceSystem(),
    networkRequests: requestTimingSummary(),
    snapshotEvidences: await uploadScreenshots(files.filter((file) => !isVideo(file))),
    videoEvidences: await uploadVideos(files.filter(isVideo)),
    debugEvidences: await uploadLogs(occurredAt),
  });
}
