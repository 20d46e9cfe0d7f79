import { openPage } from '#core/pages';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { Tip, tipKindOf, tipTextOf } from '../conversation/tips';
import type { CardProps } from './card';
import { noticeLook } from './notices';

interface Way {
  text?: PlainMessageKey;
  action: PlainMessageKey;
  colour: string;
  open: () => unknown;
}

/** Tips that lead somewhere, by their kind */
const ways: Readonly<Record<number, Way>> = {
  [Tip.hasBlocked]: {
    text: 'im_message_error_block_message',
    action: 'im_message_error_block_message_highlight',
    colour: 'text-accent',
    open: () => openPage('mySettingBlackList'),
  },
  [Tip.cantAnswer]: { action: 'privacy_app_im_tips_button', colour: 'text-[#FF7421]', open: () => openPage('myPrivacy') },
};

/** Stands over the first words between people who don't know each other. */
export const SafetyTip = () => (
  <p class={noticeLook}>
    {lookupMessage('im_security_tip')} {lookupMessage('im_security_button_txt')}
  </p>
);

/** Says why a message could not be sent or answered, and what can be done about it. */
export function TipNotice({ message }: Pick<CardProps, 'message'>) {
  const way = ways[tipKindOf(message)];
  if (!way) return <p class={noticeLook}>{tipTextOf(message)}</p>;
  return (
    <button type="button" class={`pressable block w-[calc(100%-48px)] ${noticeLook}`} onClick={() => void way.open()}>
      {way.text ? lookupMessage(way.text) : tipTextOf(message)}{' '}
      <span class={`font-semibold ${way.colour}`}>{lookupMessage(way.action)}</span>
    </button>
  );
}
