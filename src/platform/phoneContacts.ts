interface ContactPicker {
  select(properties: readonly ['tel'], options: { multiple: true }): Promise<readonly { tel: readonly string[] }[]>;
}
const picker = () => (globalThis.navigator as (Navigator & { contacts?: ContactPicker }) | undefined)?.contacts;

/** Phones let a page ask for some of their contacts, and show the list themselves; other devices have none. */
export const hasPhoneContacts = (): boolean => typeof picker()?.select === 'function';

/** The numbers of those whom the person has chosen; none when they have changed their mind. */
export async function choosePhoneNumbers(): Promise<readonly string[]> {
  const chosen = (await picker()?.select(['tel'], { multiple: true })) ?? [];
  return chosen.flatMap(({ tel }) => tel.slice(0, 1));
}
