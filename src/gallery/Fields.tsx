/*
 * Draws the writing controls, each tied to a signal that is handed over whole instead of by its
 * value. No change handlers are passed, so the signal is the only link between a field and its
 * text, and a change to it doesn't redraw the whole section. Fields given the same signal share
 * one text.
 */
import { useSignal } from '@preact/signals';
import { CodeInput } from '#ui/write/CodeInput';
import { DateField } from '#ui/write/DateField';
import { SearchField } from '#ui/write/SearchField';
import { TextField } from '#ui/write/TextField';
import { Specimen } from './Specimen';

export function Fields() {
  const name = useSignal('');
  const story = useSignal('I sing on Fridays.');
  // Left incomplete to suit the error beside it, which is a fixed text and stays whatever is
  // typed.
  const mail = useSignal('ann@');
  const secret = useSignal('rabbit hole');
  const search = useSignal('');
  const found = useSignal('Karaoke');
  // Two digits leave both the four and the six digit input partly filled, as they share this
  // signal.
  const code = useSignal('12');
  const wrong = useSignal('1234');
  const day = useSignal('2001-05-23');
  return (
    <>
      <Specimen name="TextField" class="grid gap-4">
        <TextField value={name} label="Nickname" showLabel hint="How others call you" maxLength={20} counter />
        <TextField value={story} label="About you" lines={3} maxLength={50} counter />
        <TextField value={mail} label="E-mail" type="email" error="This address is not complete." />
        <TextField value={secret} label="Password" type="password" clearable />
      </Specimen>
      <Specimen name="SearchField" class="grid gap-3">
        <SearchField value={search} hint="Nickname or ID" />
        <SearchField value={found} hint="Nickname or ID" />
      </Specimen>
      <Specimen name="CodeInput: four and six digits, wrong code, disabled" class="grid gap-3">
        <CodeInput value={code} label="Verification code" length={4} />
        <CodeInput value={code} label="Verification code" length={6} />
        <CodeInput value={wrong} label="Verification code" length={4} failed />
        <CodeInput value={wrong} label="Verification code" length={4} disabled />
      </Specimen>
      <Specimen name="DateField" class="grid gap-3">
        <DateField value={day} label="Birthday" />
        <DateField value={day} label="Start" time />
      </Specimen>
    </>
  );
}
