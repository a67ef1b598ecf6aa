import { CellError } from '#pravik/common/base/codes/binary/spreadsheetBinary.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import { isSameElement, type XmlElement, xml } from '../xml/XmlElement.ts';
import { metadata } from './tables/metadata.ts';

// Older programs know some errors only as "#VALUE!". Beside that, a cell can name a value of several fields, which says what the
// error is.

/** Those that files tell so, in the order of their numbers there. */
const newer = ['#SPILL!', '#CONNECT!', '#BLOCKED!', '#UNKNOWN!', '#FIELD!', '#CALC!'].map((name) => CellError[name]!);
const firstNumber = 8;

const kind = 'XLRICHVALUE';
const errorKind = '_error';
const roots = {
  metadata: Types.sheetMetadata,
  'xlrd:rvData': Types.richValues,
  'xlrd:rvStructures': Types.richValueStructures,
} as const;

const isOfKind = (one: XmlElement): boolean => one.get('name') === kind;

/** What becomes of such values when their cells are copied or changed. */
const metadataType = {
  name: kind,
  minSupportedVersion: 120_000,
  copy: 1,
  pasteAll: 1,
  pasteValues: 1,
  merge: 1,
  splitFirst: 1,
  rowColShift: 1,
  clearFormats: 1,
  clearComments: 1,
  assign: 1,
  coerce: 1,
};

/** The place of an element in a list, which gets it where it isn't there yet: files that are saved again don't grow. */
function placeIn({ children }: XmlElement, element: XmlElement): number {
  const known = children.findIndex((one) => isSameElement(one, element));
  return known < 0 ? children.push(element) - 1 : known;
}

/** The errors that cells name, by the numbers of their values. The parts behind these are read where there are any. */
export function errorsIn(read: (relation: string) => XmlElement | undefined): Map<number, number> {
  const errors = new Map<number, number>();
  const about = read('sheetMetadata');
  const cells = about?.child('valueMetadata')?.children ?? [];
  if (!about || cells.length === 0) return errors;
  const values = read('rdRichValue')?.children ?? [];
  const structures = read('rdRichValueStructure')?.children ?? [];
  const type = about.obtain('metadataTypes').children.findIndex(isOfKind) + 1;
  const blocks = about.all('futureMetadata').find(isOfKind)?.children ?? [];
  for (const [place, cell] of cells.entries()) {
    const record = cell.child('rc');
    if (Number(record?.get('t')) !== type) continue;
    const block = blocks[Number(record?.get('v'))]?.find('extLst', 'ext', 'xlrd:rvb');
    const value = values[Number(block?.get('i'))];
    const structure = structures[Number(value?.get('s'))];
    if (structure?.get('t') !== errorKind) continue;
    const field = structure.all('xlrd:k').findIndex((key) => key.get('n') === 'errorType');
    const error = newer[Number(value?.all('xlrd:v')[field]?.text) - firstNumber];
    if (error !== undefined) errors.set(place + 1, error);
  }
  return errors;
}

/** Gives cells the numbers of errors, among the values that a workbook has. */
export class ErrorValues {
  private readonly numbers = new Map<number, number>();

  /** The workbook holds the roots of the parts until all cells are written. */
  constructor(private readonly workbook: XmlElement) {}

  /** Nothing for an error that everybody knows. */
  numberOf(error: number): number {
    const place = newer.indexOf(error);
    if (place < 0) return 0;
    const known = this.numbers.get(error);
    if (known) return known;
    const number = this.add(firstNumber + place);
    this.numbers.set(error, number);
    return number;
  }

  private add(error: number): number {
    const { workbook } = this;
    const [about, values, structures] = Object.keys(roots).map((name) => workbook.obtain(name)) as [
      XmlElement,
      XmlElement,
      XmlElement,
    ];
    const keys = { errorType: 'i', propagated: 'b' };
    const fields = Object.entries(keys).map(([n, t]) => xml('xlrd:k', { n, t }));
    const s = placeIn(structures, xml('xlrd:s', { t: errorKind }, fields));
    const i = placeIn(values, xml('xlrd:rv', { s }, xml('xlrd:v', {}, String(error)), xml('xlrd:v', {}, '1')));
    const types = about.obtain('metadataTypes');
    if (!types.children.some(isOfKind)) types.add(xml('metadataType', metadataType));
    const future = about.all('futureMetadata').find(isOfKind) ?? about.add(xml('futureMetadata', { name: kind }));
    const ext = xml('ext', { uri: '{3e2802c4-a4d2-4d8b-9148-e3be6c30e623}' }, xml('xlrd:rvb', { i }));
    const v = placeIn(future, xml('bk', {}, xml('extLst', {}, ext)));
    const t = types.children.findIndex(isOfKind) + 1;
    const cell = placeIn(about.obtain('valueMetadata'), xml('bk', {}, xml('rc', { t, v })));
    metadata.sort(about.children);
    return cell + 1;
  }

  /** Makes parts of the roots. */
  finish(links: TargetLinks): void {
    const { workbook } = this;
    for (const [name, type] of Object.entries(roots)) {
      const root = workbook.child(name);
      if (root) links.add(type, () => root);
    }
    workbook.children = workbook.children.filter(({ name }) => !(name in roots));
  }
}
