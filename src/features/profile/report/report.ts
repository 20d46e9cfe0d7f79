import { signal } from '@preact/signals';
import { uploadPictures } from '#core/files/upload';
import { unaryCall } from '#core/rpc';
import { App } from '#proto/app/app_pb';
import { type ReportCatelogInfo, ReportTargetType } from '#proto/app/reports_pb';

export const LONGEST_DESCRIPTION = 1000;
export const MOST_SCREENSHOTS = 3;

const kinds: Readonly<Record<string, ReportTargetType>> = {
  channel: ReportTargetType.CHANNEL,
  post: ReportTargetType.POST,
  comment: ReportTargetType.COMMENT,
  voice_match: ReportTargetType.VOICE_MATCH,
};

/** What can be reported. Stays for the next report, so that it shows at once. */
export const reportReasons = signal<readonly ReportCatelogInfo[]>([]);

export async function loadReportReasons(): Promise<void> {
  reportReasons.value = (await unaryCall(App.method.getReportCatelogs, {})).catelogs;
}

interface Report {
  /** "channel", "post", "comment" or "voice_match"; anything else is a person. */
  kind: string;
  target: bigint;
  reason: string;
  description: string;
  screenshots: readonly File[];
}

export async function sendReport({ kind, target, reason, description, screenshots }: Report): Promise<void> {
  const { snapshots } = screenshots.length
    ? await unaryCall(App.method.getEvidencesUploadInfo, { snapshotCount: screenshots.length })
    : { snapshots: [] };
  await unaryCall(App.method.report, {
    catelog: reason,
    targetType: kinds[kind] ?? ReportTargetType.USER,
    targetIdentifier: String(target),
    comments: description,
    snapshotEvidences: await uploadPictures(screenshots, snapshots),
  });
}
