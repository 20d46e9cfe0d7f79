import { takeTurn } from '#core/store/howOften';

/** Heroes of the game that most people here play, and what its players write when they look for company */
const words = new Set(
  `
  miya balmond saber nana tigreal rafaela eudora zilong layla esmeralda clint alpha lancelot lesley angela guinevere
  borg ling alice alucard karina akai franco bane bruno fanny minotaur lolita hayabusa freya gord natalia kagura chou
  sun ruby moskov johnson cyclops estes hilda aurora vexana roger karrie gatotkaca harley irithel grock argus odette
  diggie hylos zhask helcurt pharsa jawhead gusion valir martis uranus hanabi kaja selena aldous claude vale leomord
  lunox hanzo belerick kimmy thamuz harith minsitthar kadita faramis badang khurfa granger terizla dyrroth lylia baxia
  masha wanwan silvanna cecilion carmilla atlas popol zhong luo benedetta khaleed barats brody yve mathilda paquito gloo
  beatrix phoveus natan aulus aamon valentina edith floryn yin melissa xavier mlbb ml rank ranked class lover magic mc
  diroom room droom yuk ayo ayok ayoo ayooo ayoooo ayooooo ayoooooo ayooooooo ayoooooooo yu yoo yoi yok woi main maen
  men mabar mabr mbarr mbar babar gas login push ikut ikutan ikutt ikuttt ngikut mengikuti ikutn id
`
    .trim()
    .split(/\s+/),
);

/** Whether a text sounds as if somebody wanted to play together. */
export const isAboutPlaying = (text: string): boolean =>
  text
    .toLowerCase()
    .split(/[^a-z]/)
    .some((word) => words.has(word));

/** Whether it is time to propose a game after a text: not more than once an hour in a conversation. */
export function wantsTeamUpTip(sessionId: string, text: string): boolean {
  const key = `team_up_guild_time_storage_container_${sessionId}`;
  return isAboutPlaying(text) && takeTurn({ key, every: 3_600_000 });
}
