/*
 * Handles applications to become a companion, from the first draft of a form to the answer. A
 * draft is stored as a row per person and game, sending it sets its time, and
 * `examineApplications` later turns it into a skill or writes down a refusal. The status that
 * people see isn't stored but worked out from these rows and from whether they are companions
 * already. Pushes and requests both take it from `statusOf`, so they agree.
 */
import { create, fromBinary } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { CompanionAuditStatus as Status } from '#proto/core/enums_pb';
import { TagCollectionSchema } from '#proto/core/tags/tags_pb';
import { GameAccompany, RankLimitType } from '#proto/game_accompany/game_accompany_pb';
import { AccompanyAuditStatusPushSchema } from '#proto/gameaccompany/order_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import { packed } from '#server/base/records';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { services } from '#server/profile/tagCollections';
import { RANKED_GAME, standingOf } from '#server/profile/tags';
import { phoneOf } from './centre';
import { formOf, keepSkill, readForm } from './skillForm';
import { isCompanion, type Skill } from './skills';

/** So long somebody looks at an application. */
const LOOK_MS = 6000;
/**
 * What a new skill costs until the form says otherwise.
 */
const FIRST_PRICE = 60n;
const SHORTEST_INTRODUCTION = 10;
/** Who is hired for the game with ranks has left its lowest ones. */
const LOWEST_PLACE = 2;

/**
 * `sent_at` and `refused` together give the state: null and '' is a draft, a time means that it
 * waits, and null with a text means that it was refused. An accepted application has no row any
 * more.
 */
interface Application {
  uid: bigint;
  collection: string;
  form: Uint8Array;
  sent_at: bigint | null;
  refused: string;
}

/**
 * The blank skill under every form: `readForm` starts from it, and a game that hasn't been begun
 * is shown with these values.
 */
const newSkill = (uid: bigint, collection: string): Skill => ({
  uid,
  collection,
  price: FIRST_PRICE,
  discount: 100n,
  introduction: '',
  voice: '',
  voice_seconds: 0n,
  buy_n: 0n,
  call_price: 0n,
  win_rank: '',
  greeting: '',
  greeting_away: '',
});

/**
 * Rebuilds the skill from the stored bytes each time, so the draft shown and the application
 * examined are read in the same way.
 */
const skillIn = (service: Service, { uid, collection, form }: Application): Skill =>
  readForm(service, newSkill(uid, collection), fromBinary(TagCollectionSchema, form));

/**
 * Places 0 and 1 are too low, 2 is enough. A negative place means that no rank is shown, which
 * isn't "below" here; `objectionTo` has its own answer for that.
 */
const isBelowRank = (service: Service, uid: bigint) => {
  const { place } = standingOf(service, uid);
  return place >= 0 && place < LOWEST_PLACE;
};

/** Why somebody can't be hired for this yet, in English; nothing when they can. */
function objectionTo(service: Service, { uid, collection, introduction }: Skill): string {
  // Seven digits count as a number even with spaces or hyphens between them: "0151 234 56 78" is
  // caught, "12 34 56" isn't. An @ counts only with a letter, digit or underscore right after it.
  if (/(\d[\s-]*){7}|https?:|www\.|@\w/i.test(introduction))
    return 'Please leave numbers, links and addresses out of your introduction: customers write to you here';
  // Spreading counts code points, so a simple emoji is one character and not two. Nine are too
  // few, ten are enough.
  if ([...introduction].length < SHORTEST_INTRODUCTION) return 'Please tell customers a little more about how you play';
  if (collection !== RANKED_GAME) return '';
  // Has to be asked before the comparison, because `isBelowRank` is false for somebody without a
  // rank and would let them through.
  if (standingOf(service, uid).place < 0) return 'Please show your rank on your game card first';
  return isBelowRank(service, uid) ? 'Your MLBB rank is not high enough' : '';
}

/**
 * Works the status out anew, so it has to be called after the rows have changed.
 */
function tell(service: Service, uid: bigint): void {
  service.pushToUser(uid, AccompanyAuditStatusPushSchema, { userId: uid, accompanyStatus: statusOf(service, uid).companionStatus });
}

/** Looks at what people have applied for, and says yes, or no and why. */
export function examineApplications(service: Service): void {
  const { database, now } = service;
  // Sent at 10000, an application is due from 16000 on. Drafts and refused ones have NULL in
  // `sent_at`, which no comparison matches, so they are left alone.
  const waiting = database.all<Application>('SELECT * FROM companion_application WHERE sent_at <= ?', [now() - LOOK_MS]);
  each(service, waiting, (application) => {
    const { uid, collection } = application;
    const skill = skillIn(service, application);
    const objection = objectionTo(service, skill);
    if (objection) {
      // The row stays with its form, so the person can correct it instead of starting again.
      // Without its time it no longer waits and isn't examined again until it is sent.
      database.run('UPDATE companion_application SET sent_at = NULL, refused = ? WHERE uid = ? AND collection = ?', [
        objection,
        uid,
        collection,
      ]);
    } else {
      // The skill is kept before the application goes, so a failure in between doesn't lose what
      // was filled in.
      keepSkill(service, skill);
      database.run('DELETE FROM companion_application WHERE uid = ? AND collection = ?', [uid, collection]);
    }
    tell(service, uid);
  });
}

function statusOf(service: Service, uid: bigint): { companionStatus: Status; refused: string } {
  const own = service.database.all<Application>('SELECT * FROM companion_application WHERE uid = ?', [uid]);
  const isWaiting = own.some(({ sent_at }) => sent_at !== null);
  // With several refusals the first one found is told.
  const refused = own.find((application) => application.refused)?.refused ?? '';
  // A companion never falls back to review or refused: a further game only adds "waiting", and a
  // refusal only its reason.
  if (isCompanion(service, uid)) {
    return { companionStatus: isWaiting ? Status.USER_AUDIT_STATUS_ADD_SKILL : Status.UserAuditStatus_Success, refused };
  }
  // While something is being looked at, an older refusal isn't shown.
  if (isWaiting) return { companionStatus: Status.UserAuditStatus_Review, refused: '' };
  return { companionStatus: refused ? Status.UserAuditStatus_Reject : Status.UserAuditStatus_Nil, refused };
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  // What somebody has filled in before stands there again.
  router.rpc(GameAccompany.method.getSkillConfig, (_request, context) => {
    const uid = callerOf(context);
    const begun = database.all<Application>('SELECT * FROM companion_application WHERE uid = ?', [uid]);
    return {
      tags: services.map(({ id }) => {
        const application = begun.find(({ collection }) => collection === id);
        return formOf(application ? skillIn(service, application) : newSkill(uid, id), languageOf(context));
      }),
      skillLimit: services.length,
    };
  });

  router.rpc(GameAccompany.method.createSkill, ({ tags = create(TagCollectionSchema) }, context) => {
    const uid = callerOf(context);
    if (!services.some(({ id }) => id === tags.id))
      throw refusal(Code.InvalidArgument, 'SKILL_NOT_FOUND', 'This service is not offered any more');
    if (database.get('SELECT 1 FROM companion_skill WHERE uid = ? AND collection = ?', [uid, tags.id]))
      throw refusal(Code.AlreadyExists, 'SKILL_EXISTS', 'You offer this already');
    // One waiting application blocks new forms for every game, not only for its own.
    if (database.get('SELECT 1 FROM companion_application WHERE uid = ? AND sent_at IS NOT NULL', [uid]))
      throw refusal(Code.FailedPrecondition, 'UNDER_REVIEW', 'Your last application is still being looked at');
    // The result isn't used: the form is read before anything is written, so if that throws, the
    // old rows stay as they are.
    readForm(service, newSkill(uid, tags.id), tags);
    database.run("DELETE FROM companion_application WHERE uid = ? AND refused <> ''", [uid]); // the next answer is about this one
    // Who begins also shows who they are, and then sends all of it.
    database.run(
      `INSERT INTO companion_application (uid, collection, form, sent_at) VALUES (?1, ?2, ?3, ?4)
       ON CONFLICT DO UPDATE SET form = ?3, sent_at = ?4, refused = ''`,
      [uid, tags.id, packed(TagCollectionSchema, tags), isCompanion(service, uid) ? now() : null],
    );
    return {};
  });

  router.rpc(GameAccompany.method.applyCompanion, (_request, context) => {
    const uid = callerOf(context);
    if (!phoneOf(service, uid)) throw refusal(Code.FailedPrecondition, 'PHONE_MISSING', 'Please add your phone number');
    if (!database.get("SELECT 1 FROM album_photo WHERE uid = ? AND collection = ''", [uid]))
      throw refusal(Code.FailedPrecondition, 'PHOTO_MISSING', 'Please add a photo of yourself');
    // Sends all drafts at once, for several games too, and refused ones again as they stand.
    // Waiting ones keep their time, so asking twice doesn't delay them. No changed row means that
    // there was nothing to send.
    const sent = database.run("UPDATE companion_application SET sent_at = ?, refused = '' WHERE uid = ? AND sent_at IS NULL", [now(), uid]);
    if (!sent) throw refusal(Code.FailedPrecondition, 'SKILL_MISSING', 'Please choose a game first');
    tell(service, uid);
    return {};
  });

  router.rpc(GameAccompany.method.getCompanionStatus, (_request, context) => {
    const uid = callerOf(context);
    const { companionStatus, refused } = statusOf(service, uid);
    // The refusal is stored in English and put into the caller's language only here. Who isn't
    // hired yet gets the id 0.
    return { companionId: isCompanion(service, uid) ? uid : 0n, companionStatus, rejectedReason: named(refused, languageOf(context)) };
  });

  router.rpc(GameAccompany.method.mlbbRankLimit, (_request, context) => ({
    type: isBelowRank(service, callerOf(context)) ? RankLimitType.LIMIT_TYPE_BAN : RankLimitType.LIMIT_TYPE_UNDEFINED,
  }));
}
