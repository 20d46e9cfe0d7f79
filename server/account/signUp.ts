import { Code } from '@connectrpc/connect';
import { sharerIn } from '#core/sharedLinks';
import { findLanguage } from '#l10n/languageNames';
import { Auth, type SignUpRequest } from '#proto/auth/auth_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { PushType } from '#proto/offline_push/offline_push_pb';
import { Scope } from '#proto/security/security_pb';
import { deviceOf, languageOf } from '#server/base/caller';
import { createLimit } from '#server/base/limits';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { type NewMessage, sendMessage } from '#server/chat/messages';
import { countryOf } from '#server/configuration/countries';
import { named } from '#server/configuration/names';
import { tellNewcomer } from '#server/contacts/newcomers';
import { follow } from '#server/contacts/newFollowers';
import { notify } from '#server/devices/notices';
import { isUploaded } from '#server/files/uploads';
import { addToBackpack } from '#server/gifts/backpack';
import { giftBox } from '#server/gifts/giftList';
import { coverUrl } from '#server/pictures/pictures';
import { isDrawnFace } from '#server/profile/avatars';
import { soundBirthday } from '#server/profile/people';
import { hasMoved, moveCoins } from '#server/wallet/wallet';
import { gradients } from '#ui/pictures/plugin/colours';
import { accountOf, bindReceiver, createPerson, type NewPerson } from './accounts';
import { forgetValidatedToken, MOST_USES, validatedReceiver } from './codes';
import { hostOf, needsInvitation } from './invitations';
import { hashPassword, soundPassword } from './passwords';
import { openSession } from './sessions';
import { signedIn } from './signIn';

/** Enough to try the gifts before one buys coins. */
const WELCOME_COINS = 1000;
/** Roses to give away at once, and a box to open. */
const WELCOME_GIFTS = [
  { id: 1, amount: 10 },
  { id: giftBox.id, amount: 1 },
];
/** It goes out with every word that the person says. */
const LONGEST_URL = 1000;

/** The account of the app itself, which tells its news */
const VEMO = { type: PeerType.SYSTEM, id: 10_000n };
const greeting: NewMessage['payload'] = {
  content: {
    case: 'imageText',
    value: {
      image: coverUrl('party-popper', gradients.brand),
      localizableTitle: { id: 'login_reg_basic_title', defaultValue: 'Welcome to Vemo' },
      localizableContent: {
        id: 'welcome_house_company',
        defaultValue: 'Until your friends are here, people of the house keep you company: Vemo plays them, they aren’t real.',
      },
      url: 'ombrel://main?tab=entertainment',
    },
  },
};

/** Apps send this day for whom they haven't asked: nobody shall be of an age that they never told. */
const isAsked = ({ year, month, day }: { year: number; month: number; day: number }) =>
  year > 0 && !(year === 2000 && month === 1 && day === 1);

/** What a newcomer tells of themselves, as far as it can be kept. */
function newPersonOf(service: Service, request: SignUpRequest, language: string): NewPerson {
  const { nickname, gender, birthday, country, clientCountry, avatar } = request;
  if (!nickname.trim()) throw refusal(Code.InvalidArgument, 'INVALID_NICKNAME', 'Please choose a nickname');
  return {
    nickname: nickname.trim(),
    gender,
    birthday: birthday && isAsked(birthday) ? soundBirthday(birthday.year, birthday.month, birthday.day, service.now()) : undefined,
    country: countryOf(country || clientCountry, 'en')?.code,
    language: findLanguage([request.language]) ?? language,
    avatarKey: avatar.case === 'avatarKey' && (isDrawnFace(avatar.value) || isUploaded(service, 'image', avatar.value)) ? avatar.value : '',
    avatarUrl: avatar.case === 'url' ? avatar.value.slice(0, LONGEST_URL) : '',
  };
}

/** A greeting, and coins and gifts once for each number or mailbox, however often its account is deleted and made anew. */
function welcome(service: Service, uid: bigint, receiver: string): void {
  const requestId = `welcome ${service.seal.sign(receiver)}`;
  // Who came by an invitation has not shown that the number is theirs.
  if (!needsInvitation(receiver) && !hasMoved(service, requestId)) {
    moveCoins(service, { requestId, to: uid, amount: WELCOME_COINS, reason: 'welcome' });
    for (const { id, amount } of WELCOME_GIFTS) addToBackpack(service, uid, id, amount);
  }
  sendMessage(service, { sender: VEMO, receiver: { type: PeerType.USER, id: uid }, payload: greeting });
}

export function routes(router: Router, service: Service) {
  const { database } = service;
  const uses = createLimit(MOST_USES, 60, service.now);

  router.rpc(Auth.method.signUp, async (request, context) => {
    const receiver = validatedReceiver(service, request.validatedToken, Scope.SIGN_UP);
    uses.count(request.validatedToken);
    const host = request.invCode && hostOf(service, request.invCode);
    const password = request.password && (await hashPassword(soundPassword(request.password)));
    function create() {
      if (accountOf(service, receiver))
        throw refusal(Code.AlreadyExists, 'ALREADY_SIGNED_UP', 'This account exists already, please sign in');
      const created = createPerson(service, newPersonOf(service, request, languageOf(context)));
      bindReceiver(service, created, receiver);
      if (password) database.run('UPDATE account SET password = ? WHERE uid = ?', [password, created]);
      forgetValidatedToken(service, request.validatedToken);
      welcome(service, created, receiver);
      // Anybody can know a code: whether the two become friends is for who has invited to say.
      if (host) follow(service, created, host);
      return created;
    }
    return () => {
      const uid = database.transaction(create);
      tellNewcomer(service, uid, request.nickname.trim());
      const sharer = sharerIn(request.statisticsInfo?.shareTrace ?? '');
      if (sharer && sharer !== host) {
        const text = (language: string) => named('Has come to Vemo by your link', language);
        notify(service, sharer, { type: PushType.PUSH_TYPE_FOLLOW, by: uid, text, link: `ombrel://myHome?uid=${uid}` });
      }
      return { ...signedIn(service, uid, openSession(service, uid, deviceOf(context))), avatarUploaded: Boolean(request.avatar.case) };
    };
  });
}
