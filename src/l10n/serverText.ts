import { logError } from '#core/log';
import type { LocalizableString, NamedArgumentsV2_Argument } from '#proto/core/text_pb';
import { textByName } from './byName';
import { formatMessage, ownText, placesIn } from './messages';

type Write = (value: string) => string;

const argumentText = ({ value }: NamedArgumentsV2_Argument, written: Write): string =>
  value.case === 'localizableArg' ? format(value.value, written) : written(value.value ?? '');

function argumentsOf({ arguments: given }: LocalizableString, written: Write): Record<string, string> {
  const change = <Value>(args: Readonly<Record<string, Value>>, read: (value: Value) => string) =>
    Object.fromEntries(Object.entries(args).map(([name, value]) => [name, read(value)]));
  if (given.case === 'namedArguments') return change(given.value.args, written);
  return given.case === 'namedArgumentsV2' ? change(given.value.args, (argument) => argumentText(argument, written)) : {};
}

const escaped = (value: string): string => value.replace(/[<>&"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

function format(text: LocalizableString | undefined, written: Write): string {
  if (!text) return '';
  try {
    const values = argumentsOf(text, written);
    const own = text.id ? (ownText(text.id) ?? textByName(text.id)) : undefined;
    // Values that the service left out would be read as "undefined".
    const isComplete = own && placesIn(own).every((name) => name in values);
    return formatMessage(isComplete ? own : text.defaultValue, values);
  } catch (error) {
    logError('i18n localizer', 'formatIgnoringPound has error', error);
    return text.defaultValue;
  }
}

/**
 * A text that the service names by a key, in the current language; else as the service wrote it. A view that asks
 * while it draws is drawn again when the language changes.
 */
export const formatIgnoringPound = (text: LocalizableString | undefined): string => format(text, (value) => value);

/** The same for a text with markup. What people call themselves stays what it is, and makes no link of its own. */
export const markupOf = (text: LocalizableString | undefined): string => format(text, escaped);

/** The words of a text with markup */
export const withoutMarkup = (html: string): string => html.replace(/<[^>]*>/g, ' ').trim();
