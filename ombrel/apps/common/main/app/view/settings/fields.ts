/*
 * Turns plain values and callbacks into form fields for the settings groups. Both functions append
 * one new div per field to the given place and report changes through the callback; they neither
 * clear the place nor store a value.
 */
import { CheckBox, type CheckState } from '../../../lib/component/fields/CheckBox.ts';
import { RadioBox } from '../../../lib/component/fields/RadioBox.ts';

const slotIn = (place: HTMLElement): HTMLElement => place.appendChild(document.createElement('div'));

/** Offers values of which one holds. */
export function addOptions<Value>(
  place: HTMLElement,
  name: string,
  options: readonly (readonly [Value, string])[],
  current: Value,
  choose: (value: Value) => void,
): void {
  // The shared name makes the boxes one radio group, such as "file-units". A change that reports
  // false is ignored, so choose gets only a value that became chosen.
  for (const [value, labelText] of options)
    new RadioBox({ el: slotIn(place), labelText, name: `file-${name}`, checked: value === current }).on(
      'change',
      (_field: RadioBox, isChosen: boolean) => isChosen && choose(value),
    );
}

export function addSwitch(
  place: HTMLElement,
  labelText: string,
  value: boolean,
  turn: (isOn: boolean) => void,
  disabled = false,
): void {
  // Any state other than 'checked' is reported as off.
  new CheckBox({ el: slotIn(place), labelText, value, disabled }).on('change', (_field: CheckBox, state: CheckState) =>
    turn(state === 'checked'),
  );
}
