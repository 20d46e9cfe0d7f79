import { GroupSourceType, ValidationSetting } from '#proto/group/enums_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { sendMessage } from '#server/chat/messages';
import { createGroup } from '#server/groups/membership';
import { people, uidCalled } from './people';

const FAMILY = 'Halo-halo Club';
/** Its founder looks at who comes. */
const CHECKED = 'Aprende idiomas';
/** Groups that belong to a topic of posts. */
const topicOf: Readonly<Record<string, string>> = { 'Karaoke Nusantara': 'Karaoke', 'أغاني زمان': 'Karaoke' };

/** The groups of a new world: founder, name, introduction, what it is about (see `choices.ts`), what was said. */
type GroupLine = readonly [string, string, string, number, readonly string[]];

// biome-ignore format: one line for each group
const groups: readonly GroupLine[] = [
  ['Emily', 'Night owls', 'For everybody who is still awake. Be kind.', 12, ['Who can’t sleep tonight?', 'Me, as always', 'Tea and a story, then']],
  ['Bagas', 'Mabar Santai', 'Main bareng tiap malam, tanpa marah-marah', 1, ['Kurang satu orang, ada yang mau?', 'Gas, lima menit lagi', 'Siap, aku tank']],
  ['Dewi Lestari', 'Karaoke Nusantara', 'Lagu lama, lagu baru, semua boleh nyanyi', 5, ['Besok duet ya', 'Aku pilih lagunya']],
  ['Nour', 'أغاني زمان', 'لكل من يحب الطرب الأصيل', 7, ['مساء الخير يا جماعة', 'مساء النور، مين يغني الليلة؟', 'دوري أنا']],
  ['Faisal', 'ديوانية الأصدقاء', 'سوالف وضحك كل ليلة', 6, ['القهوة جاهزة', 'جاي في الطريق']],
  ['Maria Clara', 'Halo-halo Club', 'Food, friends and too many memes', 11, ['Best adobo recipe, go!', 'My lola’s. End of discussion.']],
  ['Lucas', 'Squad sem tóxico', 'Respeito primeiro, vitória depois', 2, ['Treino às nove?', 'Fechado']],
  ['Elif', 'Çay ve Dizi', 'Bu hafta ne izliyoruz?', 8, ['Spoiler yok lütfen', 'Söz']],
  ['Valentina', 'Aprende idiomas', 'Practice English and Spanish together', 10, ['What does "sobremesa" mean?', 'The best part of lunch']],
  ['Marcus', 'Sunday Football', 'Scores, line-ups, friendly shouting', 9, ['What a match!', 'We don’t talk about it']],
];

/** Who speaks this person's language: friends are called into these groups, and want to understand what is said there. */
function speakLike(nickname: string) {
  const language = people.find(([name]) => name === nickname)?.[4];
  return people.filter(([name, , , , spoken]) => name !== nickname && spoken === language);
}

/** Lets people of a new world meet in groups and say something there. */
export function formGroups(service: Service, random: Random): void {
  for (const [founder, name, introduction, topic, talk] of groups) {
    const owner = uidCalled(founder);
    const speakers = speakLike(founder);
    const members = Array.from({ length: 6 + random.below(20) }, () => uidCalled(random.pick(speakers)[0]));
    const postsAbout = service.database.get<{ id: bigint }>('SELECT id FROM topic WHERE name = ?', [topicOf[name] ?? '']);
    const id = createGroup(
      service,
      {
        owner,
        name,
        introduction,
        tag_ids: JSON.stringify([`${topic}`]),
        family: BigInt(name === FAMILY),
        validation: BigInt(name === CHECKED ? ValidationSetting.SETTING_ON : ValidationSetting.SETTING_OFF),
        ...(postsAbout && { source_type: BigInt(GroupSourceType.SOURCE_TAB), source_id: postsAbout.id }),
      },
      members,
    );
    // Rooms for games invite into the group of their owner.
    service.database.run('UPDATE room SET fan_group = ?, shows_fan_group = 1 WHERE owner_uid = ?', [id, owner]);
    talk.forEach((content, index) => {
      const sender = { type: PeerType.USER, id: index % 2 ? members[index]! : owner };
      const payload = { content: { case: 'textMessage', value: { content } } } as const;
      sendMessage(service, { sender, receiver: { type: PeerType.GROUP, id }, payload });
    });
  }
}
