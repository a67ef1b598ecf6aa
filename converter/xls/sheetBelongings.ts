import type { TargetLinks } from '../binary/state.ts';
import { withBitmapHead } from '../escher/PictureStore.ts';
import type { FoundPictures } from '../package/foreignFile.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Cursor } from './Cursor.ts';
import { nameOf, nameOfArea, nameOfAreas, passwordKey, readArea } from './places.ts';
import type { Handlers } from './RecordStream.ts';

// What a sheet has besides its cells and their looks: cells that some people may change, errors that nobody wants to hear
// of, other values for some cells, tables of what a formula gives for many values, and a picture behind everything.

const Kind = { background: 0xe9, scenarios: 0xae, scenario: 0xaf, inputTable: 0x236, feature: 0x868 } as const;
const Feature = { protection: 2, errors: 3 } as const;
/** By their bits. */
const ignoredErrors = [
  ...['evalError', 'emptyCellReference', 'numberStoredAsText', 'formulaRange', 'formula', 'twoDigitTextYear'],
  ...['unlockedFormula', 'listDataValidation'],
];

export class SheetBelongings {
  readonly protectedRanges: XmlElement[] = [];
  readonly ignoredErrors: XmlElement[] = [];
  readonly scenarios: XmlElement[] = [];
  scenarioInUse = 0;
  /** The formulas of blocks of cells, by the names of their first ones. */
  readonly inputTables = new Map<string, XmlElement>();
  background: Uint8Array | undefined;

  /** The element of the picture behind the cells. */
  picture(found: FoundPictures, links: TargetLinks): XmlElement | undefined {
    const name = this.background && found.add(this.background);
    const [attribute, id] = name ? links.picture(name) : [];
    return attribute === 'r:embed' ? xml('picture', { 'r:id': id }) : undefined;
  }
}

type Owner = { readonly belongings: SheetBelongings };

/** The cells that a later addition to the format is about, and its kind. */
export function readFeatureHead(body: Cursor): { kind: number; areas: ReturnType<typeof readArea>[] } {
  body.skip(12);
  const kind = body.short();
  body.skip(5);
  const count = body.short();
  body.skip(6);
  return { kind, areas: Array.from({ length: count }, () => readArea(body)) };
}

export const belongingRecords: Handlers<Owner> = {
  [Kind.background]: ({ belongings }, body) => {
    body.skip(8);
    belongings.background = withBitmapHead(body.take(body.left));
  },
  [Kind.scenarios]: ({ belongings }, body) => {
    body.skip(2);
    belongings.scenarioInUse = body.short();
  },
  [Kind.scenario]: ({ belongings }, body) => {
    if (body.form.isOld) return;
    const count = body.short();
    const [isLocked, isHidden] = [body.byte(), body.byte()];
    const [nameLength, commentLength, userLength] = [body.byte(), body.byte(), body.byte()];
    const name = body.letters(nameLength).text;
    const user = userLength > 0 ? body.text() : undefined;
    const comment = commentLength > 0 ? body.text() : undefined;
    const places = Array.from({ length: count }, () => nameOf({ row: body.short(), column: body.short() }));
    const cells = places.map((r) => xml('inputCells', { r, val: body.text() }));
    const look = { name, locked: isLocked || undefined, hidden: isHidden || undefined, count, user, comment };
    belongings.scenarios.push(xml('scenario', look, cells));
  },
  [Kind.inputTable]: ({ belongings }, body) => {
    const [top, bottom, left, right] = [body.short(), body.short(), body.byte(), body.byte()];
    const flags = body.short();
    const first = { row: top, column: left };
    // Some programs write the numbers of these rows in four bytes.
    const hasLongRows = body.left > 8;
    const cell = (): string => nameOf({ row: hasLongRows ? body.long() : body.short(), column: body.short() });
    const hasTwo = (flags & 8) !== 0;
    const attributes = {
      t: 'dataTable',
      ref: nameOfArea({ first, last: { row: bottom, column: right } }),
      dt2D: hasTwo ? 1 : 0,
      dtr: hasTwo || flags & 4 ? 1 : 0,
      r1: cell(),
      r2: hasTwo ? cell() : undefined,
    };
    belongings.inputTables.set(nameOf(first), xml('f', attributes));
  },
  [Kind.feature]: ({ belongings }, body) => {
    const { kind, areas } = readFeatureHead(body);
    const sqref = nameOfAreas(areas);
    if (kind === Feature.errors) {
      const flags = body.long();
      const named = Object.fromEntries(ignoredErrors.map((name, bit) => [name, (flags >>> bit) & 1 || undefined]));
      belongings.ignoredErrors.push(xml('ignoredError', { sqref, ...named }));
    } else if (kind === Feature.protection) {
      body.skip(4);
      const password = passwordKey(body.long());
      belongings.protectedRanges.push(xml('protectedRange', { password, sqref, name: body.text() }));
    }
  },
};
