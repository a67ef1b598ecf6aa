/*
 * Decodes one record of form field data into a w:ffData element. A cursor moves through strings
 * and numbers of varying length, so the order of the reads has to match the layout of the record.
 * The lowest bits of the flags give the kind, which decides what is read after the name and
 * whether a check box, a drop-down list or a text input closes the element.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';

/**
 * Zero passes, so a default or a result of 0 is still written; only missing and empty values drop
 * out.
 */
const value = (name: string, said: string | number | undefined): XmlElement | undefined =>
  said === undefined || said === '' ? undefined : xml(name, { 'w:val': said });

const textKinds = ['regular', 'number', 'date', 'currentDate', 'currentTime', 'calculated'];
const unset = 25;

/** What a field of a form says of itself: its name, and what can be filled in. */
export function readFormField(data: Bytes, location: number): XmlElement | undefined {
  // The record starts with its whole length, then the length of its header. With 200 and 68, the
  // field is the 132 bytes from location + 68.
  const field = data.part(location + data.u16(location + 4), data.i32(location) - data.u16(location + 4));
  if (field.u32(0) !== 0xffffffff) return undefined;
  const flags = field.u16(4);
  const kind = flags & 3;
  // Flags of 0x65 give kind 1 and result 25, which stands for no result, so that w:checked is left
  // out.
  const result = (flags >> 2) & 31;
  let at = 10;
  const text = (): string => {
    const length = field.u16(at);
    const found = field.letters(at + 2, length);
    // Steps over two bytes of length, the letters, and two more bytes behind them. List entries
    // lack those last two, so they are read by their own code below.
    at += 4 + length * 2;
    return found;
  };
  const name = text();
  const usualText = kind === 0 ? text() : '';
  const usual = kind === 0 ? 0 : field.u16(at);
  if (kind !== 0) at += 2;
  const format = text();
  // The four calls share the cursor and run from left to right, so these names cannot be
  // reordered.
  const [help, status, onEntry, onExit] = [text(), text(), text(), text()];
  const own = (bit: number): string => (flags & bit ? 'text' : 'autoText');
  const element = xml(
    'w:ffData',
    {},
    value('w:name', name),
    xml('w:enabled', { 'w:val': flags & 0x200 ? 0 : undefined }),
    xml('w:calcOnExit', { 'w:val': flags & 0x4000 ? undefined : 0 }),
    value('w:entryMacro', onEntry),
    value('w:exitMacro', onExit),
    help ? xml('w:helpText', { 'w:type': own(0x80), 'w:val': help }) : undefined,
    status ? xml('w:statusText', { 'w:type': own(0x100), 'w:val': status }) : undefined,
  );
  if (kind === 1) {
    const size = flags & 0x400 ? value('w:size', field.u16(8)) : xml('w:sizeAuto');
    const isChecked = result === unset ? undefined : result;
    element.children.push(xml('w:checkBox', {}, size, value('w:default', usual), value('w:checked', isChecked)));
  } else if (kind === 2) {
    const count = Math.min(field.u16(at + 2), 100);
    at += 6;
    const entries = Array.from({ length: count }, () => {
      const length = field.u16(at);
      const entry = field.letters(at + 2, length);
      at += 2 + length * 2;
      return xml('w:listEntry', { 'w:val': entry });
    });
    const chosen = result === unset ? undefined : result;
    element.children.push(xml('w:ddList', {}, value('w:result', chosen), value('w:default', usual), entries));
  } else {
    const type = value('w:type', textKinds[(flags >> 11) & 7]);
    // A length of 0 means no limit and leaves the element out.
    const longest = value('w:maxLength', field.u16(6) || undefined);
    element.children.push(
      xml('w:textInput', {}, type, value('w:default', usualText), longest, value('w:format', format)),
    );
  }
  return element;
}
