import type { MessageInitShape } from '@bufbuild/protobuf';
import { DAY_MS } from '#core/clock';
import { logError, logInfo, logWarn } from '#core/log';
import { ServiceError, StatusCode, unaryCall } from '#core/rpc';
import { recordCall } from '#core/rpc/recentCalls';
import { type PutOptions, putFile } from '#platform/transfer';
import { App } from '#proto/app/app_pb';
import type { EvidenceSchema, EvidenceUploadInfo } from '#proto/app/reports_pb';
import { collectLogs } from './logFiles';
import { shrinkIfNeeded } from './shrink';

const tag = 'oss_util';
const retryDelayMs = 2000;

export interface UploadResult {
  success: boolean;
  /** Absent for an empty file. */
  error?: unknown;
}
export interface UploadOptions extends PutOptions {
  /** How many more tries may follow a failed one. */
  retries?: number;
}

/** The address without what signs it: whoever reads the log must not be able to write there. */
const withoutSignature = (url: string) => url.replace(/\?.*/, '');

/** Files may go to another place than calls: what each takes is told apart. */
const hostOf = (address: string) => /^\w+:\/\/[^/]+\//.exec(address)?.[0] ?? '/';

/** Puts a file to the address that the server gave for it. Never fails: the result tells. */
export async function ossUploadFile(file: Blob, url: string, { retries = 0, ...options }: UploadOptions = {}): Promise<UploadResult> {
  if (file.size === 0) return { success: false };
  const address = withoutSignature(url);
  let error: unknown;
  for (let left = retries; left >= 0; left--) {
    const start = Date.now();
    const record = (status: unknown) =>
      recordCall({ path: `PUT ${hostOf(address)}`, start, elapsed: Date.now() - start, status: `${status}` });
    try {
      const { status, statusText, requestId } = await putFile(file, url, options);
      record(status);
      if (requestId) logInfo(tag, `RequestId: ${requestId}`);
      if (status >= 200 && status <= 299) {
        logInfo(tag, `success with url:${address}`);
        return { success: true };
      }
      error = new Error(`fail with url:${address}, error code:${status}, msg: ${statusText}`);
    } catch (failure) {
      record('failed');
      error = failure;
    }
    logError(tag, `fail with url: ${address}`, error);
    if (options.signal?.aborted) break;
    if (left > 0) await new Promise((resolve) => setTimeout(resolve, retryDelayMs));
  }
  return { success: false, error };
}

/** The same for files that something can't do without: fails when the file did not arrive. */
export async function sendFile(file: File, url: string, options: UploadOptions = {}): Promise<void> {
  const { success, error } = await ossUploadFile(file, url, { contentType: file.type, ...options });
  if (!success) throw error instanceof ServiceError ? error : new ServiceError(StatusCode.exception, 'the upload failed', { cause: error });
}

export interface UploadedFile {
  /** By which requests refer to the file. */
  objectKey: string;
  downloadUrl: string;
}

/** Shrinks a picture and uploads it. Fails with a `ServiceError`. */
export async function uploadFile(picture: File): Promise<UploadedFile> {
  const file = await shrinkIfNeeded(picture);
  const { urls } = await unaryCall(App.method.uploadImage, { fileType: [file.type.replace('image/', '')] });
  const place = urls[0];
  if (!place) throw new ServiceError(StatusCode.exception, 'the server gave no place for the file');
  await sendFile(file, place.uploadUrl, { retries: 2 });
  return { objectKey: place.objectKey, downloadUrl: place.downloadUrl };
}

type Evidence = MessageInitShape<typeof EvidenceSchema>;

/** Uploads each picture to the place of its number. Fails when one doesn't arrive: it was meant to show something. */
export function uploadPictures(pictures: readonly File[], places: readonly EvidenceUploadInfo[]): Promise<Evidence[]> {
  return uploadEvidence(pictures, places, async (picture) => shrinkIfNeeded(picture, { force: true }));
}

/**
 * What the app has noted since the day before a moment, or else whatever it has, for those who look into a fault. Whoever
 * reports it doesn't wait for it in vain.
 */
export async function uploadLogs(since: Date): Promise<Evidence[]> {
  try {
    const now = new Date();
    const logs = (await collectLogs(new Date(since.getTime() - DAY_MS), now)) ?? (await collectLogs(new Date(0), now));
    if (!logs) return [];
    const { debugInfos } = await unaryCall(App.method.getEvidencesUploadInfo, { debugInfoCount: 1 }, { silent: true });
    return await uploadEvidence([logs], debugInfos, async (file) => file);
  } catch (error) {
    logWarn('upload', 'the log could not be sent', error);
    return [];
  }
}

export async function uploadVideos(videos: readonly File[]): Promise<Evidence[]> {
  const evidence: Evidence[] = [];
  for (const video of videos) {
    // A place is for one kind of film.
    const places = await unaryCall(App.method.getEvidencesUploadInfo, { videoCount: 1, videoContentType: video.type || 'video/mp4' });
    evidence.push(...(await uploadEvidence([video], places.videos, async (file) => file)));
  }
  return evidence;
}

async function uploadEvidence(files: readonly File[], places: readonly EvidenceUploadInfo[], prepare: (file: File) => Promise<File>) {
  const evidence: Evidence[] = [];
  for (const [index, place] of places.slice(0, files.length).entries()) {
    const original = files[index]!;
    const file = await prepare(original);
    await sendFile(file, place.url, { retries: 2 });
    evidence.push({ name: original.name, key: place.key });
  }
  return evidence;
}
