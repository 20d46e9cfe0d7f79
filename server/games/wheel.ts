import { Code } from '@connectrpc/connect';
import type { Question } from '#server/base/json';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { textsIn } from '#server/configuration/names';
import { pickByChance } from '#server/gifts/chance';
import { tellFirstBet } from '#server/room/beans';
import { tellRoom } from '#server/room/news';
import { ANNOUNCED, bannerText, tellWorld } from '#server/room/worldBanners';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { countTurn } from './webGames';

const bets = [10, 50, 100, 500] as const;

/** The fields of the wheel as they stand: how many times the bet each pays, and how often in 1,000 turns. Nine tenths of all coins come back. */
const fields = [
  { times: 2, chance: 130 },
  { times: 0, chance: 207 },
  { times: 5, chance: 35 },
  { times: 1, chance: 200 },
  { times: 0, chance: 207 },
  { times: 10, chance: 12 },
  { times: 0, chance: 206 },
  { times: 50, chance: 3 },
] as const;

/** From so many times the bet on, those in the room hear of it. */
const LUCKY = 5;

const texts = ['Lucky wheel', 'Spin', 'Recharge', 'Network error', 'Share'] as const;

export const describeWheel = (service: Service, uid: bigint, { language }: { language: string }) => ({
  coins: Number(balanceOf(service, uid)),
  bets,
  fields: fields.map(({ times }) => times),
  texts: textsIn(language, texts),
});

function tellWin(service: Service, roomId: bigint, uid: bigint, won: number): void {
  const told = { roomId, uid, values: { coins: String(won) } };
  const content = { case: 'localizableHtmlString' as const, value: bannerText(service, 'world_banner_game', told) };
  tellRoom(service, roomId, { case: 'turnTableWinNotify', value: { message: { content } } });
  if (won >= ANNOUNCED) tellWorld(service, 'world_banner_game', told);
}

/** Takes the bet and pays what it wins in one step: nothing is lost when the page closes while the wheel still turns. */
export function spinWheel(service: Service, uid: bigint, { bet, requestId }: Question<'bet'>) {
  const amount = Number(bet);
  if (!bets.some((one) => one === amount)) throw refusal(Code.InvalidArgument, 'INVALID_AMOUNT', 'This amount can’t be paid');
  return service.database.transaction(() => {
    moveCoins(service, { requestId: `wheel ${uid} ${requestId}`, from: uid, amount, reason: 'lucky wheel' });
    const field = pickByChance(fields, ({ chance }) => chance)!;
    const won = amount * field.times;
    if (won) moveCoins(service, { requestId: `won wheel ${uid} ${requestId}`, to: uid, amount: won, reason: 'won at the lucky wheel' });
    tellFirstBet(service, uid);
    const place = service.database.get<{ room_id: bigint }>('SELECT room_id FROM presence WHERE uid = ?', [uid]);
    if (place) countTurn(service, place.room_id, won);
    if (place && field.times >= LUCKY) tellWin(service, place.room_id, uid, won);
    return { field: fields.indexOf(field), won, coins: Number(balanceOf(service, uid)) };
  });
}
