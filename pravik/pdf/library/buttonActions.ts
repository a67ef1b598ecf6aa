/*
 * Works out what a press on a form button does, as a list of actions in the order they run. The
 * button is found through the library by its place on the page, which gives the number of its
 * object. From there the reader works on the text of the written file: it follows the button's
 * actions and those chained behind them, and turns each dictionary into one `ButtonAction`. A
 * reset also walks the tree of form fields to tell which values come back. What can't be expressed
 * becomes `other` instead of being dropped.
 */
import { runsCode } from '../../common/base/urlTypes.ts';
import { readEntries, readItems, readText, referenceIn, WrittenObjects } from './objectTexts.ts';
import type { PdfFile } from './PdfFile.ts';
import type { ButtonAction } from './types.ts';

// The library doesn't tell what the buttons of a form are for: their actions are read from the file that it writes.

type Entries = ReadonlyMap<string, string>;

/** Fields stand in fields: deeper ones lead in a circle. */
const deepest = 20;
/** In damaged and hostile files, one press would do thousands of things. */
const mostActions = 50;
/** Resetting spares the fields that are named. */
const allButNamed = 1;

const turns: Readonly<Record<string, ButtonAction | undefined>> = {
  '/NextPage': { does: 'turn', to: 'next' },
  '/PrevPage': { does: 'turn', to: 'previous' },
  '/FirstPage': { does: 'turn', to: 'first' },
  '/LastPage': { does: 'turn', to: 'last' },
  '/Print': { does: 'print' },
};

/** What opens something beside the document: one press does each of these once. */
const outsideOf = (action: ButtonAction): string | null => {
  // A text target is an address outside; a number is a page of this document, and such jumps may
  // repeat.
  if (action.does === 'lead') return typeof action.target === 'string' ? action.does : null;
  return action.does === 'print' || action.does === 'other' ? action.does : null;
};

class ActionReader {
  private readonly objects: WrittenObjects;

  constructor(private readonly file: PdfFile) {
    // The text is taken once, here. `pageOf` compares object numbers from it with those of the
    // open document, so both must number their objects alike.
    this.objects = new WrittenObjects(file.write());
  }

  private entries(value?: string): Entries {
    const text = this.objects.whole(value);
    return text.startsWith('<<') ? readEntries(text) : new Map();
  }
  /**
   * A single value that isn't an array gives an empty list; `read` and `valueOf` tell the two
   * forms apart by that.
   */
  private items(value?: string): string[] {
    const text = this.objects.whole(value);
    return text.startsWith('[') ? readItems(text) : [];
  }
  private textOf(value?: string): string {
    const text = this.objects.whole(value);
    return text ? readText(text) : '';
  }

  private pageOf(destination?: string): number {
    const { pdfium, document } = this.file;
    const { api } = pdfium;
    const place = this.objects.whole(destination);
    if (place.startsWith('[')) {
      // `[12 0 R /Fit]` gives 12. Without leading digits this is NaN, which equals no page's
      // number, so the result is -1.
      const page = Number(/^\[\s*(\d+)/.exec(place)?.[1]);
      for (let index = 0; index < this.file.pageCount; index++)
        if (api.EPDFDoc_GetPageObjectNumberByIndex(document, index) === page) return index;
      return -1;
    }
    const found = api.FPDF_GetNamedDestByName(document, place.startsWith('/') ? place.slice(1) : readText(place));
    return found ? api.FPDFDest_GetDestPageIndex(document, found) : -1;
  }

  /** The fields below others, with what they hold at first. In damaged files some stand in themselves: none is read twice. */
  private *firstValues(field: string, met: Set<string>, above = '', inherited = ''): Generator<[string, string]> {
    if (met.has(field)) return;
    met.add(field);
    const entries = this.entries(field);
    const own = this.textOf(entries.get('T'));
    const name = [above, own].filter((part) => part).join('.');
    const first = entries.get('DV') ?? inherited;
    // Kids without a name of their own are no fields, so a field that has only such kids yields
    // itself.
    const kids = this.items(entries.get('Kids')).filter((kid) => this.entries(kid).has('T'));
    if (kids.length) for (const kid of kids) yield* this.firstValues(kid, met, name, first);
    else if (name) yield [name, this.valueOf(this.objects.whole(first), entries)];
  }
  /** Boxes name the state that they begin with, and lists may have codes for what people read. */
  private valueOf(first: string, entries: Entries): string {
    const options = this.items(entries.get('Opt')).map((option) => {
      const pair = this.items(option);
      return pair.length ? pair.map((part) => this.textOf(part)) : [this.textOf(option)];
    });
    if (first.startsWith('/')) {
      const state = first
        .slice(1)
        .replace(/#([\da-f]{2})/gi, (_all, digits) => String.fromCharCode(Number.parseInt(digits, 16)));
      // With the options Yes and No, `/1` gives "No". A state that picks no option stands for
      // itself, except `Off`, which becomes empty.
      return options[/^\d+$/.test(state) ? Number(state) : -1]?.[0] ?? (state === 'Off' ? '' : state);
    }
    const values = first.startsWith('[') ? this.items(first).map((one) => this.textOf(one)) : [this.textOf(first)];
    // An option pair of "de" and "Germany" turns "de" into "Germany"; a value without an option
    // stays as it is.
    return values.map((value) => options.find(([code]) => code === value)?.at(-1) ?? value).join('\n');
  }

  private reset(action: Entries): ButtonAction {
    const catalogue = this.objects.entriesOf(this.objects.numberIn('Root'));
    const all = this.items(this.entries(catalogue.get('AcroForm')).get('Fields'));
    const met = new Set<string>();
    const values = all.flatMap((field) => [...this.firstValues(field, met)]);
    // Without a list of fields the whole form is reset, whatever the flags say.
    if (!action.has('Fields')) return { does: 'reset', values };
    const named = this.items(action.get('Fields')).map((one) =>
      referenceIn(one) === null ? this.textOf(one) : this.nameOf(one),
    );
    // The dot keeps "person" from matching "personal", while "person.name" still counts as below
    // it.
    const isNamed = (name: string): boolean => named.some((one) => name === one || name.startsWith(`${one}.`));
    const isSpared = (Number(action.get('Flags') ?? 0) & allButNamed) !== 0;
    // For fields a and b with a named, flags of 0 keep a, and flags of 1 keep b.
    return { does: 'reset', values: values.filter(([name]) => isNamed(name) !== isSpared) };
  }
  /**
   * Climbs from a field to its ancestors. The names must be joined just as in `firstValues`, since
   * `reset` compares the two.
   */
  private nameOf(field: string | undefined, depth = 0): string {
    if (!field || depth > deepest) return '';
    const entries = this.entries(field);
    const own = this.textOf(entries.get('T'));
    return [this.nameOf(entries.get('Parent'), depth + 1), own].filter((part) => part).join('.');
  }

  private actionOf(action: Entries): ButtonAction {
    const other: ButtonAction = { does: 'other' };
    switch (action.get('S')) {
      case '/URI': {
        const target = this.textOf(action.get('URI'));
        return runsCode(target) ? other : { does: 'lead', target };
      }
      case '/GoTo': {
        const target = this.pageOf(action.get('D'));
        return target < 0 ? other : { does: 'lead', target };
      }
      case '/Named':
        return turns[action.get('N') ?? ''] ?? other;
      case '/ResetForm':
        return this.reset(action);
      default:
        return other;
    }
  }

  /** Those of a widget: what a press does, one after the other. */
  read(widget: number): ButtonAction[] {
    const entries = this.objects.entriesOf(widget);
    const more = this.entries(entries.get('AA'));
    const actions: ButtonAction[] = [];
    const met = new Set<number>();
    const outside = new Set<string>();
    // Counted over all triggers and branches together, not per chain.
    let left = mostActions;
    const follow = (value?: string): void => {
      if (left === 0) return;
      const number = referenceIn(value);
      const action = this.entries(value);
      if (!action.size || (number !== null && met.has(number))) return;
      // Whatever follows itself does so once.
      if (number !== null) met.add(number);
      left--;
      const made = this.actionOf(action);
      const kind = outsideOf(made);
      // A second print is left out, but what follows it is still read: print, next page, print
      // gives print and next page.
      if (kind === null || !outside.has(kind)) actions.push(made);
      if (kind !== null) outside.add(kind);
      const next = action.get('Next');
      const others = this.items(next);
      for (const one of others.length ? others : [next]) follow(one);
    };
    // Pressing down comes first, then letting go, then the button's main action; all three share
    // the same limits.
    for (const value of [more.get('D'), more.get('U'), entries.get('A')]) follow(value);
    return actions;
  }
}

export function buttonActions(file: PdfFile, page: number, index: number): ButtonAction[] {
  let widget = 0;
  file.eachNote(page, (note, place) => {
    if (place === index) widget = file.pdfium.api.EPDFAnnot_GetObjectNumber(note);
  });
  // The number stays 0 if no annotation stands at that place, and then the file isn't written at
  // all.
  return widget > 0 ? new ActionReader(file).read(widget) : [];
}
