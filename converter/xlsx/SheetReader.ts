import {
  EVisibleType,
  OlderSheetKind,
  c_oSerWorksheetPropTypes as Properties,
  c_oSerWorksheetsTypes as T,
} from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { closeItem, items, properties } from '#pravik/common/base/memory/itemFraming.ts';
import type { OpenXmlPart } from '#pravik/common/xml/package/OpenXmlPackage.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { encodeWhole } from '../binary/rest.ts';
import type { LostEntries } from '../package/LostEntries.ts';
import { PartLinks, type SourcePackage } from '../package/SourcePackage.ts';
import { type Fault, mendXml } from '../xml/mendXml.ts';
import { XmlElement } from '../xml/XmlElement.ts';
import { XmlTreeReader } from '../xml/XmlTreeReader.ts';
import { CellReader, type CellStrings } from './cells/CellReader.ts';
import { collectComments, type Persons } from './comments.ts';
import { joinRules } from './conditionalFormats.ts';
import { liftExtensions } from './extensions.ts';
import { gatherParts } from './furtherParts.ts';
import { gatherObjects } from './objects.ts';
import type { SpreadsheetEncoder } from './state.ts';
import { worksheet } from './tables/worksheet.ts';

/** What a workbook says of a sheet. */
export interface SheetEntry {
  name: string;
  id: number;
  state: string | undefined;
  /** Nothing for a sheet whose part is lost. */
  part: OpenXmlPart | undefined;
}

const states: Readonly<Record<string, number | undefined>> = {
  visible: EVisibleType.visibleVisible,
  hidden: EVisibleType.visibleHidden,
  veryHidden: EVisibleType.visibleVeryHidden,
};

interface Pieces {
  /** The part without its rows. */
  frame: string;
  rows: string;
  prefix: string;
  /** Whether the part ended within its rows. */
  isCutOff: boolean;
}

const bare = (part: string): Pieces => ({ frame: part, rows: '', prefix: '', isCutOff: false });

/** The rows are most of a part, and are read another way than the rest. Nothing for a part without the element of rows. */
function takeOutRows(part: string): Pieces | undefined {
  const start = /<((?:[\w.-]+:)?)sheetData(?:\s[^>]*)?\/?>/.exec(part);
  if (!start) return undefined;
  if (start[0].endsWith('/>')) return bare(part);
  const prefix = start[1]!;
  const from = start.index + start[0].length;
  const end = `</${prefix}sheetData>`;
  const to = part.indexOf(end, from);
  const isCutOff = to < 0;
  return {
    frame: part.slice(0, start.index) + (isCutOff ? '' : part.slice(to + end.length)),
    rows: part.slice(from, isCutOff ? part.length : to),
    prefix: prefix.slice(0, -1),
    isCutOff,
  };
}

/** Whether a part has more than a beginning: one without rows at its end was cut off before them. */
const isThere = (part: string): boolean =>
  /<(?:[\w.-]+:)?(?:sheetData[\s/>]|\w+sheet\b[^>]*\/>)|<\/(?:[\w.-]+:)?(?:chart|dialog|macro|work)sheet\s*>/i.test(
    part,
  );

export interface SheetContext {
  file: SourcePackage;
  strings: CellStrings;
  /** Errors that cells say by a number. */
  errors: ReadonlyMap<number, number>;
  persons: Persons;
  isFrom1904: boolean;
  /** The kinds of relationships that other tables tell. */
  told: ReadonlySet<string>;
  /** The records of the rows, where the package has none. */
  rows: Uint8Array | undefined;
  lost: LostEntries;
  log(line: string): void;
}

/**
 * Writes the record of a sheet: everything but the cells through lists, the cells by themselves. A sheet that cannot be read
 * keeps its place, for others name it by that; the answer tells whether it could.
 */
export function writeSheet(out: SpreadsheetEncoder, sheet: SheetEntry, context: SheetContext): boolean {
  const { memory } = out;
  const { file, log } = context;
  const written = sheet.part && file.readRaw(sheet.part);
  const text = written !== undefined && isThere(written) ? written : undefined;
  const record = items.open(memory, T.Worksheet);
  const about = items.open(memory, T.WorksheetProp);
  properties.text(memory, Properties.Name, sheet.name);
  properties.long(memory, Properties.SheetId, sheet.id);
  properties.byte(memory, Properties.State, states[sheet.state ?? ''] ?? EVisibleType.visibleVisible);
  const kind = /<(?:[\w.-]+:)?(chart|dialog|macro|work)sheet[\s>]/.exec(text ?? '')?.[1] ?? 'work';
  if (kind === 'chart') properties.byte(memory, Properties.IsChart, 1);
  if (kind === 'dialog') properties.byte(memory, Properties.OlderKind, OlderSheetKind.dialog);
  if (kind === 'macro') {
    const isInternational = sheet.part?.contentType === Types.internationalMacrosheet.contentType;
    properties.byte(memory, Properties.OlderKind, OlderSheetKind[isInternational ? 'internationalMacro' : 'macro']);
  }
  closeItem(memory, about);
  if (sheet.part && text !== undefined) writeContent(out, text, new PartLinks(file, sheet.part), sheet.name, context);
  else log(`the sheet "${sheet.name}" is lost`);
  closeItem(memory, record);
  return text !== undefined;
}

function writeContent(
  out: SpreadsheetEncoder,
  text: string,
  links: PartLinks,
  name: string,
  { strings, errors, persons, isFrom1904, told, rows: records, lost, log }: SheetContext,
): void {
  const { memory } = out;
  out.part = links;
  const tell = (fault: Fault): void =>
    log(`the sheet "${name}" ${fault === 'isDamaged' ? 'is damaged' : 'ends early'}`);
  let pieces = takeOutRows(text);
  if (!pieces || pieces.isCutOff) pieces = takeOutRows(mendXml(text, tell));
  const { frame, rows, prefix, isCutOff } = pieces ?? bare(text);
  lost.look(frame);
  const reader = new XmlTreeReader(mendXml(frame, tell));
  const root = reader.readRoot() ?? new XmlElement('worksheet');
  if (isCutOff || reader.isCutOff) log(`the sheet "${name}" ends early`);
  if (reader.isTooDeep) log(`the sheet "${name}" is nested too deeply`);
  liftExtensions(root);
  joinRules(root);
  gatherParts(links, root);
  gatherObjects(links, root, { frame: root, rows });
  const comments = collectComments(links, persons);
  if (comments) root.add(comments);
  const areOthersHidden = /^(?:1|true)$/.test(root.find('sheetFormatPr')?.get('zeroHeight') ?? '');
  encodeWhole(out, worksheet, root, () => links.keepUnread(told));
  const data = items.open(memory, T.SheetData);
  const place = items.open(memory, T.XlsbPos);
  // The records follow at once.
  memory.WriteULong(memory.pos + 4);
  const from = memory.pos;
  const hasTexts = strings.count > 0;
  const writeRows = (part: string): boolean => {
    const cells = new CellReader(part, prefix, memory, strings, errors, isFrom1904, areOthersHidden);
    const isSound = cells.write();
    lost.want('c', 's', cells.lastStyle);
    if (cells.hasLostText) log(hasTexts ? 'a part of the text is lost' : 'the texts of the cells are lost');
    return isSound;
  };
  if (records) memory.WriteBuffer(records, 0, records.length);
  else if (!writeRows(rows)) {
    const list = prefix ? `${prefix}:sheetData` : 'sheetData';
    const mended = mendXml(`<${list}>${rows}${isCutOff ? '' : `</${list}>`}`, tell);
    memory.Seek(from);
    // The tags may fit, and have other names than cells have.
    if (!writeRows(takeOutRows(mended)?.rows ?? '') && !isCutOff) tell('isDamaged');
  }
  closeItem(memory, place);
  closeItem(memory, data);
}
