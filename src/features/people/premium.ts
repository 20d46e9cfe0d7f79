import { create } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { openPage } from '#core/pages';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import { serviceUrl } from '#core/rpc/serviceUrl';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { openBox } from '#core/store/box';
import { type GetUserPremiumInfoResp, GetUserPremiumInfoRespSchema, Premium, PushEventSchema } from '#proto/premium/premium_pb';

/** The membership of the signed-in person, with its picture; without `premiumInfo` they have none. */
export const premium = signal<GetUserPremiumInfoResp>(create(GetUserPremiumInfoRespSchema));

/** What the ranks bring and cost. `source` says from where. */
export const openPremium = (source: 'profile' | 'tag'): Promise<unknown> =>
  openPage('webview', { url: serviceUrl(`/omcCommonality/wapp/noble-level/?fullScreen=0&source=${source}`) });

/** Asks how it stands. When nobody answers, what is known stays. */
export async function refreshPremium(): Promise<void> {
  const uid = currentUserId.peek();
  const answer = await unaryCall(Premium.method.getUserPremiumInfo, {}, { silent: true });
  if (uid !== currentUserId.peek()) return;
  premium.value = answer;
  await (await openBox('premium', GetUserPremiumInfoRespSchema)).set(`${uid}_premium_info_cache`, answer);
}

/** Keeps it for the next start, and hears when it begins, changes and ends. */
export async function keepPremium(session: Scope): Promise<void> {
  session.own(() => {
    premium.value = create(GetUserPremiumInfoRespSchema);
  });
  const refresh = whenHeard(refreshPremium, session);
  subscribePush(
    PushEventSchema,
    ({ uid, info, event }) => {
      if (uid !== currentUserId.peek() || !event.case) return;
      premium.value = { ...premium.peek(), premiumInfo: event.case === 'pushEventExpired' ? undefined : info };
      refresh();
    },
    session,
  );
  const kept = (await openBox('premium', GetUserPremiumInfoRespSchema)).get(`${currentUserId.peek()}_premium_info_cache`);
  if (kept && !session.ended && !premium.peek().displayUi) premium.value = kept;
}
