/** Heroes that a customer can ask for, with their role. */
// biome-ignore format: one line for each role
export const heroes: readonly (readonly [role: string, name: string])[] = [
  ...['Tigreal', 'Franco', 'Akai', 'Khufra', 'Atlas', 'Belerick'].map((name) => ['Tank', name] as const),
  ...['Alucard', 'Zilong', 'Chou', 'Ruby', 'Esmeralda', 'Yu Zhong'].map((name) => ['Fighter', name] as const),
  ...['Saber', 'Karina', 'Fanny', 'Gusion', 'Lancelot', 'Ling'].map((name) => ['Assassin', name] as const),
  ...['Eudora', 'Kagura', 'Lunox', 'Pharsa', 'Valir', 'Cecilion'].map((name) => ['Mage', name] as const),
  ...['Layla', 'Miya', 'Bruno', 'Claude', 'Granger', 'Wanwan'].map((name) => ['Marksman', name] as const),
  ...['Rafaela', 'Estes', 'Angela', 'Diggie', 'Mathilda', 'Floryn'].map((name) => ['Support', name] as const),
];
