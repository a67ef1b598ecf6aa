import type { Book } from './Book.ts';
import type { Cursor } from './Cursor.ts';
import { formulaOfObject } from './formulas.ts';

/** What people press, tick and choose from, by the numbers of the objects. */
const kinds: Readonly<Record<number, string | undefined>> = {
  7: 'Button',
  11: 'CheckBox',
  12: 'Radio',
  14: 'Label',
  16: 'Spin',
  17: 'Scroll',
  18: 'List',
  19: 'GBox',
  20: 'Drop',
};

const Part = {
  end: 0,
  about: 0x15,
  macro: 4,
  scroll: 12,
  scrolledCell: 14,
  first: 17,
  ticked: 18,
  entries: 19,
  tickedCell: 20,
} as const;
/** Filters and lists of what can be entered have buttons of their own. */
const ofProgram = 0x100;
const states = [undefined, 'Checked', 'Mixed'];
const choices = [undefined, 'multi', 'extended'];

export type ControlValues = Readonly<Record<string, string | number | undefined>>;

/** What a form control says of itself; nothing for other objects. */
export function readControl(body: Cursor, book: Book): ControlValues | undefined {
  const values: Record<string, string | number | undefined> = {};
  let kind: string | undefined;
  const formula = (part: Cursor): string | undefined => formulaOfObject(part, book);
  body.pos = 0;
  while (body.left >= 4) {
    const [part, length] = [body.short(), body.short()];
    const own = body.at(body.pos);
    if (part === Part.end) break;
    if (part === Part.about) {
      kind = kinds[own.short()];
      own.skip(2);
      if (!kind || own.short() & ofProgram) return undefined;
    } else if (part === Part.macro) values['macro'] = macroOf(body, book);
    else if (part === Part.scrolledCell || part === Part.tickedCell)
      values['fmlaLink'] = formula(body.at(body.pos - 2));
    else if (part === Part.scroll) {
      own.skip(4);
      for (const name of ['val', 'min', 'max', 'inc', 'page']) values[name] = own.signedShort();
      if (own.short()) values['horiz'] = 1;
      if (own.left >= 4) values['dx'] = own.short();
    } else if (part === Part.ticked) {
      values['checked'] = states[own.short()];
      own.skip(4);
      if (own.short() & 1) values['noThreeD'] = 1;
    } else if (part === Part.first) {
      own.skip(2);
      if (own.short()) values['firstButton'] = 1;
    } else if (part === Part.entries) {
      // Its length says something else, and it is the last one.
      const entries = length > 0 && kind ? readEntries(own, kind, formula) : {};
      if (!entries) return undefined;
      Object.assign(values, entries);
      break;
    }
    body.pos += length;
  }
  return kind ? { objectType: kind, ...values } : undefined;
}

/** The macro in the part before which a cursor stands, with the number of its own workbook. */
function macroOf(body: Cursor, book: Book): string | undefined {
  const name = formulaOfObject(body.at(body.pos - 2), book);
  return name && !name.includes('!') ? `[0]!${name}` : name;
}

/** What runs when somebody clicks on an object. */
export function readMacro(body: Cursor, book: Book): string | undefined {
  body.pos = 0;
  while (body.left >= 4) {
    const [part, length] = [body.short(), body.short()];
    if (part === Part.end || part === Part.entries) return undefined;
    if (part === Part.macro) return macroOf(body, book);
    body.pos += length;
  }
  return undefined;
}

/** What a list offers, how much of it is seen, and what is chosen; nothing for those that programs add to cells. */
function readEntries(
  own: Cursor,
  kind: string,
  formula: (part: Cursor) => string | undefined,
): ControlValues | undefined {
  const behind = own.at(own.pos + 2 + own.at(own.pos).short());
  const fmlaRange = formula(own);
  behind.skip(2);
  const [sel, flags] = [behind.short(), behind.short()];
  if (flags >> 8) return undefined;
  behind.skip(2);
  const isDrop = kind === 'Drop';
  return {
    fmlaRange,
    sel: sel || undefined,
    noThreeD: flags & 8 ? 1 : undefined,
    seltype: choices[(flags >> 4) & 3],
    dropStyle: isDrop ? 'combo' : undefined,
    dropLines: isDrop ? behind.at(behind.pos + 2).short() : undefined,
  };
}
