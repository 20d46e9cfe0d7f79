/*
 * Carries out what a web page asks about pictures, sharing, friends, groups and rooms. Most
 * entries decode the page's JSON with read, work through a picker, a sheet or a service call, and
 * pack the outcome with reply; undefined leaves the page without a result. Two entries depend on
 * each other through page.pictures: selectPhoto fills that map, and getImageData can answer only
 * for paths found in it. Failures are mostly turned into codes or shorter lists, so that a page
 * gets an answer rather than a rejected call.
 */
import type { JsonObject } from '@bufbuild/protobuf';
import { shrinkTo } from '#core/files/shrink';
import { uploadFile } from '#core/files/upload';
import { logWarn } from '#core/log';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { chats, peerOfSession, sessionIdOf } from '#features/chat';
import { listContacts, Relation } from '#features/contacts';
import { joinGroup } from '#features/groups/joining/joinGroup';
import { quickMatch } from '#features/home/match/quickMatch';
import { openRoomByLink } from '#features/room';
import { openShareSheet } from '#features/share';
import type { Target } from '#features/share/targets';
import { lookupMessage } from '#l10n';
import { offerToCalendar } from '#platform/calendar';
import { saveFile } from '#platform/saveFile';
import { CollectCards } from '#proto/activity/annual/annual_pb';
import { App } from '#proto/app/app_pb';
import * as api from '#proto/js_api/js_api_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { framePicture } from '#ui/media/framePicture';
import { pickMedia } from '#ui/media/pickMedia';
import { runWithLoading, showRequestError, showToast } from '#ui/overlay';
import { type Action, read, reply } from './action';
import { withoutAppParameters } from './appParameters';

/**
 * Upper bound for one visit to the picker, however many a page wants.
 */
const MOST_PICTURES = 9;
const FROM_WEB_PAGE = 82;
/**
 * Used only when a page asks for a fixed aspect; pictures that aren't framed keep their own size
 * here.
 */
const LARGEST_SIDE = 1920;
/**
 * Both the fallback byte limit of selectPhoto and the unit in which selectPhotoAndUpload counts
 * fileSizeLimit.
 */
const MEGABYTE = 1024 * 1024;
/**
 * Requested when a page names no positive count, so even then the list has a bound.
 */
const ALL_FRIENDS = 500;
/** Asking friends for a card of a collection, and giving one away */
const shownTo = {
  [api.ShareTarget.ALL]: undefined,
  [api.ShareTarget.USER_ONLY]: 'people',
  [api.ShareTarget.GROUP_ONLY]: 'groups',
} as const;
/**
 * shareToIm passes the scene on to the service, so it takes no others than these.
 */
const cardScenes = ['collect_cards_activity_request', 'collect_cards_activity_give'];
/**
 * Falls back to tab 1 unless the page sends a real integer: 3 stays 3, while "3", 2.5 or a missing
 * value become 1. Zero and negative integers pass through.
 */
const tabOf = ({ tabId }: JsonObject): number => (Number.isInteger(tabId) ? Number(tabId) : 1);

/** What kind of picture it is, by how its bytes begin */
const beginnings = { png: '\x89PNG', jpeg: '\xff\xd8\xff', gif: 'GIF8', webp: 'RIFF', bmp: 'BM' };

/**
 * The parse refuses relative and malformed links, the pattern refuses other schemes such as
 * javascript:.
 */
const isWebAddress = (link: string) => URL.canParse(link) && /^https?:/.test(link);

/**
 * Wraps the events of FileReader in a promise that gives "data:<type>;base64,…", or rejects with
 * the reader's error.
 */
const dataAddress = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });

async function pictures(wanted: number): Promise<readonly File[]> {
  // Keeps the request between 1 and 9: 0 becomes 1, and 20 becomes 9. When the picker gives
  // nothing back, callers get an empty list and needn't check for it.
  return (await pickMedia({ max: Math.min(MOST_PICTURES, Math.max(1, wanted)) })) ?? [];
}

async function friends(count: number) {
  const found = await listContacts([Relation.FRIEND], 0, count > 0 ? count : ALL_FRIENDS);
  return found.map(({ uid, nickname, username }) => ({ uid, nickname, username }));
}

/**
 * Chats with single people, the latest first. The values are spread into a new array, so sorting
 * doesn't touch the shared chats.
 */
function recentChats(count: number) {
  const people = [...chats.peek().values()]
    .sort((one, other) => other.operateTime - one.operateTime)
    .map(({ sessionId, title }) => ({ peer: peerOfSession(sessionId), title }))
    .filter(({ peer }) => peer.type === PeerType.USER)
    .map(({ peer, title }) => ({ uid: peer.id, nickname: title }));
  // Cut after the groups are filtered out; cutting earlier would let groups use up the count and
  // return too few people.
  return count > 0 ? people.slice(0, count) : people;
}

/** What the service tells of an activity: a picture of its own, and when it takes place. Without an answer, the page's own words do. */
async function aboutActivity(id: string): Promise<{ imageUrl?: string; time?: string }> {
  if (!id) return {};
  try {
    const { config } = await unaryCall(App.method.getAppConfigure, { keys: [id] }, { silent: true });
    // The value arrives as bytes holding JSON. An activity without an entry gives an empty record,
    // and broken JSON ends in the catch below like a failed call.
    return config[id] ? JSON.parse(new TextDecoder().decode(config[id])) : {};
  } catch (error) {
    logWarn('share', `nothing is known of ${id}`, error);
    return {};
  }
}

/** What web pages may ask of the person's pictures, friends, groups and rooms. The person chooses what they get. */
export const peopleActions: Readonly<Record<string, Action>> = {
  async selectPhoto(asked, page) {
    // The defaults cover a page that sends no shrinkOptions at all; zeros then fall through to the
    // limits on the next line.
    const { maxSize, shrinkOptions: { maxBytes = 0, maxSize: side = 0, quality = 0 } = {} } = read(api.SelectPhotoActionSchema, asked);
    const limits = { bytes: maxBytes > 0 ? maxBytes : MEGABYTE, side: side > 0 ? side : 2000, quality: quality > 0 ? quality : 30 };
    const shrunk = await Promise.allSettled(
      (await pictures(Number(maxSize))).map(async (file) => {
        // Phones give each photo that is just taken the same name.
        const path = `${page.pictures.size}/${file.name}`;
        // This runs before the first await of each callback, so the size grows by one per photo:
        // two shots named image.jpg become "0/image.jpg" and "1/image.jpg". An await placed above
        // it could give both the same number.
        page.pictures.set(path, file);
        // The page gets the shrunk copy now, while the map keeps the full file for getImageData.
        return { path, base64Source: await dataAddress(await shrinkTo(file, limits)) };
      }),
    );
    // One that the browser can't read doesn't keep back the others.
    const imageList = shrunk.flatMap((photo) => (photo.status === 'fulfilled' ? photo.value : []));
    return reply(api.SelectPhotoResultSchema, { imageList });
  },
  async getImageData({ path }, page) {
    // A path that selectPhoto never gave out finds nothing, and the page gets undefined.
    const file = page.pictures.get(String(path));
    return file && reply(api.PhotoDataSchema, { path: String(path), base64Source: await dataAddress(file) });
  },
  async selectPhotoAndUpload(asked) {
    const { maxNumber, imageAspect, fileSizeLimit, fileCompressLimit } = read(api.SelectPhotosAndUploadActionSchema, asked);
    const chosen: File[] = [];
    for (const file of await pictures(maxNumber)) {
      // Framing happens one file after another and before the size check, so the limit applies to
      // the framed picture. Without a positive aspect the chosen file goes on unchanged.
      const framed = imageAspect > 0 && (await framePicture(file, LARGEST_SIDE, imageAspect));
      chosen.push(framed ? new File([framed], 'photo.jpg', { type: framed.type }) : file);
    }
    // A page that wants them shrunk gets them all: uploading does so.
    const largest = fileSizeLimit > 0 && fileCompressLimit <= 0 ? fileSizeLimit * MEGABYTE : Number.POSITIVE_INFINITY;
    // With a fileSizeLimit of 2 and no fileCompressLimit, files up to and including 2097152 bytes
    // stay; larger ones are dropped and counted in the toast.
    const fitting = chosen.filter(({ size }) => size <= largest);
    if (fitting.length < chosen.length) showToast(lookupMessage('h5_upload_image_size_limit', { count: chosen.length - fitting.length }));
    // Settling each upload on its own lets the others finish when one fails.
    const uploads = await runWithLoading(() => Promise.allSettled(fitting.map((file) => uploadFile(file))));
    // Failed uploads are left out without a mark, so the page may get fewer addresses than
    // pictures were chosen.
    const result = uploads.flatMap((upload) => (upload.status === 'fulfilled' ? upload.value.downloadUrl : []));
    return reply(api.SelectPhotosAndUploadResultSchema, { result });
  },
  async saveImgToGallery(asked) {
    const { base64 } = read(api.SaveImgToGalleryActionSchema, asked);
    let content: string;
    try {
      // Takes what follows "base64,". Without that marker the content is empty, matches no
      // beginning and ends as code 3; text that isn't base64 throws and gives code 1.
      content = atob(base64.split('base64,')[1] ?? '');
    } catch (error) {
      return reply(api.SaveImgToGalleryActionResultSchema, { code: 1, message: `decode error ${error}` });
    }
    // atob yields one character per byte, which is why the beginnings can be compared as strings.
    // The type comes from the bytes, not from what the data address claims.
    const type = Object.entries(beginnings).find(([, beginning]) => content.startsWith(beginning))?.[0];
    if (!type) return reply(api.SaveImgToGalleryActionResultSchema, { code: 3, message: 'no picture' });
    // Character codes are copied one to one; handing the string itself to Blob would encode it as
    // UTF-8 and spoil every byte above 0x7f.
    const bytes = Uint8Array.from(content, (char) => char.charCodeAt(0));
    saveFile(new Blob([bytes], { type: `image/${type}` }), `vemo.${type}`);
    return reply(api.SaveImgToGalleryActionResultSchema, { code: 0 });
  },

  async getRealPersonVerificationAvatar() {
    const pic = await openPage('cameraCheck');
    // Leaving the camera page without a picture gives something other than a string, which the
    // page hears as an empty pic.
    return reply(api.ApplyCameraCheckResultSchema, { pic: typeof pic === 'string' ? pic : '' });
  },
  async showSoundRecordDialog() {
    const { recordVoiceCard } = await import('#features/profile/voice/recordVoiceCard');
    const { UPLOADED_SUCCESS, NOT_UPLOADED } = api.UploadStatus;
    return reply(api.ShowDialogResultSchema, { result: (await recordVoiceCard()) ? UPLOADED_SUCCESS : NOT_UPLOADED });
  },

  async share(asked, { address }) {
    const { link, content, imageUrl, activityId } = read(api.ShareActionSchema, asked);
    if (!isWebAddress(link)) return undefined;
    // The service's picture wins over the page's; the page's own imageUrl stands in when the
    // service names none.
    const { imageUrl: picture = imageUrl, time = '' } = await aboutActivity(activityId);
    // The page's address is handed along so that parameters the app added to it don't travel on
    // with the shared link.
    await openShareSheet({ kind: 'page', link: withoutAppParameters(link, address), text: content, picture, time, activityId });
    return undefined;
  },

  // Friends give each other the cards of a collection, or ask for them.
  async shareToIm(asked, { address }) {
    const { scene, content, dialogTitle, buttonText, target, initTab } = read(api.ShareToImActionSchema, asked);
    if (!cardScenes.includes(scene)) return reply(api.ShareToImResultSchema, { code: -2, message: `unknown scene ${scene}` });
    let failure: unknown;
    const reached: Target[] = [];
    // Runs from within the sheet and collects its outcome in failure and reached, which are read
    // once the sheet is done. One target that fails is shown to the person and doesn't stop the
    // next.
    async function deliver(targets: readonly Target[]) {
      for (const one of targets) {
        try {
          await unaryCall(CollectCards.method.takeCollectCard, { content, targetUid: one.peer.id, scene }, { once: true, silent: true });
          reached.push(one);
        } catch (error) {
          failure = error;
          showRequestError(error);
        }
      }
      // The array is shared between calls, so a second delivery from the same sheet returns the
      // earlier targets too.
      return reached;
    }
    await openShareSheet(
      { kind: 'page', link: address, text: content, picture: '' },
      { title: dialogTitle, button: buttonText, only: shownTo[target], first: initTab, deliver },
    );
    const [first] = reached;
    // Only when nobody was reached does the page hear of trouble: -2 with the last error, or -1
    // when nothing was tried. With one success among several failures the answer is still 0.
    if (!first) return reply(api.ShareToImResultSchema, failure ? { code: -2, message: `${failure}` } : { code: -1, message: 'cancel' });
    // Not awaited, because the page should have its answer while the chat is open.
    void openPage('chat', { session: sessionIdOf(first.peer) });
    return reply(api.ShareToImResultSchema, { code: 0, message: 'success' });
  },
  addCalendar(asked) {
    const { calendarName, title, desc, beginTime, endTime, reminderTime, delete: isGone } = read(api.AddCalendarActionSchema, asked);
    if (isGone) return reply(api.AddCalendarResultSchema, { code: '-2', msg: 'no such calendar' }); // the phone's own is out of reach
    try {
      // Times are milliseconds, and the reminder is rounded down to whole minutes: 900000 gives
      // 15, 90000 gives 1.
      offerToCalendar({
        id: `${calendarName}${beginTime}@vemo`,
        title,
        description: desc,
        start: new Date(Number(beginTime)),
        end: new Date(Number(endTime)),
        reminderMinutes: Math.floor(Number(reminderTime) / 60_000),
      });
      return reply(api.AddCalendarResultSchema, { code: '0' });
    } catch (error) {
      return reply(api.AddCalendarResultSchema, { code: '-2', msg: `${error}` }); // a page may name a day that doesn't exist
    }
  },

  async joinGroup({ groupId }) {
    // The id must come as a string, since a JSON number loses digits above 2^53. The pattern also
    // keeps BigInt from throwing on other text.
    if (typeof groupId !== 'string' || !/^\d{1,19}$/.test(groupId)) return undefined;
    const status = await joinGroup(BigInt(groupId));
    // The status is sent as text, so a missing one reads "null" in quotes.
    return JSON.stringify({ result: `${status ?? null}`, reason: '' });
  },
  async getH5ShareUserList(asked) {
    const { count, userType } = read(api.GetH5ShareUserListActionSchema, asked);
    const { CHAT_LIST, FRIEND } = api.ShareUserListType;
    // A friend list that can't be fetched becomes an empty one, as does an unknown userType.
    const resultList = userType === FRIEND ? await friends(count).catch(() => []) : userType === CHAT_LIST ? recentChats(count) : [];
    return reply(api.GetH5ShareUserListResultSchema, { resultList });
  },

  async appCreateChannel(asked) {
    const { openOwnRoom, ownRoomToKeep } = await import('#features/home/create/ownRoom');
    // When there is a room to keep, it is opened as it stands and the tab the page asked for is
    // ignored.
    const kept = await ownRoomToKeep();
    // Others are in it: a page doesn't change what they do there.
    if (kept) void openRoomByLink(kept, { channel_source: FROM_WEB_PAGE });
    else await openOwnRoom({ tabId: tabOf(asked) }, FROM_WEB_PAGE);
    return undefined;
  },
  /** Congratulates on crystals, and helps to tell others. */
  async mlbbPointShareGuide(asked) {
    const { awardNum, awardScene } = read(api.MLBBPointShareGuideActionSchema, asked);
    const { congratulate } = await import('#features/championship/results/showPrize');
    await congratulate({ awardNumDesc: `${awardNum}`, awardScene });
    return undefined;
  },
  // The page gets its empty answer at once, while matching goes on.
  showFastMatchDialog: (asked) => void quickMatch({ tabId: tabOf(asked) }),
};
