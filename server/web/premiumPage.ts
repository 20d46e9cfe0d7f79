/*
 * Answers the page that sells premium ranks. describePremium puts the balance and each rank's
 * price, decorations and remaining days into plain numbers and translated texts; buyPremium hands
 * a purchase to joinPremium.
 */
import { DAY_MS } from '#core/clock';
import type { Question } from '#server/base/json';
import type { Service } from '#server/base/service';
import { named, textsIn } from '#server/configuration/names';
import { decorationOf } from '#server/profile/decorations';
import { joinPremium, premiumOf, premiumRanks } from '#server/profile/premium';
import { balanceOf } from '#server/wallet/wallet';

const texts = ['Aristocracy', 'Not enough coins', 'Each lasts for 30 days.', 'Network error', 'Cancel', 'Confirm'] as const;

/** What each rank costs and brings, and how long the person has theirs. */
export function describePremium(service: Service, uid: bigint, { language }: { language: string }) {
  // Without a rank of their own, a person is offered all of them. With level 3, levels 1 and 2
  // aren't sold, but 3 and above are. A rank that ends in 1.2 days shows 2 days left.
  const own = premiumOf(service, uid);
  const name = (text: string) => named(text, language);
  return {
    texts: textsIn(language, texts),
    coins: Number(balanceOf(service, uid)),
    ranks: premiumRanks.map((rank) => ({
      level: rank.level,
      name: name(rank.name),
      price: rank.price,
      isSold: !own || own.rank.level <= rank.level,
      daysLeft: own?.rank === rank ? Math.ceil((own.endsAt - service.now()) / DAY_MS) : 0,
      brings: rank.decorationIds.flatMap((id) => {
        // An ID without a decoration is left out of the list.
        const decoration = decorationOf(id);
        return decoration ? { name: name(decoration.name), picture: decoration.picture } : [];
      }),
    })),
  };
}

export function buyPremium(service: Service, uid: bigint, { level, requestId }: Question<'level'>) {
  joinPremium(service, uid, Number(level), String(requestId));
  return {};
}
