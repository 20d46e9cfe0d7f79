/*
 * Builds the test shop from three functions, so that the address and the language are looked up
 * when the shop asks for them.
 */
import { serviceUrl } from '#core/rpc/serviceUrl';
import { currentLanguage, lookupMessage } from '#l10n';
import { createTestShop } from '#platform/testShop';
import { showTwoButtonDialog } from '#ui/overlay';

/** Where this device buys. */
export const shop = createTestShop({
  address: () => serviceUrl(''),
  language: () => currentLanguage.value,
  // Any result but exactly true counts as a no.
  confirm: async ({ title, description, price }) =>
    (await showTwoButtonDialog({
      title: `${title} · ${price}`,
      message: description,
      confirmLabel: lookupMessage('present_recharge'),
      name: 'test_shop',
    })) === true,
});
