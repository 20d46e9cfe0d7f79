/** How letters of Devanagari are typed with Latin ones; consonants have an "a" behind them unless another vowel follows. */
const consonants: Readonly<Record<string, string>> = Object.fromEntries(
  'क=k ख=kh ग=g घ=gh ङ=n च=ch छ=ch ज=j झ=jh ञ=n ट=t ठ=th ड=d ढ=dh ण=n त=t थ=th द=d ध=dh न=n प=p फ=f ब=b भ=bh म=m य=y र=r ल=l व=v श=sh ष=sh स=s ह=h'
    .split(' ')
    .map((pair) => pair.split('=')),
);
const vowels: Readonly<Record<string, string>> = Object.fromEntries(
  'अ=a आ=a इ=i ई=i उ=u ऊ=u ऋ=ri ए=e ऐ=ai ओ=o औ=au ऑ=o ा=a ि=i ी=i ु=u ू=u ृ=ri े=e ै=ai ो=o ौ=au ॉ=o ्= ं=n ँ=n ः=h'
    .split(' ')
    .map((pair) => pair.split('=')),
);

/** Hindi is typed in both scripts, and in Latin letters as everybody likes: "क्या", "kyaa" and "kya" are one word. */
export function soundOf(word: string): string {
  const letters = word.replace(/़/g, '');
  let sound = '';
  [...letters].forEach((letter, place) => {
    const follows = letters[place + 1] ?? '';
    const hasVowel = follows in vowels && !'ंँः'.includes(follows);
    sound += letter in consonants ? consonants[letter] + (hasVowel || !follows ? '' : 'a') : (vowels[letter] ?? letter);
  });
  if (sound !== letters) sound = sound.replace(/([aeiou][^aeiou]{1,2})a(?=[^aeiou]{1,2}[aeiou])/g, '$1'); // "karate" is said "karte"
  return sound
    .replace(/aa+/g, 'a')
    .replace(/ee+|ii+/g, 'i')
    .replace(/oo+|uu+/g, 'u')
    .replace(/w/g, 'v')
    .replace(/z/g, 'j')
    .replace(/ph/g, 'f')
    .replace(/chh|chch|cch/g, 'ch');
}
